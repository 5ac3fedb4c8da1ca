// Turns what was asked for into a reply, without knowing of wires. For any number of threads.
#pragma once
#include <mutex>

#include "backend_server/allowance.h"
#include "backend_server/endpoint.h"
#include "backend_server/limits.h"
#include "base/digest.h"

struct Caller {
  std::string origin;  // scheme and host of this server, as the caller named them
  std::string network;
};

struct Reply {
  std::string body;
  int status = 200;
  std::string contentType = "text/plain; charset=utf-8";
};

class Backend {
 public:
  Backend(const std::string& dataFolder, std::int64_t secondsAhead, const Limits& limits);

  Reply Answer(const Caller& caller, std::string_view path, std::string_view encodedForm);

 private:
  const std::string dataFolder;
  const std::int64_t secondsAhead;
  const Shelf shelf;
  const std::string secret = NewId();  // so that nothing that is kept tells an address
  Allowance work, workForAccount;      // seconds of a processor
  Allowance newPasswords, wrongPasswords;
  std::mutex lock;  // for the storage
  Storage storage;

  std::string Run(const Endpoint& endpoint, const Form& form, const Caller& caller);
  std::optional<std::string> CheckedHash(const Login& login, const Form& form, const Caller& caller);
  void CheckSlowly(const std::string& hash, const std::string& name, const std::string& password,
                   const Caller& caller);
  std::string HashOfNewPassword(const std::string& password, const std::string& payer);
  Reply ServeFile(const std::string& name) const;
};

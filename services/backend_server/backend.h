// Turns what was asked for into a reply, without knowing of wires. For any number of threads.
#pragma once
#include <mutex>

#include "backend_server/endpoint.h"

struct Reply {
  std::string body;
  int status = 200;
  std::string contentType = "text/plain; charset=utf-8";
};

class Backend {
 public:
  Backend(const std::string& dataFolder, std::int64_t secondsAhead);

  // The origin is scheme and host as the caller named them.
  Reply Answer(const std::string& origin, std::string_view path, std::string_view encodedForm);

 private:
  const std::string dataFolder;
  const std::int64_t secondsAhead;
  const Shelf shelf;
  std::mutex lock;  // for the storage and the log
  Storage storage;

  std::string Run(const Endpoint& endpoint, const Form& form, const std::string& base);
  std::optional<std::string> CheckedHash(const Login& login, const Form& form);
  Reply ServeFile(const std::string& name) const;
  void Complain(const std::string& line);
};

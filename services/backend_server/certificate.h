// What the backend proves its name with. Its files may be renewed while it serves: who calls next is shown
// what they hold then.
#pragma once
#include <gnutls/gnutls.h>

#include <memory>
#include <mutex>
#include <string>
#include <vector>

class Certificate {
 public:
  // Throws where the files are no pair that can be used, and says why.
  Certificate(std::string certificateFile, std::string keyFile);
  void ShowTo(gnutls_session_t caller);  // before the handshake, on any thread

 private:
  struct Closer {
    void operator()(gnutls_certificate_credentials_t pair) const {
      gnutls_certificate_free_credentials(pair);
    }
  };
  using Pair = std::unique_ptr<gnutls_certificate_credentials_st, Closer>;

  const std::string certificateFile, keyFile;
  std::mutex lock;
  std::string lastText;
  std::vector<Pair> pairs;  // the last one holds; somebody may still be shaking hands over an older one
  void Refresh();
};

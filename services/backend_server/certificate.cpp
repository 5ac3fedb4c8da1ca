/*
 * Loads certificate and key from their files and hands them to each handshake. ShowTo calls
 * Refresh every time, which reads both files and builds a new pair only if their text has changed.
 * When that fails later on, the last good pair goes on serving, while in the constructor the
 * failure reaches the caller.
 */
#include "backend_server/certificate.h"

#include <gnutls/x509.h>

#include "backend_server/endpoint.h"
#include "base/files.h"
#include "base/log.h"

// Points into the text without copying, so the text must outlive the result.
static gnutls_datum_t Bytes(std::string& text) {
  return {reinterpret_cast<unsigned char*>(text.data()), static_cast<unsigned>(text.size())};
}

static std::int64_t EndOf(gnutls_certificate_credentials_t pair) {
  gnutls_datum_t bytes;
  gnutls_x509_crt_t certificate = nullptr;
  // Gives the first certificate of the chain, in memory that belongs to the pair: it is not freed
  // here.
  gnutls_certificate_get_crt_raw(pair, 0, 0, &bytes);
  gnutls_x509_crt_init(&certificate);
  gnutls_x509_crt_import(certificate, &bytes, GNUTLS_X509_FMT_DER);
  const std::int64_t end = gnutls_x509_crt_get_expiration_time(certificate);
  gnutls_x509_crt_deinit(certificate);
  return end;
}

Certificate::Certificate(std::string certificateFile, std::string keyFile)
    : certificateFile(std::move(certificateFile)), keyFile(std::move(keyFile)) {
  Refresh();
}

void Certificate::Refresh() {
  std::string certificate = ReadFile(certificateFile).value_or(""), key = ReadFile(keyFile).value_or("");
  // The first call goes in even if both files are empty, and so throws instead of leaving no pair.
  if (pairs.empty() || certificate + key != lastText) {
    if (certificate.empty()) throw std::runtime_error("can't read the certificate " + certificateFile);
    if (key.empty()) throw std::runtime_error("can't read the certificate's key " + keyFile);
    gnutls_certificate_credentials_t fresh = nullptr;
    gnutls_certificate_allocate_credentials(&fresh);
    // Owns the credentials before the next step can throw, which then frees them.
    Pair pair(fresh);
    const gnutls_datum_t certificateBytes = Bytes(certificate), keyBytes = Bytes(key);
    if (const int error =
            gnutls_certificate_set_x509_key_mem(fresh, &certificateBytes, &keyBytes, GNUTLS_X509_FMT_PEM);
        error < 0)
      throw std::runtime_error(Text("can't use the certificate ", certificateFile, " with the key ", keyFile,
                                    ", which must have no passphrase: ", gnutls_strerror(error)));
    pairs.push_back(std::move(pair));
    // Set only after success, so that a pair that failed is tried again at the next handshake.
    lastText = certificate + key;
  }
  constexpr int Day = 24 * 3600, DaysToRenew = 14;
  const std::int64_t end = EndOf(pairs.back().get()), now = static_cast<std::int64_t>(Clock::Utc());
  if (end < now)
    Log::WarnOnce("the certificate has run out on ", UtcText(end), ", and games refuse it: renew it");
  else if (end < now + DaysToRenew * Day)
    Log::WarnOnce("the certificate runs out on ", UtcText(end), ": renew it");
}

// A renewal may be half done, and then the old pair is still the best.
void Certificate::ShowTo(gnutls_session_t caller) {
  const std::lock_guard guard(lock);
  try {
    Refresh();
  } catch (const std::runtime_error& failure) {
    Log::WarnOnce(failure.what());
  }
  // GnuTLS keeps the pointer and copies nothing, which is why older pairs stay in the list. The
  // constructor has seen to it that there is at least one.
  gnutls_credentials_set(caller, GNUTLS_CRD_CERTIFICATE, pairs.back().get());
}

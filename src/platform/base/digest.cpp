/*
 * Wraps libsodium's hash and random bytes, both given out as lower-case hex.
 */
#include "base/digest.h"

#include <sodium.h>

template <size_t Size>
static std::string Hex(const unsigned char (&bytes)[Size]) {
  // Two digits a byte and a closing zero: 65 characters for a digest's 32 bytes.
  char hex[Size * 2 + 1];
  return sodium_bin2hex(hex, sizeof hex, bytes, Size);
}

std::string Sha256(std::string_view bytes) {
  unsigned char digest[crypto_hash_sha256_BYTES];
  crypto_hash_sha256(digest, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
  return Hex(digest);
}

std::string NewId() {
  unsigned char id[16];
  randombytes_buf(id, sizeof id);
  return Hex(id);
}

/*
 * Encrypts and authenticates bytes with libsodium under one key kept in a file. FromKeyFile is
 * where a Seal comes from, and it starts the library before the other methods use it. A box holds
 * the nonce, then the proof, then the encrypted bytes; Close writes that layout and Open relies on
 * it.
 */
#include "base/seal.h"

#include <fcntl.h>
#include <sodium.h>
#include <sys/file.h>
#include <unistd.h>

constexpr size_t NonceSize = crypto_secretbox_NONCEBYTES, ProofSize = crypto_secretbox_MACBYTES;

static const unsigned char* In(std::string_view bytes) {
  return reinterpret_cast<const unsigned char*>(bytes.data());
}
static unsigned char* Out(std::string& bytes) {
  return reinterpret_cast<unsigned char*>(bytes.data());
}

std::optional<Seal> Seal::FromKeyFile(const std::string& path) {
  if (sodium_init() < 0) return std::nullopt;
  int file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, S_IRUSR | S_IWUSR);
  // A key file that may only be read still serves, as long as it already holds a whole key.
  if (file < 0) file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) return std::nullopt;
  flock(file, LOCK_EX);  // two games that start together must end up with one key
  constexpr ssize_t Size = crypto_secretbox_KEYBYTES;
  std::string key(Size, 0);
  ssize_t got = pread(file, key.data(), Size, 0);
  // A new file reads as 0 bytes and gets a key, as does one that is too short. A failed read gives
  // -1 and leaves the file as it is.
  if (got >= 0 && got < Size) {
    crypto_secretbox_keygen(Out(key));
    got = pwrite(file, key.data(), Size, 0);
    fsync(file);
  }
  close(file);
  return got == Size ? std::optional(Seal(key)) : std::nullopt;
}

std::string Seal::Close(std::string_view bytes) const {
  std::string box(NonceSize + ProofSize + bytes.size(), 0);
  // A fresh nonce for each box makes equal bytes look different; it travels in front, as Open
  // needs it.
  randombytes_buf(box.data(), NonceSize);
  crypto_secretbox_easy(Out(box) + NonceSize, In(bytes), bytes.size(), In(box), In(key));
  return box;
}

std::optional<std::string> Seal::Open(std::string_view box) const {
  // Without this, the subtraction below would wrap round to a huge size.
  if (box.size() < NonceSize + ProofSize) return std::nullopt;
  std::string bytes(box.size() - NonceSize - ProofSize, 0);
  if (crypto_secretbox_open_easy(Out(bytes), In(box) + NonceSize, box.size() - NonceSize, In(box), In(key)))
    return std::nullopt;
  return bytes;
}

std::string Seal::Disguise(std::string_view name) const {
  std::string digest(crypto_generichash_BYTES, 0);
  // Hashed with the key, so the same name gives another digest under another key.
  crypto_generichash(Out(digest), digest.size(), In(name), name.size(), In(key), key.size());
  return digest;
}

#include "backend_server/passwords.h"

#include <sodium.h>

#include <mutex>
#include <semaphore>
#include <stdexcept>

#include "base/digest.h"
#include "base/text.h"

constexpr size_t Passes = 2, Memory = 19 << 20, MostRemembered = 100'000;

namespace {
// A flood of logins may take two cores, and no more memory than two hashes need.
class Turn {
 public:
  Turn() { free.acquire(); }
  ~Turn() { free.release(); }

 private:
  static inline std::counting_semaphore<> free{2};
};

class CheckedLogins {
 public:
  void Add(const std::string& slowHash, const std::string& password) {
    const std::lock_guard guard(lock);
    if (proofs.size() >= MostRemembered) proofs.clear();
    proofs.insert(ProofOf(slowHash, password));
  }
  bool Has(const std::string& slowHash, const std::string& password) {
    const std::lock_guard guard(lock);
    return proofs.contains(ProofOf(slowHash, password));
  }

 private:
  const std::string secret = NewId();
  std::mutex lock;
  std::set<std::string> proofs;
  std::string ProofOf(const std::string& slowHash, const std::string& password) const {
    return Sha256(Text(secret, slowHash, '\n', password));
  }
};
}  // namespace

static CheckedLogins& Checked() {
  if (sodium_init() < 0) throw std::runtime_error("there is no source of randomness");
  static CheckedLogins logins;
  return logins;
}

std::string SlowHash(const std::string& password) {
  CheckedLogins& checked = Checked();
  const Turn turn;
  char hash[crypto_pwhash_STRBYTES];
  if (crypto_pwhash_str(hash, password.data(), password.size(), Passes, Memory) != 0) throw std::bad_alloc();
  checked.Add(hash, password);
  return hash;
}

bool Matches(const std::string& slowHash, const std::string& password) {
  if (Checked().Has(slowHash, password)) return true;
  const Turn turn;
  if (crypto_pwhash_str_verify(slowHash.c_str(), password.data(), password.size()) != 0) return false;
  Checked().Add(slowHash, password);
  return true;
}

/*
 * Makes and checks slow password hashes with libsodium, and remembers in memory which pairs have
 * matched. SlowHash and Matches each wait for a Turn, which limits how many hashes are worked on
 * at once, and then note the pair in CheckedLogins. HasMatched only looks there and needs no Turn.
 * Its false means no more than that the pair isn't remembered, so Matches still has to decide.
 */
#include "backend_server/passwords.h"

#include <sodium.h>

#include <atomic>
#include <mutex>
#include <semaphore>
#include <stdexcept>

#include "backend_server/form.h"
#include "base/digest.h"
#include "base/text.h"

// 19 << 20 is 19 MiB for each hash, so the two that may run together take 38 MiB.
constexpr size_t Passes = 2, Memory = 19 << 20, MostRemembered = 100'000;

namespace {
// A flood of logins may take two cores, no more memory than two hashes need, and a few seconds of waiting.
class Turn {
 public:
  Turn() {
    constexpr int MostWaiting = 100;
    // Counts itself before it compares, so that threads arriving together can't all slip under the
    // limit: with 100 waiting, the next is refused. It takes its count back by hand, because no
    // destructor runs after a constructor has thrown.
    if (++waiting > MostWaiting) {
      waiting--;
      throw Refusal{"the server has too much to do and could not do that: try again in a moment"};
    }
    free.acquire();
    waiting--;
  }
  ~Turn() { free.release(); }

 private:
  static inline std::atomic<int> waiting = 0;
  static inline std::counting_semaphore<> free{2};
};

class CheckedLogins {
 public:
  void Add(const std::string& slowHash, const std::string& password) {
    const std::lock_guard guard(lock);
    // Forgetting all of them costs only time: each login goes through one slow check again and is
    // then remembered anew.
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
    // The line break keeps hash and password apart, so that a character moved from one to the
    // other gives another digest.
    return Sha256(Text(secret, slowHash, '\n', password));
  }
};
}  // namespace

static CheckedLogins& Checked() {
  // May be called again and again: libsodium gives 1 when it is already set up, and only a
  // negative number is a failure.
  if (sodium_init() < 0) throw std::runtime_error("there is no source of randomness");
  static CheckedLogins logins;
  return logins;
}

std::string SlowHash(const std::string& password) {
  // Fetched before the hashing because this also sets up libsodium, whose random numbers the salt
  // needs.
  CheckedLogins& checked = Checked();
  const Turn turn;
  char hash[crypto_pwhash_STRBYTES];
  // Fails mostly for want of memory, hence this exception. On success the text also holds the salt
  // and the costs, so verifying needs nothing else.
  if (crypto_pwhash_str(hash, password.data(), password.size(), Passes, Memory) != 0) throw std::bad_alloc();
  checked.Add(hash, password);
  return hash;
}

bool HasMatched(const std::string& slowHash, const std::string& password) {
  return Checked().Has(slowHash, password);
}

bool Matches(const std::string& slowHash, const std::string& password) {
  const Turn turn;
  if (crypto_pwhash_str_verify(slowHash.c_str(), password.data(), password.size()) != 0) return false;
  Checked().Add(slowHash, password);
  return true;
}

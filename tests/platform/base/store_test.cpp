/*
 * Checks that the plain and the sealed store keep values through restarts, damage, a lost key, a
 * full disk, a killed writer and several games at once. Opening the same folder again stands for a
 * restart, so later reads depend on what reached the disk. The stores are shared by the whole
 * process; tests that fork do so before opening them, and the fixture lets go of the folder at the
 * end.
 */
#include "base/store.h"

#include <doctest/doctest.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include "base/database.h"
#include "base/files.h"
#include "support/temporary_folder.h"

namespace {
struct StoreFolder : TemporaryFolder {
  // Runs before the destructor of TemporaryFolder, so the stores have left the folder by then.
  ~StoreFolder() { OpenStores(""); }

  // Another game on the same folder. This one's stores must be closed, since a database can't cross a fork.
  pid_t StartOtherGame(const std::function<void()>& work) const {
    const pid_t child = fork();
    if (child != 0) return child;
    OpenStores(path);
    work();
    // Ends the child at once, without running the destructors of the fixture it shares with the
    // parent or the rest of the tests.
    _exit(0);
  }
};
}  // namespace

TEST_CASE_FIXTURE(StoreFolder, "values of every kind are there after a restart, and removed ones are not") {
  // The text has an explicit length because of its zero byte: five single bytes and two for the ü
  // make 7.
  const Values kinds{{"flag", true},
                     {"whole", -7},
                     {"large", std::int64_t{1} << 60},
                     {"real", 0.1f},
                     {"text", std::string("a\0'; ü", 7)},
                     {"place", Vector3{1, 2, 3}},
                     {"list", std::vector<Value>{1, "two"}}};
  for (Store* store : {&PlainStore(), &SealedStore()}) {
    OpenStores(path);
    for (const auto& [key, value] : kinds) store->Write(key, value);
    store->Write("gone", 1);
    store->Remove("gone");
    OpenStores(path);
    for (const auto& [key, value] : kinds) CHECK(store->Read(key, Value()) == value);
    CHECK(!store->Has("gone"));
    // A value of another kind than the fallback counts as missing, so the fallback comes back.
    CHECK(store->Read("text", 5) == 5);
  }
}

TEST_CASE_FIXTURE(StoreFolder, "sealed values can neither be read nor changed by hand") {
  OpenStores(path);
  SealedStore().Write("password", "open sesame");
  OpenStores("");
  for (const std::string& file : FilesBelow(path))
    for (const char* secret : {"sesame", "password"})
      CHECK(ReadFile(file)->find(secret) == std::string::npos);
  struct stat key;
  REQUIRE(stat((path + "/sealed.key").c_str(), &key) == 0);
  CHECK((key.st_mode & 0777) == 0600);

  // Adds a byte to each entry. The cast is needed because || yields text in SQLite.
  Database(path + "/sealed.sqlite", "UPDATE entries SET entry = CAST(entry || 'x' AS BLOB)");
  OpenStores(path);
  CHECK(!SealedStore().Has("password"));
}

TEST_CASE_FIXTURE(StoreFolder, "a damaged file is set aside, and an unusable folder costs only the keeping") {
  WriteFile(path + "/settings.sqlite", {std::string(5000, 'x')});
  OpenStores(path);
  PlainStore().Write("volume", 3);
  OpenStores(path);
  CHECK(PlainStore().Read("volume", 0) == 3);

  // This path leads through the name of the key file, not a folder. The value must still be
  // readable while the game runs.
  OpenStores(path + "/sealed.key/below");
  SealedStore().Write("volume", 4);
  CHECK(SealedStore().Read("volume", 0) == 4);
}

TEST_CASE_FIXTURE(StoreFolder, "what was kept outlasts a damaged file and a lost key") {
  OpenStores(path);
  for (int i = 0; i < 100; i++) SealedStore().Write(Text("thing ", i), std::string(500, 'x'));
  SealedStore().Write("password", "open sesame");
  OpenStores("");
  const std::string file = path + "/sealed.sqlite";
  // doctest runs the whole test again for each subcase, so each kind of damage meets a freshly
  // filled store.
  SUBCASE("cut in half") {
    std::filesystem::resize_file(file, std::filesystem::file_size(file) / 2);
  }
  SUBCASE("emptied") {
    std::filesystem::resize_file(file, 0);
  }
  SUBCASE("without its key") {
    std::filesystem::remove(path + "/sealed.key");
  }
  OpenStores(path);
  CHECK(SealedStore().Read("password", "") == "open sesame");
}

// As on a full disk: no file can grow.
TEST_CASE_FIXTURE(StoreFolder, "where nothing can be written, what was kept is still read") {
  OpenStores(path);
  for (Store* store : {&PlainStore(), &SealedStore()}) store->Write("name", "Ada");
  OpenStores("");
  // Writing beyond the limit raises this signal, which would end the process. Ignored, it lets the
  // write fail with an error instead.
  signal(SIGXFSZ, SIG_IGN);
  rlimit usual;
  getrlimit(RLIMIT_FSIZE, &usual);
  // Only the soft limit drops to zero; keeping the hard one allows the usual limit to be restored
  // below.
  const rlimit none{0, usual.rlim_max};
  setrlimit(RLIMIT_FSIZE, &none);
  OpenStores(path);
  // Results are gathered now and checked after the limit is lifted, since a report going to a file
  // would fail under it too.
  const bool last = StoresLast();
  const std::string names = PlainStore().Read("name", "") + SealedStore().Read("name", "");
  setrlimit(RLIMIT_FSIZE, &usual);
  CHECK(names == "AdaAda");
  CHECK(!last);
}

TEST_CASE_FIXTURE(StoreFolder, "a game that is killed while writing leaves whole values") {
  int ready[2];
  REQUIRE(pipe(ready) == 0);
  const pid_t writer = StartOtherGame([&] {
    for (int round = 1;; round++) {
      SealedStore().Write("text", std::string(20'000, 'a' + round % 26));
      PlainStore().Write("round", round);
      if (round == 50) close(ready[1]);
    }
  });
  // The read below ends only when every writing end is closed, so the parent must give up its own
  // copy. The child closes its copy after round 50 and goes on writing until it is killed.
  close(ready[1]);
  char nothing;
  CHECK(read(ready[0], &nothing, 1) == 0);
  close(ready[0]);
  kill(writer, SIGKILL);
  waitpid(writer, nullptr, 0);

  OpenStores(path);
  CHECK(PlainStore().Read("round", 0) >= 50);
  const std::string text = SealedStore().Read("text", "?");
  // Each round writes one letter 20,000 times, round 50 for example a y, so a mix of two rounds
  // would show.
  CHECK(std::ranges::count(text, text[0]) == 20'000);
}

TEST_CASE_FIXTURE(StoreFolder, "games that start together in one folder keep each other's values") {
  std::vector<pid_t> games;
  for (int game = 0; game < 3; game++)
    games.push_back(StartOtherGame([game] {
      // Each game writes only its own key, so a final value below 20 means that a write was lost.
      for (int i = 1; i <= 20; i++) SealedStore().Write(Text("game ", game), i);
    }));
  for (const pid_t game : games) waitpid(game, nullptr, 0);
  OpenStores(path);
  for (int game = 0; game < 3; game++) CHECK(SealedStore().Read(Text("game ", game), 0) == 20);
}

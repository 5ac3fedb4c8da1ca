// LABELS real_time
#include "support/test_clients.h"

#include <doctest/doctest.h>
#include <unistd.h>

TEST_CASE("what goes wrong in a client fails its test") {
  const auto run = [](const std::function<void(TestClient&)>& script) { TestClients().Run(2, script); };
  CHECK_THROWS(run([](TestClient& me) { me.Await([] { return false; }, 0.05f); }));
  CHECK_THROWS(run([](TestClient&) { std::abort(); }));
  CHECK_THROWS(run([](TestClient&) {
    close(STDOUT_FILENO);
    CHECK(false);
  }));
}

/*
 * Talks to a LinePipe as a client would, over a Unix socket in a temporary folder. The fixture
 * opens the pipe with a handler that returns each line, so answers show which lines were accepted,
 * and TakeLines gives the same lines to the owner.
 */
#include "device/line_pipe.h"

#include <doctest/doctest.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include "support/temporary_folder.h"

namespace {
struct EchoPipe : TemporaryFolder {
  EchoPipe() { REQUIRE(Open(pipe)); }
  ~EchoPipe() { close(client); }
  bool Open(LinePipe& which) const {
    return which.Open(name, [](const std::string& line) { return line; });
  }
  void Connect() const {
    sockaddr_un place{.sun_family = AF_UNIX};
    // The rest of place is zeroed, so copying one byte less than fits keeps the ending zero.
    name.copy(place.sun_path, sizeof place.sun_path - 1);
    REQUIRE(connect(client, reinterpret_cast<sockaddr*>(&place), sizeof place) == 0);
  }
  const std::string name = path + "/pipe";
  const int client = socket(AF_UNIX, SOCK_STREAM, 0);
  LinePipe pipe;
};
}  // namespace

TEST_CASE_FIXTURE(EchoPipe, "lines are answered whatever their ending, but not empty or endless ones") {
  Connect();
  const std::string sent = "ping\n\r\n" + std::string(LinePipe::LongestLine + 1, 'x') + "\npong\r\n";
  REQUIRE(write(client, sent.data(), sent.size()) == std::ssize(sent));
  // Tells the pipe that nothing more will come. The recv below waits for a full buffer or the end
  // of the stream, and the answer is shorter than the buffer.
  shutdown(client, SHUT_WR);
  char heard[64] = {};
  recv(client, heard, sizeof heard - 1, MSG_WAITALL);
  CHECK(std::string(heard) == "ping\npong\n");
  CHECK(pipe.TakeLines() == std::vector<std::string>{"ping", "pong"});
}

TEST_CASE_FIXTURE(EchoPipe, "closing returns whatever the other side does, and frees the name") {
  SUBCASE("nobody has come") {}
  SUBCASE("the client writes and never reads") {
    Connect();
    const std::string line = std::string(1000, 'x') + "\n";
    // Sends until 20 attempts have failed, a millisecond apart, so that the pipe is really stuck
    // when it is closed.
    for (int stalls = 0; stalls < 20;)
      if (send(client, line.data(), line.size(), MSG_DONTWAIT) < 0) stalls += usleep(1000) == 0;
  }
  LinePipe second;
  CHECK(!Open(second));
  pipe.Close();
  CHECK(pipe.Now() == LinePipe::State::Closed);
  CHECK(Open(second));
}

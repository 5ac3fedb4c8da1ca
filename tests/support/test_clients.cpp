/*
 * Runs a script in several forked games at once and gathers what they report. Each child talks to
 * the test over a socket pair, in notes whose first letter tells their kind. The parent serves the
 * room server, reads the notes and reaps the children in a single loop. A child that meets the
 * others or is done keeps running frames until the parent sends it a note to go on. The shared
 * watch is made before the fork and keeps the children's frames in step.
 */
#include "support/test_clients.h"

#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <stdexcept>

#include "base/text.h"
#include "network/rooms/room_client.h"
#include "network/rooms/watch.h"
#include "support/failed_checks.h"

// The first letter of each note between a client and its test.
enum ClientNote : char { Meeting = 'm', Reporting = 'r', Dying = 'k', Done = 'd', Failed = 'f', GoOn = 'g' };

static void SendNote(int line, ClientNote note, std::string_view text = "") {
  const std::string bytes = Text(static_cast<char>(note), text);
  // With MSG_NOSIGNAL, a note to a process that has ended is merely lost; otherwise SIGPIPE would
  // end the sender.
  send(line, bytes.data(), bytes.size(), MSG_NOSIGNAL);
}

// Never blocks. It is empty when no note waits, and also when the other end is closed or the read
// fails.
static std::string NextNote(int line) {
  char bytes[65536];
  return {bytes, static_cast<size_t>(std::max<ssize_t>(recv(line, bytes, sizeof bytes, MSG_DONTWAIT), 0))};
}

TestClient::TestClient(int number, int count, int line, const std::string& address, SharedWatch& watch)
    : number(number), count(count), line(line), watch(watch) {
  fixedRoomsAddress = address;
  // Each frame of the game first waits for its turn on the shared watch.
  beforeFrame = [this] { this->watch.AwaitFrame(this->number, frameTime, pace); };
}

void TestClient::Hurry() {
  frameTime = 0.1f;
  pace = SharedWatch::Pace::Hurried;
}

void TestClient::Hang(float seconds) {
  // Moving its due time back lets the others play on meanwhile; without that, the watch would stop
  // for this client.
  watch.Delay(number, seconds);
  watch.AwaitFrame(number, 0, pace);
}

void TestClient::Await(const std::function<bool()>& condition, float mostSeconds, Place place) {
  // A condition that already holds costs no frame.
  if (!condition() && !RunUntil(condition, mostSeconds))
    throw std::runtime_error(Text("waited in vain at ", place.file_name(), ":", place.line()));
}

void TestClient::Meet(Place place) {
  constexpr float LongestWait = 300;
  SendNote(line, Meeting);
  // The test sends a client nothing but GoOn, so any note at all ends the wait.
  Await([&] { return !NextNote(line).empty(); }, LongestWait, place);
}

void TestClient::Finish() {
  constexpr float LongestWait = 800;
  SendNote(line, Done);
  Await([&] { return !NextNote(line).empty(); }, LongestWait);
}

void TestClient::Report(std::string_view text) {
  SendNote(line, Reporting, text);
}

void TestClient::Die() {
  // SIGKILL leaves buffered output unwritten, so it is flushed here. The watch must forget the
  // client and the note must be out before the signal, or the others would wait and the test would
  // take this for a crash.
  std::fflush(nullptr);
  watch.Forget(number);
  SendNote(line, failedChecks ? Failed : Dying, "a check failed");
  raise(SIGKILL);
  _exit(1);
}

void TestClient::Connect(Place place) {
  if (RoomClient::State() == Connection::None) RoomClient::Connect(RoomsAddress(), Version);
  Await([] { return RoomClient::State() == Connection::Lobby; }, 20, place);
}

void TestClient::CreateRoom(const RoomOptions& options, Place place) {
  Connect(place);
  RoomClient::Create(options, RoomName);
  Await(RoomClient::InRoom, 20, place);
}

void TestClient::JoinRoom(Place place) {
  Connect(place);
  RoomClient::Join(RoomName);
  Await(RoomClient::InRoom, 20, place);
}

void TestClient::EnterRoom(const RoomOptions& options, Place place) {
  Connect(place);
  // One client enters per turn, and the Meet after it holds back the next. With three clients, 0
  // creates the room, then 1 joins, then 2.
  for (int turn = 0; turn < count; turn++) {
    if (turn == number) number == 0 ? CreateRoom(options, place) : JoinRoom(place);
    Meet(place);
  }
  Await([&] { return std::ssize(RoomClient::Members()) == count; }, 20, place);
  Meet(place);
}

namespace {
struct ClientProcess {
  pid_t id = 0;  // 0 once it has ended
  int line = -1;
  ClientNote state = GoOn;
  std::string report, failure;

  // Takes in all waiting notes and notices the end of the process. The end is looked up first:
  // what the client sent before it is then sure to be read in the same call, so a last Failed or
  // Dying note is not missed.
  void Listen() {
    int status = 0;
    const bool hasEnded = id && waitpid(id, &status, WNOHANG) == id;
    for (std::string note; !(note = NextNote(line)).empty();) {
      if (note[0] == Reporting)
        report += note.substr(1);
      else
        state = static_cast<ClientNote>(note[0]);
      if (note[0] == Failed) failure = note.substr(1);
    }
    if (!hasEnded) return;
    // The process has been reaped, so its number must not be waited for or killed again.
    id = 0;
    if (status != 0 && state != Dying && failure.empty())
      failure = WIFSIGNALED(status) ? Text("ended by signal ", WTERMSIG(status)) : "ended with an error";
  }

  // When Run throws, this ends the clients that still play. The check of id matters, as kill with
  // 0 would signal the test's own process group.
  ~ClientProcess() {
    if (id && kill(id, SIGKILL) == 0) waitpid(id, nullptr, 0);
    close(line);
  }
};
}  // namespace

// Once nobody plays, those at a meeting go on; if there are none, those who are done may end.
static void ReleaseWaiting(std::vector<ClientProcess>& clients) {
  const auto isAnyone = [&](ClientNote state) {
    return std::ranges::any_of(clients,
                               [&](const ClientProcess& one) { return one.id && one.state == state; });
  };
  // GoOn is the state of a client that plays; processes that have ended don't count.
  if (isAnyone(GoOn)) return;
  // Meetings come first: if 0 and 1 meet while 2 is done, only 0 and 1 go on, and 2 keeps its
  // place in the room.
  const ClientNote released = isAnyone(Meeting) ? Meeting : Done;
  for (ClientProcess& client : clients) {
    if (client.state != released) continue;
    client.state = GoOn;
    SendNote(client.line, GoOn);
  }
}

TestClients::TestClients(Roughness roughness, float longestSilence)
    : server({.listen = "127.0.0.1", .port = 0, .longestSilence = longestSilence, .roughness = roughness}) {
  CheckIsLabelled();
  if (!server.IsOpen()) throw std::runtime_error("the room server has no port");
}

std::string TestClients::Address() const {
  return Text("127.0.0.1:", server.Port());
}

void TestClients::Play(int number, int count, int line, const std::function<void(TestClient&)>& script) {
  // Should the test itself die, its clients die with it.
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  std::signal(SIGSEGV, SIG_DFL);  // or the client would go on to print a summary of all tests
  std::signal(SIGABRT, SIG_DFL);
  // The fork copied the test's count, and earlier failures are not this client's.
  failedChecks = 0;
  std::string failure;
  try {
    TestClient client(number, count, line, Address(), watch);
    script(client);
    std::fflush(nullptr);
    if (failedChecks == 0) client.Finish();
  } catch (const std::exception& error) {
    failure = error.what();
  } catch (...) {
    failedChecks++;
  }
  std::fflush(nullptr);
  watch.Forget(number);
  if (failedChecks || !failure.empty()) SendNote(line, Failed, failure.empty() ? "a check failed" : failure);
  // The failure has gone out as a note, so the status stays 0. _exit skips the exit handlers and
  // static destructors that the child copied from the test.
  _exit(0);
}

std::vector<std::string> TestClients::Run(int count, const std::function<void(TestClient&)>& script) {
  std::vector<ClientProcess> clients(count);
  // Output still buffered at the fork would be printed again by each client.
  std::fflush(nullptr);
  for (int number = 0; number < count; number++) {
    int ends[2];
    // SOCK_SEQPACKET keeps the bounds of each note, so one recv gives exactly one.
    const pid_t id = socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends) == 0 ? fork() : -1;
    if (id < 0) throw std::runtime_error("can't start a client");
    if (id == 0) Play(number, count, ends[1], script);
    close(ends[1]);
    clients[number].id = id;
    clients[number].line = ends[0];
  }
  while (std::ranges::any_of(clients, &ClientProcess::id)) {
    // The server lives in this process and answers only while this loop runs.
    server.Serve(0.005f);
    for (int number = 0; number < count; number++) {
      clients[number].Listen();
      if (!clients[number].failure.empty())
        throw std::runtime_error(Text("client ", number, ": ", clients[number].failure));
    }
    ReleaseWaiting(clients);
  }
  std::vector<std::string> reports;
  for (const ClientProcess& client : clients) reports.push_back(client.report);
  return reports;
}

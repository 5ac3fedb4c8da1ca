#include "network/local_servers.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <map>

#include "base/files.h"
#include "base/log.h"
#include "network/rooms/room_messages.h"
#include "network/rooms/watch.h"

// A socket's name outside the file system: it goes with the server, and leaves nothing to clean up. A game
// that was updated must not hold a server that turns it away, or that would never end.
struct DoorAddress {
  sockaddr_un address{AF_UNIX};
  DoorAddress(const std::string& program, std::uint16_t port) {
    Text("VoltDroids/", program, "/", port, "/", RoomProtocol)
        .copy(address.sun_path + 1, sizeof address.sun_path - 1);
  }
  const sockaddr* Get() const { return reinterpret_cast<const sockaddr*>(&address); }
};

using ServerKey = std::pair<std::string, std::uint16_t>;
static std::map<ServerKey, int> heldLines;

static int NewSocket() {
  return socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
}

static bool IsHeld(int line) {
  char nothing;
  return recv(line, &nothing, 1, 0) < 0 && errno == EAGAIN;
}

static bool Hold(const LocalServer& server) {
  const int line = NewSocket();
  if (connect(line, DoorAddress(server.program, server.port).Get(), sizeof(sockaddr_un)) != 0) {
    close(line);
    return false;
  }
  heldLines[{server.program, server.port}] = line;
  return true;
}

static std::string PathOf(const std::string& program) {
  std::error_code ignored;
  const std::filesystem::path folder = std::filesystem::read_symlink("/proc/self/exe", ignored).parent_path();
  return (access((folder / program).c_str(), X_OK) == 0 ? folder : folder.parent_path()) / program;
}

// In a session of its own and without the game's files, so that neither Ctrl+C nor a closed terminal takes it
// from the other games, and nobody who reads the game's output waits for the server's end.
static std::optional<pid_t> Start(const LocalServer& server, int lastWords) {
  std::vector<std::string> words{PathOf(server.program), "--port", Text(server.port), "--listen", "127.0.0.1",
                                 "--while-needed"};
  words.insert(words.end(), server.arguments.begin(), server.arguments.end());
  std::vector<char*> arguments;
  for (std::string& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);

  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  for (const int standard : {STDIN_FILENO, STDOUT_FILENO})
    posix_spawn_file_actions_addopen(&files, standard, "/dev/null", O_RDWR, 0);
  posix_spawn_file_actions_adddup2(&files, lastWords, STDERR_FILENO);
  posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
  posix_spawnattr_t ways;
  posix_spawnattr_init(&ways);
  posix_spawnattr_setflags(&ways, POSIX_SPAWN_SETSID);
  pid_t process = 0;
  const int error = posix_spawn(&process, arguments[0], &files, &ways, arguments.data(), environ);
  posix_spawnattr_destroy(&ways);
  posix_spawn_file_actions_destroy(&files);
  return error ? std::nullopt : std::optional(process);
}

static bool WaitFor(const LocalServer& server, pid_t process) {
  // One that ends at once may have lost the port to that of a game that started in the same moment.
  constexpr double LongestStart = 10, RivalsStart = 0.3;
  for (double end = WatchTime() + LongestStart; WatchTime() < end; usleep(2000)) {
    if (Hold(server)) return true;
    if (waitpid(process, nullptr, WNOHANG) == process) end = WatchTime() + RivalsStart;
  }
  return false;
}

bool KeepServing(const LocalServer& server) {
  const auto held = heldLines.find({server.program, server.port});
  if (held != heldLines.end() && IsHeld(held->second)) return true;
  LetGo(server);
  if (Hold(server)) return true;
  // Waiting in vain holds up the frame, and callers ask with every request.
  constexpr double SecondsBetweenTries = 15;
  static std::map<ServerKey, double> nextTries;
  double& nextTry = nextTries[{server.program, server.port}];
  if (WatchTime() < nextTry) return false;
  const int lastWords = memfd_create("last words", MFD_CLOEXEC);
  const std::optional<pid_t> process = Start(server, lastWords);
  const bool serves = process && WaitFor(server, *process);
  const std::string reason = ReadFile(Text("/proc/self/fd/", lastWords)).value_or("");
  close(lastWords);
  if (serves) return true;
  nextTry = WatchTime() + SecondsBetweenTries;
  Log::WarnOnce("can't start ", server.program, " on port ", server.port, ":\n",
                process ? reason.substr(0, reason.rfind('\n')) : "the program is missing");
  return false;
}

void LetGo(const LocalServer& server) {
  if (const auto held = heldLines.extract({server.program, server.port})) close(held.mapped());
}

LocalGames::LocalGames(const std::string& program, std::uint16_t port)
    : door(NewSocket()), lastSeen(WatchTime()) {
  if (bind(door, DoorAddress(program, port).Get(), sizeof(sockaddr_un)) != 0 || listen(door, SOMAXCONN) != 0)
    Log::Warning("games on this machine won't find this server by themselves");
}

LocalGames::~LocalGames() {
  close(door);
  for (const int line : lines) close(line);
}

bool LocalGames::AreGone(double forSeconds) {
  for (int line; (line = accept4(door, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK)) >= 0;)
    lines.push_back(line);
  if (!lines.empty()) lastSeen = WatchTime();
  std::erase_if(lines, [](int line) {
    if (IsHeld(line)) return false;
    close(line);
    return true;
  });
  return lines.empty() && WatchTime() - lastSeen >= forSeconds;
}

/*
 * Runs the backend_server program as a child process, either as the server that a test talks to or
 * for a single command on the same data folder. Both ways go through Run, which reads the child's
 * output from a pipe: Start up to the end of the first line, Command to the end of the output.
 * Start keeps the process id, which Kill needs to end the server and reap it.
 */
#include "support/local_backend.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "backend/backend_protocol.h"
#include "base/files.h"
#include "network/server_addresses.h"
#include "support/test_game.h"

// Gives what the program prints there up to the sign, or to its end.
static std::string Run(std::vector<std::string> words, char until, int& process, int output = STDOUT_FILENO) {
  CheckIsLabelled();
  words.insert(words.begin(), BuiltPath("backend_server"));
  std::vector<char*> arguments;
  for (std::string& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);
  int ends[2];
  if (pipe2(ends, O_CLOEXEC) != 0 || (process = fork()) < 0)
    throw std::runtime_error("can't start a process");
  if (process == 0) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);  // also a test that crashes leaves nothing behind
    dup2(ends[1], output);
    execv(arguments[0], arguments.data());
    // Reached only if execv fails; _exit skips the exit handlers that the child has copied from
    // the test.
    _exit(1);
  }
  // While this copy of the writing end stayed open, read would never report the end of the output,
  // and Command would hang.
  close(ends[1]);
  std::string printed;
  for (char letter; read(ends[0], &letter, 1) == 1 && letter != until;) printed += letter;
  close(ends[0]);
  return printed;
}

void LocalBackend::Start(std::vector<std::string> options) {
  Kill();
  const bool isSecured = std::ranges::count(options, "--certificate") > 0;
  // At first the port is 0, which lets the system choose; a later Start passes the port that was
  // read before.
  options.insert(options.begin(), {"--port", Text(port), "--listen", "127.0.0.1", "--data", data.path});
  port = NumberIn<int>(Split(Run(options, '\n', process), " ").back()).value_or(0);
  if (port == 0) throw std::runtime_error("backend_server did not start: is it built?");
  fixedBackendAddress = address = Text(isSecured ? "https" : "http", "://127.0.0.1:", port);
}

void LocalBackend::Kill() {
  if (process <= 0) return;
  kill(process, SIGKILL);
  waitpid(std::exchange(process, 0), nullptr, 0);
}

void LocalBackend::Put(const std::string& file, std::string_view text) const {
  const std::filesystem::path path = data.path + "/content/" + file;
  std::filesystem::create_directories(path.parent_path());
  WriteFile(path, {text});
}

std::string LocalBackend::Command(std::vector<std::string> words, int output) const {
  words.insert(words.begin(), {"--data", data.path});
  int command = 0;
  const std::string printed = Run(words, '\0', command, output);
  waitpid(command, nullptr, 0);
  return printed;
}

WebAnswer LocalBackend::Ask(const std::string& endpoint, std::optional<WebForm> form) const {
  const Trackable asker;
  std::optional<WebAnswer> answer;
  Web::Send(asker, {Text(address, BackendFolder, endpoint), std::move(form)},
            [&](const WebAnswer& got) { answer = got; });
  // The callback writes to a local variable, so this must not return before the answer is there.
  for (Web::Dispatch(); !answer; Web::Dispatch()) usleep(100);
  return *answer;
}

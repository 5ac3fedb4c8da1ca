// Keeps accounts, prices and rewards for any number of games.
#include <pwd.h>
#include <signal.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

#include "backend_server/backend.h"
#include "backend_server/http_server.h"
#include "backend_server/operator_commands.h"
#include "base/clock.h"
#include "base/content.h"
#include "base/log.h"
#include "base/text.h"
#include "network/local_servers.h"
#include "network/server_addresses.h"

// Printed by main, with the operator's commands behind it. The defaults are written out here by
// hand, so whoever changes Limits or the default port changes this text too.
constexpr const char* Help = R"(backend_server [options] [command]
  --port N              5056 unless told; 0 takes any that is free
  --listen ADDRESS      only on this address; :: takes callers of both kinds
  --data FOLDER         keeps accounts there instead of in ~/.local/share/voltdroids-backend. Files in
                        FOLDER/content/ are laid over the game's: tuning/GunSettings.json needs only the keys that
                        change, tuning/MapSettings.json only the maps, with their sceneName, and
                        languages/germanTranslation.txt only the lines, but tuning/ConquestStats.json all its
                        levels. A gun's damage and price are changed in
                        tuning/WeaponStats_RPG.json, as {"weapon": {"cost": 300}}, and other parts' in
                        AddonScriptable_NAME, BodyScriptable_NAME (with "body" for "weapon") and so on for
                        Movement, Turret and Camo; the game's content/catalogue/ has all names and values.
                        Prices count from the next start, tuning/GlobalConfig.json for each game from its own next
                        start, other tuning from its next visit to the main menu, all else at once. A
                        backend/privacy.html that changes needs a new privacyPolicyVersion in
                        backend/StartupRecord.json, so that players are asked again
  --content FILE        the game's pack, where it isn't beside this program
  --certificate FILE    with --key FILE: speaks https, which games on other machines insist on. A renewed pair is
                        shown at once, without a restart
  --time SECONDS        starts its clock at this time since 1970, to try sales and cooldowns
  --connections N       at once from one address: 128 unless told, as below
  --new-accounts N      an hour from one address: 40
  --wrong-passwords N   an hour from one address: 100, and a fifth of them for one account
  --percent-of-time N   of a processor for the requests of one address: 50, and a fifth of that for one account
  --while-needed        ends when no game on this machine needs it any more

Players have to reach its TCP port, and UDP port 5055 of room_server. Both directly: behind a web proxy, all of them
would share the limits of one address.
Letters with codes for forgotten passwords lie in FOLDER/outbox/: it sends none, so pass them on.

Whoever has no certificate makes one. HOST is the name or address that the players write in --backend, and they
need certificate.pem for --trust:
  openssl req -x509 -newkey rsa:2048 -nodes -days 3650 -subj /CN=HOST -keyout key.pem -out certificate.pem
A game knows its account only at the HOST and port where it was made, so take some that stay. Before they change,
guests register: at the new ones, players log in by name.

)";

// Apart from the game's own, which somebody may clear to begin anew.
static std::string UsualFolder() {
  const char *data = std::getenv("XDG_DATA_HOME"), *home = std::getenv("HOME");
  // An XDG_DATA_HOME that is set but empty counts as not set.
  if (data && *data) return Text(data, "/voltdroids-backend");
  // Service managers start root's programs without HOME.
  if (const passwd* user = home ? nullptr : getpwuid(getuid())) home = user->pw_dir;
  // Empty when no home can be found. Serve then keeps nothing on disk and warns of it, unless
  // --data names a folder.
  return home ? Text(home, "/.local/share/voltdroids-backend") : "";
}

// What holds when nothing else is told. ReadOptions starts from these values, and each option
// overwrites its own.
struct Options {
  HttpPlace place{.port = DefaultBackendPort};
  Limits limits;
  std::string data = UsualFolder();
  // The link leads to the running program itself, so its pack is found whatever folder it is
  // started from.
  std::string content = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content.pack";
  // A distance from the real time and not a time, so that the clock goes on running: if it is 5000
  // now, --time 8600 gives 3600.
  std::int64_t secondsAhead = 0;
  bool endsUnneeded = false, wantsHelp = false;
  std::vector<std::string> command;
};

// Takes one option that has a value, and gives false for an unknown name or a number out of its
// range. ReadOptions then gives up, so a slip ends in the help text and not in a server with other
// settings than were meant.
static bool TakeOption(Options& options, const std::string& name, const std::string& value) {
  const std::map<std::string, std::string*> texts{{"--listen", &options.place.address},
                                                  {"--certificate", &options.place.certificateFile},
                                                  {"--key", &options.place.keyFile},
                                                  {"--data", &options.data},
                                                  {"--content", &options.content}};
  const std::map<std::string, int*> limits{{"--connections", &options.limits.connections},
                                           {"--new-accounts", &options.limits.newAccounts},
                                           {"--wrong-passwords", &options.limits.wrongPasswords},
                                           {"--percent-of-time", &options.limits.percentOfTime}};
  // Read for all options, though those with text ignore it. What is no number becomes -1, which
  // every range below refuses: "--port abc" fails just like "--port 70000", while "--port 0" is
  // taken.
  const std::int64_t number = NumberIn<std::int64_t>(value).value_or(-1);
  if (texts.contains(name))
    *texts.at(name) = value;
  else if (limits.contains(name) && number > 0 && number <= INT32_MAX)
    *limits.at(name) = static_cast<int>(number);
  else if (name == "--port" && number >= 0 && number <= UINT16_MAX)
    options.place.port = static_cast<int>(number);
  else if (name == "--time" && number >= 0)
    options.secondsAhead = number - static_cast<std::int64_t>(Clock::Utc());
  else
    return false;
  return true;
}

static std::optional<Options> ReadOptions(const std::vector<std::string>& words) {
  Options options;
  // The last branch moves i on to the option's value, and word still refers to the name. It looks
  // for the end first, so "--port" as the last word gives nothing instead of reading past the
  // list. Once a command has begun, all words belong to it: "mail Ann --hi" is a command of three
  // words.
  for (size_t i = 0; i < words.size(); i++) {
    const std::string& word = words[i];
    if (!options.command.empty() || !word.starts_with("--"))
      options.command.push_back(word);  // and all that follows, since players' names may begin so too
    else if (word == "--help")
      options.wantsHelp = true;
    else if (word == "--while-needed")
      options.endsUnneeded = true;
    else if (++i == words.size() || !TakeOption(options, word, words[i]))
      return std::nullopt;
  }
  return options;
}

static void Serve(const Options& options) {
  // True when just one of the two is given; both or neither are fine.
  if (options.place.certificateFile.empty() != options.place.keyFile.empty())
    throw std::runtime_error("--certificate and --key are needed together");
  sigset_t endings;  // blocked before any thread starts, so that only the wait below hears them
  sigemptyset(&endings);
  for (const int ending : {SIGINT, SIGTERM}) sigaddset(&endings, ending);
  // Threads started later inherit this mask. A signal that comes during the start stays pending
  // until the loop below takes it, so it isn't lost.
  sigprocmask(SIG_BLOCK, &endings, nullptr);

  // Made under the umask that main has set, so new folders are open to their owner only.
  if (!options.data.empty()) std::filesystem::create_directories(options.data);
  // The mending here and the copy at the end belong together, and are done only for a server that
  // runs with --while-needed and has a folder.
  const bool isOwn = options.endsUnneeded && !options.data.empty();
  // Has to come before Backend, which works with the accounts in this folder.
  if (isOwn) Storage::Mend(options.data);
  Backend backend(options.data, options.secondsAhead, options.limits);
  // Declared after backend, to which it keeps a reference, so it is destroyed first and its last
  // requests still find a backend.
  HttpServer server;
  const std::optional<int> port = server.Open(backend, options.place, options.limits.connections);
  if (!port)
    throw std::runtime_error(Text("can't listen on ", options.place.address, " port ", options.place.port,
                                  ": is it taken, or another machine's address?"));
  // Takes the port that was really opened, which differs from the option when that is 0.
  LocalGames games("backend_server", static_cast<std::uint16_t>(*port));
  if (options.data.empty())
    Log::Warning("all accounts are lost when this ends: --data FOLDER keeps them");
  else
    Log::Info("the accounts are kept in ", options.data);
  std::printf("serving on port %d\n", *port);
  // Output to a pipe is held back until a buffer is full, so without this a program that waits for
  // the port would not see the line.
  std::fflush(stdout);
  const timespec second{1, 0};
  // The wait gives -1 when a second passes without a signal, and otherwise the signal's number,
  // which ends the loop. AreGone stands first in the condition, so it is called each second, also
  // without --while-needed.
  while (sigtimedwait(&endings, nullptr, &second) < 0)
    if (games.AreGone() && options.endsUnneeded) break;
  // Runs while server and backend still exist, since both are destroyed only when this function
  // returns.
  if (isOwn) Storage::KeepCopy(options.data);
}

// The try covers the whole function, so an exception from the options, a command or the server
// becomes one line on stderr and exit code 1. Wrong options give 2, and a command that was not
// done gives 1.
int main(int count, char** arguments) try {
  const std::optional<Options> options = ReadOptions({arguments + 1, arguments + count});
  // Help that was asked for goes to stdout with code 0, while after wrong options it goes to
  // stderr, out of the way of scripts that read the output.
  if (!options || options->wantsHelp) {
    std::fprintf(options ? stdout : stderr, "%s%s", Help, OperatorHelp().c_str());
    return options ? 0 : 2;
  }
  umask(S_IRWXG | S_IRWXO);  // addresses, hashes and letters are nobody else's business
  // Opened for commands as well as for serving, because some commands read records from it.
  if (!Content::Open(options->content))
    throw std::runtime_error("can't read the content in " + options->content);
  if (!options->command.empty()) return RunOperatorCommand(options->data, options->command) ? 0 : 1;
  Serve(*options);
} catch (const std::exception& failure) {
  std::fprintf(stderr, "%s\n", failure.what());
  return 1;
}

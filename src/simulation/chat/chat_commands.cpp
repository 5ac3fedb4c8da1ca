/*
 * Turns typed chat lines into actions. Commands gather in one list, which Enter fills while
 * statics are being set up. HandleChatCommands runs the first listed command that fits the line in
 * any case, then hands the same line to a fixed chain of case-sensitive checks, so one line can
 * set off both. Handlers get the whole line as typed and cut their own command word off with
 * After. Answers go to the player as notices or as a chat line raised on this machine alone.
 */
#include "chat/chat_commands.h"

#include "backend/account/account_manager.h"
#include "backend/account/account_requests.h"
#include "backend/offers.h"
#include "base/log.h"
#include "base/text.h"
#include "chat/player_chat.h"
#include "core/colors.h"
#include "core/notices.h"
#include "effects/particle_systems_manager.h"
#include "input/pilot.h"
#include "language/language_manager.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/room_client.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/control_settings.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/tuning_download.h"

// A static inside a function, since other source files may call Enter during their own static
// setup, whose order across files is not fixed. The list is built at the first call, whoever makes
// it.
static std::vector<ChatCommand>& Entered() {
  static std::vector<ChatCommand> all;
  return all;
}

// The result is there so that a static bool can be set by the call, which makes it run at startup.
// Order counts: where two words fit a line, the one entered earlier wins.
bool ChatCommands::Enter(std::vector<ChatCommand> commands) {
  Entered().insert(Entered().end(), commands.begin(), commands.end());
  return true;
}

static std::string After(const std::string& line, size_t letters) {
  // The cut is held to the line's length, because substr throws when it starts past the end. "/ts
  // 0.5" cut by 3 leaves "0.5" once trimmed; a line that is too short leaves an empty string.
  return std::string(Trimmed(std::string_view(line).substr(std::min(letters, line.size()))));
}

static void ChangeTimeScale(const std::string& line) {
  if (const auto scale = NumberIn<float>(After(line, 3))) NetworkManager::SetTimeScale(*scale);
}

// A beginning will do. But who is called just that is meant before others whose names go on after it.
static Player* RobotCalled(const std::string& name) {
  Player* found = nullptr;
  for (Player* robot : Players::All()) {
    const std::string username = Lower(robot->username);
    // An empty name is the beginning of every name, so without this check it would pick some robot
    // at random.
    if (name.empty() || !username.starts_with(Lower(name))) continue;
    // A username that begins with the name and is as long as it is the name itself. With "Robert"
    // before "Rob" in the list, "rob" first finds Robert and then gives way to Rob. Among mere
    // beginnings the first stays.
    if (!found || username.size() == name.size()) found = robot;
  }
  return found;
}

// The backend decides whether this player may.
static void Mute(const std::string& line) {
  const std::string name = After(line, 5);
  if (Player* robot = RobotCalled(name))
    return AccountRequests::PunishPlayer(robot->username, "mute", *robot, [robot] {
      robot->Object().Find<PlayerChat>()->RefreshPunishmentOnThisPlayer();
    });
  // Together, since the chat shows one who drives only the last that the game said.
  Notices::chatLine.Raise(Translate("No player \"[x]\" was found.", name) +
                          (name.empty() ? "" : ChatCommands::GetUsernameOfPlayer(name)));
}

static void FetchTuning(const std::string&) {
  TuningDownload::DownloadAllScriptables();
  if (Player::LocalPlayer) ControlSettings::Redownload();
}

// MoreText words match as beginnings, so the space at their end keeps "/tsx" from counting as "/ts
// ". The two without it must be the whole line.
static const bool areEntered = ChatCommands::Enter({
    {"/ts ", ChangeTimeScale, ChatCommand::MoreText},
    {"/mute ", Mute, ChatCommand::MoreText},
    {"/gcs", FetchTuning},
    {"ts", [](const std::string&) { Pilot::Current().shootingToggled = !Pilot::Current().shootingToggled; }},
});

static void SetParticleQuality(const std::string& line) {
  const auto quality = NumberIn<int>(After(line, 3));
  if (!quality) return;
  ParticleSystemsManager::ParticleQuality = *quality;
  const std::string answer = Translate("Quality set to [x]", Text(*quality));
  // Raised directly on this machine's event, not sent as a remote call, so the answer looks like
  // the player's own line but others don't get it. Without a robot there is no sender to name,
  // hence the notice.
  if (Player* own = Player::LocalPlayer)
    PlayerChat::chatted.Raise({*own, answer, false, false, Colors::Current().teamColor});
  else
    Notices::chatLine.Raise(answer);
}

// Only the master is obeyed, so whoever is not asks for that role first.
static void OrderServerData() {
  const std::vector<std::string>& privileged = GameSettings::General().privilegedAccountNames;
  // The robot is needed too, because the order below goes out through its view.
  if (!Player::LocalPlayer || !std::ranges::count(privileged, AccountManager::Username())) return;
  if (!RoomClient::IsMaster()) {
    Notices::chatLine.Raise("Not MS");
    // Asking for the role ends this attempt. The order is not kept, so the player types it again
    // once the role is theirs.
    return RoomClient::SetMaster(RoomClient::OwnId());
  }
  if (!PlayerChat::MayOrderServerData()) return Notices::chatLine.Raise("too early: try again in 10 s");
  Player::LocalPlayer->view->Call<&PlayerChat::RpcUpdateServerData>(To::All);
  Notices::chatLine.Raise("sent");
}

// These count only as they are written here.
static void HandleExactCommands(const std::string& line) {
  const std::string& ideaCommand = Offers::Current().record.announcementCommand;
  // With an empty command word the test would be for "/" alone, and every line with a slash would
  // be sent as an idea.
  if (!ideaCommand.empty() && line.starts_with("/" + ideaCommand)) {
    // Two more than the word, for the slash before it and the space after it: for a word of four
    // letters, six characters go.
    if (Player::LocalPlayer)
      ChatCommands::SendIdea(Player::LocalPlayer->profileName, After(line, ideaCommand.size() + 2));
  } else if (line.starts_with("/ps")) {
    SetParticleQuality(line);
  } else if (line == "/ra") {
    OrderServerData();
  } else if (line == "/rd") {
    TuningDownload::DownloadAllScriptables();
    Notices::chatLine.Raise("redownloading");
  }
}

void ChatCommands::HandleChatCommands(const std::string& line) {
  const std::string typed = Lower(line);
  const auto isMeant = [&](const ChatCommand& command) {
    const std::string word = Lower(command.word);
    // Both sides are lowered, so "/GCS" runs the tuning command, while "/gcs now" does not, as
    // that command takes nothing more.
    return command.takes == ChatCommand::Nothing ? typed == word : typed.starts_with(word);
  };
  const auto meant = std::ranges::find_if(Entered(), isMeant);
  // The handler gets the line as typed, not the lowered copy, and the exact commands are tried
  // even after a match here.
  if (meant != Entered().end()) meant->run(line);
  HandleExactCommands(line);
}

void ChatCommands::SendIdea(const std::string& username, const std::string& idea) {
  AccountRequests::SubmitIdea(username, Offers::Current().record.announcementCommand, idea);
}

// Looks anywhere in the profile name, unlike RobotCalled, which wants the beginning of the
// username. Each find starts with a line break, so the result can be put straight after a heading;
// with no find it is empty.
std::string ChatCommands::GetUsernameOfPlayer(const std::string& fragment) {
  Log::Info("looking for the player ", fragment);
  std::string lines;
  for (const Player* robot : Players::All())
    if (Lower(robot->profileName).find(Lower(fragment)) != std::string::npos)
      lines += "\n" + TranslateWith("Username of \"[x]\": [y]",
                                    {{"[x]", robot->profileName}, {"[y]", robot->username}});
  return lines;
}

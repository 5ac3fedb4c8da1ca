// What players say to each other and to the operator, and what moderators do about it.
#include "backend/backend_protocol.h"
#include "backend/backend_rules.h"
#include "backend_server/endpoint.h"
#include "base/text.h"

constexpr size_t LongestChat = 600;

// Whoever has the lobby open asks for it every few seconds.
static size_t CountPresent(const Request& request) {
  constexpr int PresenceSeconds = 10;
  static std::map<int, std::int64_t> lastSeen;
  lastSeen[request.account->info.id] = request.now;
  std::erase_if(lastSeen, [&](const auto& seen) { return request.Since(seen.second) > PresenceSeconds; });
  return lastSeen.size();
}

static std::string GetLobbyChat(Request& request) {
  constexpr int Shown = 30;
  const auto house = request.shelf.Read<HouseRules>("backend/House");
  std::vector<std::string> lines;
  for (const std::string& greeting : house.lobbyGreetings) lines.push_back(Text(house.name, ": ", greeting));
  for (const Note& note : request.storage.Latest("lobby", Shown))
    lines.push_back(Text(note.sender, ": ", note.text));
  if (lines.size() > Shown) lines.erase(lines.begin(), lines.end() - Shown);
  // Never empty, or the count would be taken for the messages.
  return Text(Join(lines, Separator::ChatMessage), Separator::ChatMessage, Separator::Piece,
              CountPresent(request));
}

static bool IsTooMuch(const Request& request, const std::string& line) {
  constexpr int LookBack = 30, Seconds = 5, MostLines = 6, SecondsToRepeat = 30;
  const std::vector<Note> latest = request.storage.Latest("lobby", LookBack);
  const auto isOwn = [&](const Note& note, int mostSeconds) {
    return note.sender == request.account->name && request.Since(note.time) < mostSeconds;
  };
  // A line whose answer was lost comes once more. Who says the same again to somebody else means it.
  const bool isRepeated =
      !latest.empty() && latest.back().text == line && isOwn(latest.back(), SecondsToRepeat);
  return isRepeated ||
         std::ranges::count_if(latest, [&](const Note& note) { return isOwn(note, Seconds); }) >= MostLines;
}

static std::string SendLobbyChat(Request& request) {
  // Both separators of the reply hold "_SEP_".
  const std::string line(
      Trimmed(Replaced(StripTags(OneLine(request.form.Text("chat", LongestChat))), "_SEP", " SEP")));
  if (!line.empty() && request.account->mutedUntil <= request.now && !IsTooMuch(request, line))
    request.storage.Write("lobby", {request.now, request.account->name, line});
  return GetLobbyChat(request);
}

static std::string GetPunishment(Request& request) {
  const std::optional<Account> account = request.storage.Find(request.form.Text("username"));
  return account && account->mutedUntil > request.now ? "mute" : "";
}

static std::string PunishPlayer(Request& request) {
  if (!request.account->isModerator) return "Only moderators may do that.";
  if (request.form.Text("punishtype") != "mute") return "There is no such punishment.";
  std::optional<Account> punished = request.storage.Find(request.form.Text("punishedusername"));
  if (!punished) return "There is no such player.";
  if (punished->isModerator) return "Moderators can't be muted.";
  punished->mutedUntil = request.now + request.shelf.Read<HouseRules>("backend/House").muteSeconds;
  request.storage.Save(*punished);
  return punished->name + " is muted.";
}

// Mail to the operator comes as feedback without stars, and shows in the sender's own list too.
static std::string ProvideFeedback(Request& request) {
  const std::string text = request.form.Text("feedback", Account::LongestLetter);
  if (request.form.Whole("stars", -1, 5) < 0 && !text.empty())
    request.account->Mail({request.now, request.account->name, text});
  request.storage.Write("feedback", {request.now, request.account->name, request.form.Summary()});
  return Success;
}

static std::string MailRead(Request& request) {
  request.account->info.newMail = 0;
  return Success;
}

// Comes without a password, so the name is only a claim.
static std::string SubmitIdea(Request& request) {
  const std::string idea = request.form.Text("idea", Account::LongestLetter);
  if (Trimmed(idea).empty()) return "Write your idea after the command.";
  request.storage.Write("ideas", {request.now, request.form.Text("username"), idea});
  return "Thank you. Your idea is noted.";
}

static const bool communityIsEntered = Endpoint::Enter({
    {"get_lobby_chat.php", GetLobbyChat, LoggedIn},
    {"send_lobby_chat.php", SendLobbyChat, LoggedIn},
    {"get_punishment.php", GetPunishment},
    {"punish_player.php", PunishPlayer, {"modusername", "modpassword"}},
    {"provide_feedback.php", ProvideFeedback, LoggedInOrBanned},
    {"mail_read.php", MailRead, LoggedInOrBanned},
    {"submit_idea.php", SubmitIdea},
});

/*
 * Sends the clan screen's questions and changes to the backend and turns the replies into records
 * or words. Questions go through Ask, which logs the reply and passes it on. Changes go through
 * Change, which also downloads the account again and gives back only text for the player. The
 * parsers need nothing but the reply's text, and leave out what they can't read.
 */
#include "backend/clans/clan_requests.h"

#include "backend/account/account_login.h"
#include "backend/account/account_manager.h"
#include "backend/backend_client.h"
#include "backend/backend_protocol.h"
#include "base/json.h"
#include "base/log.h"
#include "base/text.h"

// A piece that is no number is passed over and the rest still count: "12,x,15" gives 12 and 15.
std::vector<int> IdsIn(std::string_view listed) {
  std::vector<int> ids;
  for (const std::string& piece : FilledParts(listed, ","))
    if (const std::optional<int> id = NumberIn<int>(piece)) ids.push_back(*id);
  return ids;
}

// A clan without members has a field too few. It is passed over, and no others with it.
std::vector<ClanRow> ClansIn(std::string_view reply) {
  std::vector<ClanRow> clans;
  for (const std::string& record : FilledParts(reply, Separator::Clan)) {
    const std::vector<std::string> fields = FilledParts(record, Separator::ClanField);
    // The size is checked before any field is touched. "7%%Wolves%%3,9" gives id 7, the name
    // Wolves and 2 members, as the third field is a list of ids and only its length is kept.
    const std::optional<int> id = fields.size() >= 3 ? NumberIn<int>(fields[0]) : std::nullopt;
    if (id) clans.push_back({*id, fields[1], static_cast<int>(IdsIn(fields[2]).size())});
  }
  return clans;
}

std::optional<ClanInfo> ClanInfoIn(std::string_view reply) {
  // Text that can't be parsed is replaced by a default Json, so the one check below covers it as
  // well as JSON that is no object.
  const Json record = Json::Parse(reply).value_or(Json());
  if (!record.IsObject()) return std::nullopt;
  ClanInfo clan;
  // ReadJson wants a place for its notes. They are not looked at, so an odd field alone does not
  // make the clan fail.
  JsonNotes ignored;
  ReadJson(record, clan, ignored);
  return clan;
}

// Adds no change id, unlike Change, so it is for questions that may be asked twice without harm.
// Failed answers reach then as well, and each caller decides what they mean.
static void Ask(const Trackable& screen, std::string_view endpoint, WebForm form, Web::Then then) {
  BackendClient::PostAgain(screen, endpoint, std::move(form), [then](const WebAnswer& answer) {
    BackendClient::LogReply(answer);
    then(answer);
  });
}

static void Change(const Trackable& screen, std::string_view endpoint, WebForm fields,
                   ClanRequests::Shows then) {
  BackendClient::Change(screen, endpoint, std::move(fields), [then](const WebAnswer& answer) {
    BackendClient::LogReply(answer);
    // This runs after a failure too, since the change may have been made although its answer was
    // lost.
    AccountLogin::RedownloadAccountInfo();
    then(BackendClient::WordsFrom(answer));
  });
}

void ClanRequests::GetClans(const Trackable& screen, const std::string& searchText,
                            std::function<void(const std::optional<std::vector<ClanRow>>&)> then) {
  Log::Info("SEARCH ", searchText);
  // A granted reply without clans gives an empty list, while a failure or an "error" gives none.
  // The screen can so tell "nothing found" from "not known".
  Ask(screen, "get_clans.php", {{"searchText", searchText}}, [then](const WebAnswer& answer) {
    then(BackendClient::IsGranted(answer) ? std::optional(ClansIn(answer.body)) : std::nullopt);
  });
}

void ClanRequests::GetClanInfo(const Trackable& screen, int clanID,
                               std::function<void(const std::optional<ClanInfo>&)> then) {
  // Decided by the account info held at this moment, which Change downloads again after a join or
  // a leave.
  const bool isOwn = clanID == AccountManager::Info().clanID;
  Ask(screen, "get_clan_info.php", {{"clanID", Text(clanID)}, {"detailed", TrueOrFalse(isOwn)}},
      [then](const WebAnswer& answer) { then(answer.Failed() ? std::nullopt : ClanInfoIn(answer.body)); });
}

void ClanRequests::GetUserInfo(const Trackable& screen, int userID,
                               std::function<void(const std::string&)> onFinished) {
  Ask(screen, "get_user_info.php", {{"userID", Text(userID)}},
      [onFinished](const WebAnswer& answer) { onFinished(answer.body); });
}

void ClanRequests::JoinClanCR(const Trackable& screen, int clanID, Shows then) {
  // The fields don't say who joins: BackendClient::Change signs them with the login.
  Change(screen, "join_clan.php", {{"clanID", Text(clanID)}}, then);
}

void ClanRequests::LeaveClanCR(const Trackable& screen, Shows then) {
  Change(screen, "leave_clan.php", {}, then);
}

void ClanRequests::CreateClanCR(const Trackable& screen, const std::string& clanname,
                                const std::string& clanTag, Shows then) {
  Change(screen, "create_clan.php", {{"clanName", clanname}, {"clanTag", clanTag}}, then);
}

void ClanRequests::AcceptClanInviteCR(const Trackable& screen, int clanID, Shows then) {
  Change(screen, "accept_clan_invite.php", {{"clanID", Text(clanID)}}, then);
}

void ClanRequests::AcceptJoinRequest(const Trackable& screen, int userID, Shows then) {
  Change(screen, "accept_clan_join_request.php", {{"userID", Text(userID)}}, then);
}

void ClanRequests::DoClanLeaderCommand(const Trackable& screen, int selectedMemberID,
                                       ClanLeaderCommand command, Shows then) {
  // The command travels as its number, so Kick is sent as "2". The values of ClanLeaderCommand are
  // thus part of the protocol and can't be renumbered on one side alone.
  Change(screen, "clan_leader_command.php",
         {{"selectedMemberID", Text(selectedMemberID)}, {"commandID", Text(static_cast<int>(command))}},
         then);
}

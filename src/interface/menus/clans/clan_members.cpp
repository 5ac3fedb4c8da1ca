// The members of the clan that is shown, what its leader does with them, and who asks to become one.
#include "backend/account/account_manager.h"
#include "core/session.h"
#include "language/language_manager.h"
#include "menus/clans/clans_menu.h"
#include "menus/widgets/question.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "widgets/label.h"
#include "widgets/text/letters.h"

// Fills the member list and the list of join requests, and carries out what the leader chooses
// there. Rows are made from ids at once, and TellName adds the names as they become known, from a
// store shared by both lists. UpdateNotificationCount turns the loaded requests into ids, which
// ShowRequests and UsedActionButton then read, so it must run after a load and before them.
// Commands and acceptances end in ShowAndReload, which fetches the clan again.
class ClanMemberButton : public Component {
  MEMBERS(ClanMemberButton);
  FIELD(Ref<Label>, usernameText);
  FIELD(Ref<SceneObject>, leaderIcon);
  int userID = 0;

  void Refresh(int id, const std::string& username, bool leader) {
    userID = id;
    usernameText->text = WithTagsDefused(username);
    leaderIcon->SetActive(leader);
  }
  void SelectMember() { ClansMenu::Instance->SeeMemberInfo(*this); }
  OPERATION(SelectMember)
};
COMPONENT(ClanMemberButton);

class ClanNotification : public Component {
  MEMBERS(ClanNotification);
  FIELD(Ref<Label>, notificationText);
  int id = 0;

  void Refresh(int requester, const std::string& content) {
    id = requester;
    notificationText->text = WithTagsDefused(content);
  }
  void UseActionButton() { ClansMenu::Instance->UsedActionButton(id); }
  OPERATION(UseActionButton)
};
COMPONENT(ClanNotification);

void ClansMenu::TellName(const Trackable& row, int id, const std::function<void(const std::string&)>& show) {
  // A known name is shown within this very call, an unknown one when the reply comes, so callers
  // must have their row ready before they ask.
  if (names.contains(id)) return show(names[id]);
  ClanRequests::GetUserInfo(row, id, [this, id, show](const std::string& name) {
    if (name.empty())
      membersShown.clear();  // to be asked again
    else
      names[id] = name;
    show(name);
  });
}

// The names follow one by one, in any order. A clan is often loaded again while somebody reads its page.
void ClansMenu::ShowMembers(const ClanInfo& clan) {
  const std::vector<int> members = IdsIn(clan.members);
  memberCountText->text = Translate("Members: [x]", Text(members.size()));
  // The leader goes in front so that a change of leader alone counts as a change: members 7 and 9
  // under leader 7 give 7, 7, 9, and under leader 9 they give 9, 7, 9.
  std::vector<int> shown = {clan.leader};
  shown.insert(shown.end(), members.begin(), members.end());
  // With the same people the rows stay, and with them the chosen row and the open overlay.
  if (shown == membersShown) return;
  membersShown = std::move(shown);
  DiscardChildren(*clanMembersList);
  memberInfoOverlay->SetActive(false);  // it is about one of them
  for (const int id : members) {
    ClanMemberButton& row = AddRow<ClanMemberButton>(*clanMemberButton, *clanMembersList);
    row.Refresh(id, "", id == clan.leader);
    // Whether this is the leader is worked out now and copied, since the clan is only a reference
    // and may be gone when the name arrives.
    TellName(row, id, [&row, id, isLeader = id == clan.leader](const std::string& name) {
      row.Refresh(id, name, isLeader);
    });
  }
}

// Under the row, or over it where the list ends first.
static void PlaceBeside(Panel& overlay, const Panel& row, const Panel& list) {
  const Panel& page = *overlay.Outer();
  const float under = page.ToLocal(row.OnScreen().low).y - overlay.size.y;
  // Heights grow upwards. With the row's lower edge at 100 and an overlay 60 high, under is 40: a
  // list that ends at 30 has room for it, one that ends at 50 sends it to the row's upper edge.
  const bool hasRoom = under >= page.ToLocal(list.OnScreen().low).y;
  overlay.position.y = hasRoom ? under : page.ToLocal(row.OnScreen().high).y;
}

void ClansMenu::SeeMemberInfo(ClanMemberButton& row) {
  if (!selectedClanInfo) return;
  selectedClanMember = &row;
  memberInfoOverlay->SetActive(true);
  PlaceBeside(Panel::Of(*memberInfoOverlay), Panel::Of(row.Object()), *Panel::Of(*clanMembersList).Outer());
  memberInfoUsername->text = row.usernameText->text;
  // These controls show only if the player leads the clan that is open.
  for (SceneObject* control : memberInfoLeaderGOs)
    control->SetActive(selectedClanInfo->leader == AccountManager::Info().id);
}

void ClansMenu::CommandSelected(const char* what, ClanLeaderCommand command) {
  if (!selectedClanMember) return;
  // The id is copied when the question is asked, so the answer still concerns the same member if
  // another row is chosen or the list is rebuilt meanwhile.
  question->Ask(what, memberInfoUsername->text, [this, id = selectedClanMember->userID, command] {
    ClanRequests::DoClanLeaderCommand(*this, id, command,
                                      [this](const std::string& reply) { ShowAndReload(reply); });
  });
}

// Needs both myClanInfo and selectedClanInfo to be set, which ShowClan does just before it calls
// this.
void ClansMenu::UpdateNotificationCount() {
  Session::Current().clanTag = myClanInfo->tag;
  selectedClanInfo->joinRequestsList = IdsIn(selectedClanInfo->joinRequests);
  const size_t count = selectedClanInfo->joinRequestsList.size();
  notificationCircle->SetActive(count > 0);
  // On the home screen only the leader sees the circle, while within the menu it shows for the
  // clan's other members too.
  homeNotificationCircle->SetActive(count > 0 && selectedClanInfo->leader == AccountManager::Info().id);
  for (Label* text : {notificationCountText.Get(), homeNotificationCountText.Get()}) text->text = Text(count);
  // An open list is rebuilt, or it would keep showing the requests from before the load.
  if (clanNotificationOverlay->IsActive()) ShowRequests();
}

void ClansMenu::RefreshNotifications() {
  if (!selectedClanInfo) return;
  clanNotificationOverlay->SetActive(true);
  ShowRequests();
  // What is known shows at once; when the clan arrives, ShowClan leads back to ShowRequests with
  // the new ids.
  SelectClan(selectedClanInfo->id);  // somebody may have asked since it was loaded
}

void ClansMenu::ShowRequests() {
  DiscardChildren(*clanNotificationContent);
  noRequestsNote->SetActive(selectedClanInfo->joinRequestsList.empty());
  for (const int id : selectedClanInfo->joinRequestsList) {
    ClanNotification& row = AddRow<ClanNotification>(*clanNotification, *clanNotificationContent);
    TellName(row, id, [&row, id](const std::string& name) { row.Refresh(id, name); });
  }
}

void ClansMenu::UsedActionButton(int id) {
  // A row whose request is missing from the list last loaded sends nothing.
  if (!selectedClanInfo || !std::ranges::count(selectedClanInfo->joinRequestsList, id)) return;
  ClanRequests::AcceptJoinRequest(*this, id, [this](const std::string& reply) { ShowAndReload(reply); });
}

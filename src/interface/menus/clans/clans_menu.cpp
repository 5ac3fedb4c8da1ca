/*
 * Searches clans, shows the chosen one, and lets the player found, join or leave one. Requests
 * carry callbacks that write into two records: selectedClanInfo for the clan on screen and
 * myClanInfo for the player's own. RefreshMenu is the common way back after an account record or a
 * reply: it paints the buttons and loads again whatever is still open. ShowClan is where a loaded
 * clan arrives, and for the player's own it goes on to the join requests and the session's tag.
 */
#include "menus/clans/clans_menu.h"

#include "backend/account/account_login.h"
#include "backend/account/account_manager.h"
#include "core/bad_words.h"
#include "core/session.h"
#include "language/language_manager.h"
#include "menus/widgets/question.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "widgets/controls/popup.h"
#include "widgets/controls/text_field.h"
#include "widgets/controls/toggle.h"
#include "widgets/label.h"
#include "widgets/text/letters.h"

COMPONENT(ClansMenu);

class ClanButton : public Component {
  MEMBERS(ClanButton);
  FIELD(Ref<Label>, clanNameText);
  FIELD(Ref<Label>, clanMemberCountText);
  int clanID = 0;

  void Refresh(const ClanRow& clan, bool isSelected) {
    clanID = clan.id;
    clanNameText->text = WithTagsDefused(clan.name);
    clanMemberCountText->text = Text(clan.members);
    Object().Find<Toggle>()->Show(isSelected);
  }
  void SelectClan() { ClansMenu::Instance->SelectClan(clanID); }
  OPERATION(SelectClan)
};
COMPONENT(ClanButton);

void ClansMenu::Created() {
  Instance = this;
  AccountManager::recordApplied.Subscribe(*this, &ClansMenu::FollowAccount);
  memberInfoOverlay->Find<Popup>()->closed.Subscribe(*this, [this] {
    for (Toggle* row : clanMembersList->AllBelow<Toggle>()) row->Show(false);  // to be chosen anew
  });
}

void ClansMenu::Update() {
  const bool isListShown = clansList->IsActiveInScene();
  // True only in the frame in which the list comes up, so the requests below go out once per
  // opening.
  if (isListShown && !wasListShown) {
    ShowMessage("");
    RefreshMenu();
    AccountLogin::RedownloadAccountInfo();  // a clan may have let the player in meanwhile
  }
  wasListShown = isListShown;
}

void ClansMenu::FollowAccount() {
  const int clanID = AccountManager::Info().clanID, account = AccountManager::Info().id;
  // Another account closes the clan that is open, and RefreshMenu below then forgets the choice as
  // well.
  if (std::exchange(accountShown, account) != account) clanInfoOverlay->SetActive(false);
  // Back from a match, the tag of before holds until the clan has loaded.
  if (clanID <= 0 || (myClanInfo && myClanInfo->id != clanID)) {
    Session::Current().clanTag.clear();
    myClanInfo.reset();
    notificationCircle->SetActive(false);
    homeNotificationCircle->SetActive(false);
  }
  if (clanID > 0 && !myClanInfo) {
    // Dropped first, or RefreshMenu below would select the old clan and replace the request that
    // starts here. Moving from clan 5 to 8, the block above forgets 5, and 8 becomes myClanInfo
    // once ShowClan has it.
    selectedClanInfo.reset();
    SelectClan(clanID);
  }
  RefreshMenu();
}

void ClansMenu::RefreshMenu() {
  const AccountInfo& account = AccountManager::Info();
  // A closed overlay means that no clan is chosen. This comes before the search and the reload,
  // which both go by selectedClanInfo.
  if (!clanInfoOverlay->IsActive()) selectedClanInfo.reset();
  myClanButton->SetActive(account.clanID > 0);
  inviteButton->SetActive(!account.clanInvites.empty());
  if (clansList->IsActiveInScene()) SearchClans();
  if (selectedClanInfo) SelectClan(selectedClanInfo->id);
}

void ClansMenu::SearchClans() {
  // Replaces the tracker of the search before, so that the new request has one of its own and the
  // old reply's is gone.
  getClansCR.emplace();
  ClanRequests::GetClans(*getClansCR, clanSearchField->Get(), [this](const auto& clans) {
    // A failed search gives an empty list, which brings up the note; the text set next tells a
    // failure from a search that found nothing.
    ShowClans(clans.value_or(std::vector<ClanRow>()));
    emptyNote->Find<Label>()->Say(clans ? "No clans here. Found your own!" : "No connection to the server.");
  });
}

void ClansMenu::ShowClans(const std::vector<ClanRow>& clans) {
  DiscardChildren(*clansList);
  for (const ClanRow& clan : clans)
    AddRow<ClanButton>(*clanButton, *clansList)
        .Refresh(clan, selectedClanInfo && selectedClanInfo->id == clan.id);
  emptyNote->SetActive(clans.empty());
}

void ClansMenu::SelectClan(int clanID) {
  // A negative id stands for the player's own clan. It is replaced before the callback copies it,
  // so ShowClan compares real ids.
  if (clanID < 0) clanID = AccountManager::Info().clanID;
  getClanInfoCR.emplace();
  ClanRequests::GetClanInfo(*getClanInfoCR, clanID,
                            [this, clanID](const auto& clan) { ShowClan(clanID, clan); });
}

void ClansMenu::ShowClan(int clanID, const std::optional<ClanInfo>& clan) {
  const AccountInfo& account = AccountManager::Info();
  const bool isOwn = clanID == account.clanID;
  // Without a clan this clears the choice, closes the overlay and unmarks the rows; myClanInfo
  // stays as it was.
  selectedClanInfo = clan;
  clanInfoOverlay->SetActive(clan.has_value());
  for (ClanButton* row : clansList->AllBelow<ClanButton>(Which::InactiveToo))
    row->Object().Find<Toggle>()->Show(clan && row->clanID == clanID);
  if (!clan) return ShowMessage("That clan could not be loaded.");
  myClanOverlay->SetActive(isOwn);
  notMyClanOverlay->SetActive(!isOwn);
  // The requests stay open through a reload of the own clan but are never opened here, and another
  // clan closes them.
  clanNotificationOverlay->SetActive(isOwn && clanNotificationOverlay->IsActive());
  clanNameTitle->text = WithTagsDefused(clan->name);
  clanTagText->text = Text("[", WithTagsDefused(clan->tag), "]");
  ShowMembers(*clan);
  if (!isOwn) return;
  // Set before the call below, which reads the tag from it.
  myClanInfo = clan;
  UpdateNotificationCount();
}

void ClansMenu::SeeInvite() {
  const std::vector<int>& invites = AccountManager::Info().clanInvites;
  const auto shown = std::ranges::find(invites, selectedClanInfo ? selectedClanInfo->id : 0);
  // Steps through the invitations and starts over after the last: of 4, 9 and 12, 9 leads to 12
  // and 12 to 4. If the clan on screen isn't among them, or there is none, the first is shown.
  if (!invites.empty()) SelectClan(invites.end() - shown > 1 ? shown[1] : invites[0]);
}

void ClansMenu::CreateClan() {
  const std::string name = createClanName->Get();
  if (HasBadWord(name)) return ShowMessage("Clan name not allowed");
  ClanRequests::CreateClanCR(*this, name, createClanTag->Get(), [this](const std::string& reply) {
    ShowMessage(reply);
    // After a refusal the name and tag stay in their fields for another try.
    if (!reply.starts_with("success")) return;
    createClanName->Show("");
    createClanTag->Show("");
  });
}

void ClansMenu::JoinClan() {
  if (!selectedClanInfo) return;
  const int clanID = selectedClanInfo->id;
  // Whoever has been invited accepts that invitation instead of sending a request to join.
  if (std::ranges::count(AccountManager::Info().clanInvites, clanID)) return AcceptClanInvite(clanID);
  ClanRequests::JoinClanCR(*this, clanID, [this](const std::string& reply) {
    ShowMessage(reply);
    RefreshMenu();
  });
}

void ClansMenu::AcceptClanInvite(int clanID) {
  ClanRequests::AcceptClanInviteCR(*this, clanID, [this](const std::string& reply) { ShowAndReload(reply); });
}

// The button comes up where that for joining was.
void ClansMenu::LeaveClan() {
  question->Ask("Leave clan", clanNameTitle->text, [this] {
    ClanRequests::LeaveClanCR(*this, [this](const std::string& reply) {
      ShowMessage(reply == "success" ? "" : reply);
      // Closed before RefreshMenu, which then drops the choice instead of loading the clan that
      // was just left.
      if (reply == "success") clanInfoOverlay->SetActive(false);
      RefreshMenu();
    });
  });
}

void ClansMenu::ShowMessage(const std::string& reply) {
  errorText->Say(ReadableReply(reply));
  // The colour goes by the raw reply, not by the text made readable for the player; only these two
  // exact replies count as good news.
  errorText->color = reply == "success" || reply == "Request sent." ? "gain" : "warning";
}

void ClansMenu::ShowAndReload(const std::string& reply) {
  ShowMessage(reply);
  // Closed before the reload, so the requests aren't rebuilt when the clan comes back with its new
  // count.
  clanNotificationOverlay->SetActive(false);
  RefreshMenu();
}

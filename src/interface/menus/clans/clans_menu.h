// Looking for clans, founding one, and what its members and its leader do there. It watches over the own clan
// also while its page is hidden, since that clan's tag stands before the player's name.
#pragma once
#include "backend/clans/clan_requests.h"
#include "objects/component.h"
#include "objects/reference.h"
#include "objects/template.h"

class ClanMemberButton;
class Label;
class Question;
class TextField;

class ClansMenu : public Component {
  MEMBERS(ClansMenu);
  FIELD(Ref<SceneObject>, clansList);
  FIELD(Asset<Template>, clanButton);
  FIELD(Ref<SceneObject>, emptyNote);
  FIELD(Ref<Label>, errorText);
  FIELD(Ref<SceneObject>, myClanButton);
  FIELD(Ref<SceneObject>, inviteButton);
  FIELD(Ref<TextField>, createClanName);
  FIELD(Ref<TextField>, createClanTag);
  FIELD(Ref<SceneObject>, clanInfoOverlay);
  FIELD(Ref<SceneObject>, clanMembersList);
  FIELD(Asset<Template>, clanMemberButton);
  FIELD(Ref<SceneObject>, myClanOverlay);
  FIELD(Ref<SceneObject>, notMyClanOverlay);
  FIELD(Ref<Label>, clanNameTitle);
  FIELD(Ref<Label>, clanTagText);
  FIELD(Ref<Label>, memberCountText);
  FIELD(Ref<SceneObject>, notificationCircle);
  FIELD(Ref<Label>, notificationCountText);
  FIELD(Ref<SceneObject>, homeNotificationCircle);  // for who can let them in
  FIELD(Ref<Label>, homeNotificationCountText);
  FIELD(Ref<SceneObject>, clanNotificationOverlay);
  FIELD(Ref<SceneObject>, clanNotificationContent);
  FIELD(Asset<Template>, clanNotification);
  FIELD(Ref<SceneObject>, noRequestsNote);
  FIELD(Ref<SceneObject>, memberInfoOverlay);
  FIELD(Ref<Label>, memberInfoUsername);
  FIELD(std::vector<Ref<SceneObject>>, memberInfoLeaderGOs);
  FIELD(Ref<TextField>, clanSearchField);
  FIELD(Ref<Question>, question);

  static inline Ref<ClansMenu> Instance;

  void SelectClan(int clanID);  // -1 is the own one
  OPERATION(SelectClan)
  void SeeInvite();  // shows the clans that have invited the player, one after the other
  OPERATION(SeeInvite)
  void RefreshMenu();
  void SearchClans();
  OPERATION(SearchClans)
  void CreateClan();
  OPERATION(CreateClan)
  void JoinClan();
  OPERATION(JoinClan)
  void LeaveClan();
  OPERATION(LeaveClan)

  // clan_members.cpp
  void SeeMemberInfo(ClanMemberButton& row);
  void KickSelectedMember() { CommandSelected("Kick", ClanLeaderCommand::Kick); }
  OPERATION(KickSelectedMember)
  void MakeSelectedMemberLeader() { CommandSelected("Make leader", ClanLeaderCommand::MakeLeader); }
  OPERATION(MakeSelectedMemberLeader)
  void RefreshNotifications();  // and shows who asks to join
  OPERATION(RefreshNotifications)
  void UsedActionButton(int id);

 private:
  std::optional<Trackable> getClansCR, getClanInfoCR;  // the load that is under way ends with this
  std::optional<ClanInfo> selectedClanInfo, myClanInfo;
  Ref<ClanMemberButton> selectedClanMember;
  std::vector<int> membersShown;  // the leader, and then all
  std::map<int, std::string> names;
  bool wasListShown = false;
  int accountShown = 0;

  void Created() override;
  void Update() override;
  void FollowAccount();
  void ShowClans(const std::vector<ClanRow>& clans);
  void ShowClan(int clanID, const std::optional<ClanInfo>& clan);
  void AcceptClanInvite(int clanID);
  void ShowMessage(const std::string& reply);
  void ShowAndReload(const std::string& reply);

  // clan_members.cpp
  void ShowMembers(const ClanInfo& clan);
  void TellName(const Trackable& row, int id, const std::function<void(const std::string&)>& show);
  void UpdateNotificationCount();
  void ShowRequests();
  void CommandSelected(const char* what, ClanLeaderCommand command);
};

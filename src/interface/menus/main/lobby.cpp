// The other players as the main menu shows them: their chat, and the best of ranked play.
#include "backend/account/account_manager.h"
#include "backend/menu_requests.h"
#include "base/clock.h"
#include "core/bad_words.h"
#include "core/notices.h"
#include "device/device.h"
#include "language/language_manager.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "objects/reference.h"
#include "widgets/controls/text_field.h"
#include "widgets/label.h"
#include "widgets/text/letters.h"

static std::string WithSpeakerInBold(const std::string& message) {
  const size_t colon = message.find(": ");
  if (colon == message.npos) return WithTagsDefused(message);
  const std::string speaker = message.substr(0, colon), words = message.substr(colon + 2);
  const bool isPlayer = speaker.find(' ') == speaker.npos;  // and not the operator, who writes English to all
  return Text("<b>", WithTagsDefused(speaker), "</b>  ",
              WithTagsDefused(isPlayer ? words : Translate(words)));
}

class LobbyChatPanel : public Component {
  MEMBERS(LobbyChatPanel);
  FIELD(Ref<SceneObject>, lobbyChatContent);
  FIELD(Asset<Template>, row);
  FIELD(Ref<TextField>, lobbyChatInputField);
  FIELD(Ref<Label>, onlineInLobbyText);
  FIELD(std::string, phonePlace);
  FIELD(std::string, phoneTypingPlace);  // where its keyboard doesn't cover what others say

  void SendLobbyChat() {
    const std::string typed(Trimmed(lobbyChatInputField->Get()));
    if (typed.empty()) return;
    if (Device::kind == DeviceKind::Desktop) lobbyChatInputField->Focus();  // for the next one
    if (Clock::Unscaled() - timeLastSent < SecondsBetweenMessages) return;
    timeLastSent = Clock::Unscaled();
    lobbyChatInputField->Show("");
    MenuRequests::SendLobbyChatMessage(*this, MaskBadWords(typed), [this, typed](const auto& chat) {
      if (chat) return RefreshLobbyChat(*chat);
      if (lobbyChatInputField->Get().empty()) lobbyChatInputField->Show(typed);
      Notices::statusLine.Raise("The message could not be sent.");
    });
  }
  OPERATION(SendLobbyChat)

 private:
  static constexpr double SecondsBetweenMessages = 1, SecondsBetweenRefreshes = 2;
  double timeLastSent = -SecondsBetweenMessages, timeLastRefreshed = -SecondsBetweenRefreshes;
  bool isRefreshing = false;
  std::vector<std::string> shown;

  void Created() override {
    lobbyChatInputField->focusChanged.Subscribe(*this, &LobbyChatPanel::PlaceOnPhone);
    LanguageManager::changed.Subscribe(*this, [this] { shown.clear(); });  // until they come again
    PlaceOnPhone(false);
  }
  void PlaceOnPhone(bool isTyping) {
    if (Device::kind == DeviceKind::Phone)
      Panel::Of(Object()).PlaceAs(isTyping ? phoneTypingPlace : phonePlace);
  }

  void Update() override {
    if (isRefreshing || !AccountManager::LoggedIn()) return;
    if (Clock::Unscaled() - timeLastRefreshed < SecondsBetweenRefreshes) return;
    timeLastRefreshed = Clock::Unscaled();
    isRefreshing = true;
    MenuRequests::GetLobbyChat(*this, [this](const auto& chat) {
      isRefreshing = false;
      if (chat) RefreshLobbyChat(*chat);
    });
  }

  void RefreshLobbyChat(const LobbyChat& chat) {
    if (chat.playersInLobby)
      onlineInLobbyText->text = Translate("Players in Lobby: [x]", Text(*chat.playersInLobby));
    if (std::exchange(shown, chat.messages) == chat.messages) return;
    DiscardChildren(*lobbyChatContent);
    for (const std::string& message : shown)
      AddRow<Label>(*row, *lobbyChatContent).text = WithSpeakerInBold(MaskBadWords(message));
  }
};
COMPONENT(LobbyChatPanel);

class Leaderboard : public Component {
  MEMBERS(Leaderboard);
  FIELD(Ref<SceneObject>, list);
  FIELD(Asset<Template>, row);
  FIELD(Ref<SceneObject>, emptyNote);

  void RefreshLeaderboard() {
    MenuRequests::GetLeaderboard(*this, [this](const auto& leaders) { Show(leaders); });
  }
  OPERATION(RefreshLeaderboard)

 private:
  void Created() override {
    AccountManager::recordApplied.Subscribe(*this, &Leaderboard::RefreshLeaderboard);
  }

  void Show(const std::vector<LeaderboardRow>& leaders) {
    emptyNote->SetActive(leaders.empty());
    DiscardChildren(*list);
    for (int place = 1; const LeaderboardRow& leader : leaders) {
      SceneObject& line = row->PlaceUnder(*list);
      line.At("Place")->Find<Label>()->text = Text(place++);
      line.At("Name")->Find<Label>()->text = WithTagsDefused(leader.name);
      line.At("Rank")->Find<Label>()->Say(leader.rankName);
      line.At("Points")->Find<Label>()->text = Shortest(leader.points);
    }
  }
};
COMPONENT(Leaderboard);

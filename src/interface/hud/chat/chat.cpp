/*
 * Shows what players and the game say, takes the typed line, and puts the panel where the foremost
 * screen wants it. Lines from PlayerChat and Notices end in ShowChatMessage, which adds a row and
 * keeps the panel in view until a timer lets it fade. Update reads keys and settles the focus;
 * LateUpdate finds the place, fades the panel and picks the rows. Both go by the shared chatting
 * state, while each open screen's ChatPlace enters itself in a list whose last visible entry wins.
 */
#include "hud/chat/chat.h"

#include <ranges>

#include "backend/account/data_consent.h"
#include "backend/offers.h"
#include "base/clock.h"
#include "base/easing.h"
#include "chat/chat_commands.h"
#include "chat/player_chat.h"
#include "core/colors.h"
#include "core/editor_only.h"
#include "core/notices.h"
#include "core/screen_state.h"
#include "device/device.h"
#include "hud/chat/chat_item.h"
#include "hud/hud.h"
#include "input/keybind_mapper.h"
#include "language/language_manager.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "robot/player.h"
#include "tuning/game_settings.h"
#include "tuning/game_ui_settings.h"
#include "widgets/canvas.h"
#include "widgets/controls/popup.h"
#include "widgets/controls/scroll_panel.h"
#include "widgets/controls/text_field.h"
#include "widgets/controls/toggle.h"
#include "widgets/focus.h"
#include "widgets/image.h"

COMPONENT(Chat);
COMPONENT(ChatPlace);

constexpr float Unseen = 0.001f;

void Chat::Created() {
  Instance = *this;
  PlayerChat::chatted.Subscribe(*this, [this](const ChatMessage& message) {
    ShowChatMessage(&message.sender, message.text, message.teamChat, message.nameColor);
  });
  Notices::chatLine.Subscribe(*this,
                              [this](const std::string& line) { ShowChatMessage(nullptr, Translate(line)); });
}

// A screen may also open behind the pause.
const ChatPlace* Chat::ForemostPlace() const {
  const auto shows = [](const ChatPlace* one) { return one->Object().FindAbove<Canvas>()->IsEnabled(); };
  const auto found = std::ranges::find_if(places | std::views::reverse, shows);
  return found == places.rend() ? nullptr : *found;
}

// Typing on a phone goes first, then the foremost screen with its room, its phone place or its
// common one. Without such a screen the chat's own places serve.
void Chat::FindPlace() {
  constexpr float PhoneTypingScale = 1.3f;
  const bool isPhone = Device::kind == DeviceKind::Phone, isTypedOnPhone = isPhone && chatting;
  // Set on each call, because Fill leaves a scale of its own behind.
  Panel::Of(Object()).scale = Vector2{1, 1} * (isTypedOnPhone ? PhoneTypingScale : 1);
  if (isTypedOnPhone) return StandAt(phoneTypingPlace);
  const ChatPlace* there = ForemostPlace();
  if (!there) return StandAt(isPhone ? phonePlace : place);
  if (const Panel* room = isPhone ? there->phoneRoom.Get() : nullptr) return Fill(*room);
  StandAt(isPhone && !there->phoneAt.empty() ? there->phoneAt : there->at);
}

void Chat::StandAt(const std::string& written) {
  // Places the panel only when the wanted place changes, though this is asked every frame.
  if (std::exchange(writtenPlace, written) != written) Panel::Of(Object()).PlaceAs(written);
}

void Chat::Fill(const Panel& room) {
  // Forgotten so that StandAt places the panel again, even if it returns to where it stood before.
  writtenPlace.clear();
  Panel& own = Panel::Of(Object());
  own.PlaceAs("BL");
  own.size = room.Extent();
  const Rectangle wanted = room.OnScreen();
  // The width that the room's extent would have on the canvas unscaled. With 400 units at 2 pixels
  // each that is 800, so a room seen 1000 wide gives a scale of 1.25. The floor of 1 below avoids
  // dividing by zero.
  const float unscaled = room.Extent().x * Object().FindAbove<Canvas>()->PixelsPerUnit();
  own.scale = Vector2{1, 1} * (wanted.Size().x / std::max(unscaled, 1.f));
  own.PlaceAtPixel(wanted.low);
}

void Chat::Destroyed() {
  // A newer Chat may have taken the place already, and must keep it.
  if (Instance == this) Instance = nullptr;
}

void Chat::ShowChatMessage(const Player* player, const std::string& message, bool teamChat, Color nameColor) {
  // The oldest rows go until 99 are left, so the new one makes 100.
  constexpr size_t MostRows = 100;
  while (chatContent->Children().size() >= MostRows) chatContent->Children().front()->Discard();
  chatItem->PlaceUnder(*chatContent).Find<ChatItem>()->ShowMessage(player, message, teamChat, nameColor);
  targetCanvasGroupAlpha = 1;
  // Else the timer of an earlier line would hide this one too soon.
  Cancel(&Chat::HideChat);
  After(GameSettings::UI().autoHideChatAfterSeconds, &Chat::HideChat);
}

static bool MayChat() {
  return !ScreenState::Current().arrangingHud && DataConsent::IsOldEnough();
}

void Chat::SetChatting(bool isWanted) {
  // Only the start needs permission; ending must work even after it is gone.
  if (chatting == isWanted || (isWanted && !MayChat())) return;
  chatting = isWanted;
  // Lets Update give the field its focus once more.
  wasFocused = false;
  if (chatInputField->HasFocus() && !chatting) KeyboardFocus::Give(nullptr);
  chatInputField->Show("");
  // A pending HideChat means that the last line is still fresh, so the panel stays for the rest of
  // its time.
  targetCanvasGroupAlpha = IsPending(&Chat::HideChat) ? 1 : 0;
}

void Chat::ToggleHumanRefs() {
  refsOn = !refsOn;
  ShowHumanRefs();
}

void Chat::ShowHumanRefs() {
  for (const EditorOnly* reference : Scenes::AllOf<EditorOnly>(Which::InactiveToo))
    reference->Object().SetActive(refsOn);
}

void Chat::SetTeamChat(bool teamChat) {
  isTeamChat = teamChat;
  (teamChat ? teamTab : allTab)->Set(true);
}

void Chat::SendChatMessage() {
  // Copied first, since SetChatting empties the field. Commands are handled even without an own
  // robot, but only a robot can send the line.
  const std::string line = chatInputField->Get();
  ChatCommands::HandleChatCommands(line);
  if (Player* own = Player::LocalPlayer; own && !line.empty())
    own->Object().Find<PlayerChat>()->SendChatMessage(line, false, isTeamChat);
  SetChatting(false);
}

bool Chat::IsPressed() const {
  const auto isOn = [this](Vector2 pixel) { return Panel::Of(Object()).Holds(pixel); };
  const bool isClicked = !Input::Cursor().isLocked && Input::WasPressed(Key::Mouse0) && isOn(Input::Mouse());
  return isClicked || std::ranges::any_of(Input::Touches(), isOn, &Touch::place);
}

// A window may have asked for the very key, and many chat with Enter, which also deploys.
static bool IsKeyTaken() {
  const ScreenState& screens = ScreenState::Current();
  const bool deploys =
      Input::WasPressed(Key::Return) && (screens.garageVisible || screens.spawnScreenVisible);
  return deploys || !Scenes::AllOf<Popup>().empty();
}

void Chat::ReadKeys() {
  if (!chatting && KeybindMapper::WasPressed(Controls::Chat) && !IsKeyTaken()) SetChatting(true);
  if (!chatting) return;
  if (Input::WasPressed(Key::Tab)) SetTeamChat(!isTeamChat);
  // A locked pointer lies over nothing that it could scroll.
  if (Input::Cursor().isLocked && Input::Wheel() != 0) scrollRect->Scrolled(Input::Wheel());
}

void Chat::Announce() {
  constexpr float LeastCooldown = 10;
  const StartupRecord& record = Offers::Current().record;
  const double now = Clock::Unscaled();
  // A cooldown of 4 counts as 10, one of 60 stays 60.
  if (record.announcementString.empty() ||
      now - timeLastAnnouncement < std::max(record.announcementCooldown, LeastCooldown))
    return;
  timeLastAnnouncement = now;
  ShowChatMessage(nullptr, Translate(record.announcementString));
}

// The field takes the focus only now, since it has to be seen when the next keys come. A press on the tabs or
// the rows doesn't end the typing, and the results show the field before anybody has asked for it.
void Chat::Update() {
  if (Device::kind == DeviceKind::Desktop) ReadKeys();
  const bool isTyping = chatInputField->HasFocus();
  if (isTyping && !chatting) SetChatting(true);
  // The first time after SetChatting the field simply gets the focus. If it is lost later, a press
  // on the chat brings it back, and anything else ends the typing.
  if (chatting && !isTyping)
    !std::exchange(wasFocused, true) || IsPressed() ? chatInputField->Focus() : SetChatting(false);
  Announce();
}

void Chat::LateUpdate() {
  FindPlace();
  const bool isUsed = chatting || ScreenState::Current().matchEndVisible;
  const float goal = isUsed ? 1 : targetCanvasGroupAlpha;
  float& alpha = canvasGroup->alpha;
  alpha = Damp(alpha, goal, GameSettings::UI().chatAlphaLerpSpeed, Clock::UnscaledFrameTime());
  // Damping only draws near its goal, but the checks below need an alpha of exactly 0.
  if (std::abs(alpha - goal) < Unseen) alpha = goal;
  constexpr int OverGarage = 160;
  canvas->depth = ScreenState::Current().garageVisible ? OverGarage : 0;
  // Scrolled back while nobody can see the jump.
  if (alpha == 0) scrollRect->ScrollTo(1);
  ShowRows(isUsed);
  scrollRect->Object().SetActive(alpha > 0);
  bgImage->SetEnabled(isUsed);
  canvasGroup->catchesPointer = isUsed;  // else a finger steers through it
  for (SceneObject* part : shownWhileUsed) part->SetActive(isUsed);
  chatInputField->isOff = !MayChat();
}

// While one drives, the game has one line for itself:
// those of a whole team that arrives would hide the fight.
void Chat::ShowRows(bool isUsed) {
  // Counted from the newest row back. With P for a player's row and G for the game's, P G G P P P
  // P shows P G P P P: the second G takes up no room, and the last P finds none left.
  size_t shown = 0;
  bool hasGamesLine = false;
  for (const auto& row : std::views::reverse(chatContent->Children())) {
    const bool isOfGame = row->Find<ChatItem>()->isOfGame;
    const bool hasRoom = shown < RowsWhileDriving && !(isOfGame && hasGamesLine);
    row->SetActive(isUsed || hasRoom);
    if (!hasRoom) continue;
    shown++;
    hasGamesLine |= isOfGame;
  }
}

// Joins the list at its end, or before the first neighbour that stays in front: if B does, opening
// C beside it turns A B into A C B.
void ChatPlace::Enabled() {
  if (!Chat::Instance) return;
  auto& places = Chat::Instance->places;
  const auto isAhead = [this](const ChatPlace* one) {
    return one->staysInFront && one->Object().Parent() == Object().Parent();
  };
  places.insert(std::ranges::find_if(places, isAhead), this);
}

void ChatPlace::Disabled() {
  // The list holds plain pointers, so a place must leave it when its screen closes.
  if (Chat::Instance) std::erase(Chat::Instance->places, this);
}

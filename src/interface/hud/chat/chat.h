// What players and the game say during a match, and the line
// that is typed. It fades once nobody has spoken for a while.
#pragma once
#include "base/space.h"
#include "objects/component.h"
#include "objects/reference.h"
#include "objects/template.h"
#include "objects/update_order.h"

class Canvas;
class ChatPlace;
class Image;
class Panel;
class PanelGroup;
class Player;
class ScrollPanel;
class TextField;
class Toggle;

class Chat : public Component {
  MEMBERS(Chat);
  static constexpr int order = UpdateOrder::HudSections;
  static inline Ref<Chat> Instance;
  static inline bool refsOn = false;  // whether what is EditorOnly shows
  FIELD(std::string, place);          // while no screen has another for it
  FIELD(std::string, phonePlace);
  FIELD(std::string, phoneTypingPlace);  // above the keys on the screen
  FIELD(Ref<Canvas>, canvas);
  FIELD(Ref<PanelGroup>, canvasGroup);
  FIELD(Ref<Image>, bgImage);
  FIELD(Ref<ScrollPanel>, scrollRect);
  FIELD(Ref<SceneObject>, chatContent);
  FIELD(Asset<Template>, chatItem);
  FIELD(Ref<TextField>, chatInputField);
  FIELD(std::vector<Ref<SceneObject>>, shownWhileUsed);  // to type, and on the results
  FIELD(Ref<Toggle>, allTab);
  FIELD(Ref<Toggle>, teamTab);

  // A line of the game has no player.
  void ShowChatMessage(const Player* player, const std::string& message, bool teamChat = false,
                       Color nameColor = {});

  bool Chatting() const { return chatting; }
  void SetChatting(bool isWanted);
  void ToggleChatting() { SetChatting(!chatting); }
  OPERATION(ToggleChatting)
  void SetTeamChat(bool teamChat);
  OPERATION(SetTeamChat)
  void SendChatMessage();  // and does what the line orders
  OPERATION(SendChatMessage)
  static void ToggleHumanRefs();

 private:
  static constexpr size_t RowsWhileDriving = 5;  // more would hide the fight
  bool chatting = false, wasFocused = false, isTeamChat = false;
  float targetCanvasGroupAlpha = 0;
  double timeLastAnnouncement = 0;

  friend class ChatPlace;
  std::vector<const ChatPlace*> places;  // of the screens that are open, the foremost last
  const ChatPlace* ForemostPlace() const;
  std::string writtenPlace;  // where it stands; empty while it fills a room
  void FindPlace();
  void StandAt(const std::string& written);
  void Created() override;
  void FirstFrame() override { ShowHumanRefs(); }
  void Destroyed() override;
  static void ShowHumanRefs();
  void Update() override;
  void LateUpdate() override;
  bool IsPressed() const;
  void ReadKeys();
  void Fill(const Panel& room);
  void ShowRows(bool isUsed);
  void Announce();
  void HideChat() { targetCanvasGroupAlpha = 0; }
};

// Where the chat stands while this object's screen shows.
class ChatPlace : public Component {
  MEMBERS(ChatPlace);
  FIELD(std::string, at);
  FIELD(std::string, phoneAt);        // if it differs there
  FIELD(Ref<Panel>, phoneRoom);       // or what it fills there, grown with the page around it
  FIELD(bool, staysInFront) = false;  // of the screens beside it that open later

 private:
  void Enabled() override;
  void Disabled() override;
};

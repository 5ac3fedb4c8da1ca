// The form with which the player sets up a new room.
#include "core/bad_words.h"
#include "core/ui_settings.h"
#include "language/language_manager.h"
#include "matchmaking/network_manager.h"
#include "matchmaking/play_report.h"
#include "matchmaking/room_wish.h"
#include "menus/main/main_screen.h"
#include "menus/main/map_picker.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "tuning/gamemodes.h"
#include "widgets/controls/choice.h"
#include "widgets/controls/text_field.h"

class NewRoomForm : public Component {
  MEMBERS(NewRoomForm);
  FIELD(Ref<TextField>, roomNameField);
  FIELD(Ref<Choice>, gamemodeDropdown);
  FIELD(Ref<MapPicker>, mapDropdown);
  FIELD(Ref<SceneObject>, settingRows);

  void CreateRoom() {
    MainScreen& menu = MainScreen::Around(*this);
    if (!menu.AdmitOnline()) return;
    const UISettings& chosen = UISettings::Current();
    if (chosen.privateRoom && chosen.roomPassword.empty())
      return menu.Refuse(Translate("A private room needs a password."));
    const RoomWish wish{.roomName = RoomName(),
                        .maxPlayers = static_cast<int>(chosen.createRoomMaxPlayers),
                        .gamemode = Gamemodes::Offered[gamemodeDropdown->Get()],
                        .map = mapDropdown->Map(),
                        .password = chosen.privateRoom ? chosen.roomPassword : "",
                        .allowMapVoting = chosen.allowMapVoting,
                        .customRoom = true};
    ReportPlay("create_room_button_pressed",
               {{"map", wish.map}, {"gamemode", std::string(NameOf(wish.gamemode))}});
    NetworkManager::Open().CreateRoom(wish);
  }
  OPERATION(CreateRoom)

 private:
  std::string suggestedName;

  void Created() override {
    for (const Gamemode mode : Gamemodes::Offered)
      gamemodeDropdown->options.push_back(Gamemodes::GetGamemode(mode)->name);
    gamemodeDropdown->Show(0);
    SuggestName();
    LanguageManager::changed.Subscribe(*this, &NewRoomForm::SuggestName);
  }

  void SuggestName() {
    roomNameField->Show(Translate(RoomWish().roomName));
    suggestedName = roomNameField->Get();
  }

  // An open room has the usual health, and always a vote.
  void Update() override {
    for (const char* row : {"ROOM_PASSWORD", "MATCH_PLAYER_HEALTH", "ALLOW_MAP_VOTING"})
      settingRows->At(row)->SetActive(UISettings::Current().privateRoom);
  }

  // In English where the player has thought of none: whoever reads it does so in a language of their own.
  std::string RoomName() const {
    NetworkManager::RefreshNickName();
    const std::string typed(Trimmed(roomNameField->Get()));
    if (typed.empty()) return RoomClient::OwnName() + "'s room";
    return typed == suggestedName || HasBadWord(typed) ? RoomWish().roomName : typed;
  }
};
COMPONENT(NewRoomForm);

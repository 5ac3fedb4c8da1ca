// The list of the lobby's rooms, and joining one of them.
#include <algorithm>

#include "backend/account/account_manager.h"
#include "base/random.h"
#include "core/bad_words.h"
#include "core/ui_settings.h"
#include "language/filled_text.h"
#include "language/language_manager.h"
#include "matchmaking/network_manager.h"
#include "matchmaking/play_report.h"
#include "matchmaking/room_judgement.h"
#include "matchmaking/room_wish.h"
#include "menus/loading/map_picture.h"
#include "menus/main/main_screen.h"
#include "menus/widgets/screen_helpers.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "picture/display.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"
#include "tuning/map_description.h"
#include "widgets/controls/button.h"
#include "widgets/controls/popup.h"
#include "widgets/controls/text_field.h"
#include "widgets/controls/toggle.h"
#include "widgets/image.h"
#include "widgets/label.h"
#include "widgets/text/letters.h"

static std::string FitToShow(const std::string& written) {
  return WithTagsDefused(MaskBadWords(written));
}

// What a player has thought of stays as it is written.
static std::string NameToShow(const RoomState& room) {
  const std::string name = FitToShow(room.RoomName);
  return name == RoomWish().roomName || name.ends_with("'s room") ? TranslateFilled(name) : name;
}

// Why the ordinary list leaves a room out.
static std::string MarkersOf(const ListedRoom& room) {
  std::string markers;
  if (room.playerLevelTooHigh) markers += Text(" <color=red>", Translate("my rank too high"), "</color>");
  if (room.state.RankPoints >= 0) markers += Text(" <color=green>", Translate("RANKED GAME"), "</color>");
  if (room.isMismatchPlatformToShowRoom)
    markers += Text(" <color=blue>MOBILE? </color> ", TrueOrFalse(room.state.MobileOnly));
  return markers;
}

static std::string ModeAndMapOf(const ListedRoom& room) {
  const MapDescription* map = Gamemodes::MapNamed(room.state.Map);
  return Text(Translate(Gamemodes::GetGamemode(room.state.Gamemode)->name), "  ·  ",
              Translate(map ? map->visibleName : room.state.Map));
}

class RoomButton : public Component {
  MEMBERS(RoomButton);
  FIELD(Ref<Label>, roomName);
  FIELD(Ref<Label>, modeAndMap);
  FIELD(Ref<Label>, playerCount);
  FIELD(Ref<SceneObject>, lockedRoom);
  FIELD(Ref<Image>, mapImage);
  std::string roomID;

  void Refresh(const ListedRoom& room, bool isSelected) {
    roomID = room.name;
    roomName->text = NameToShow(room.state) + MarkersOf(room);
    modeAndMap->text = ModeAndMapOf(room);
    playerCount->text = Text(room.members, "/", room.places);
    lockedRoom->SetActive(room.state.IsPrivate());
    if (Display::IsOpen()) mapImage->texture = SmallPictureOfMap(room.state.Map);
    Object().Find<Image>()->states.on = Tint(GameSettings::Graphics().mainMenuColors.front());
    Object().Find<Toggle>()->Show(isSelected);
  }
};
COMPONENT(RoomButton);

class RoomList : public Component {
  MEMBERS(RoomList);
  FIELD(Ref<SceneObject>, roomListParent);
  FIELD(Asset<Template>, roomRow);
  FIELD(Ref<SceneObject>, playerListParent);
  FIELD(Asset<Template>, playerRow);
  FIELD(Ref<SceneObject>, emptyNote);
  FIELD(Ref<Label>, playersOnlineText);
  FIELD(Ref<Button>, joinButton);
  FIELD(Ref<Popup>, joinPasswordPopup);
  FIELD(Ref<Label>, passwordRoomName);
  FIELD(Ref<TextField>, joinPasswordInputField);
  FIELD(Ref<Label>, passwordIncorrectText);

  void Refresh() { RoomClient::RequestList(); }
  OPERATION(Refresh)

  void JoinRoom() {
    MainScreen& menu = MainScreen::Around(*this);
    const auto room = std::ranges::find(rooms, selectedRoomID, &ListedRoom::name);
    if (room == rooms.end()) return joinPasswordPopup->Close();
    if (!menu.AdmitOnline()) return;
    ReportPlay("join_room_button_pressed");
    const bool hasPassword = joinPasswordPopup->IsRunning();
    if (room->state.IsPrivate() && !hasPassword) {
      passwordRoomName->text = NameToShow(room->state);
      joinPasswordPopup->Open();
      return AskForPassword("");
    }
    if (room->roomFull) {
      joinPasswordPopup->Close();
      return menu.Refuse(Translate("The room is full."));
    }
    if (room->state.IsPrivate())
      NetworkManager::Open().JoinPrivateRoom(selectedRoomID, joinPasswordInputField->Get());
    else
      NetworkManager::Open().LoadMapButJoinRoomAfter(selectedRoomID);
  }
  OPERATION(JoinRoom)

 private:
  // Anybody can open rooms, and each row costs.
  static constexpr size_t MostRooms = 100, MostPlayers = 200;
  std::vector<ListedRoom> rooms;
  const std::string salt = std::to_string(Chance().Whole(0, 1'000'000));  // nobody can guess what comes first
  std::string selectedRoomID;
  struct ListedPlayer {
    std::string name, roomID, modeAndMap;
    bool operator==(const ListedPlayer&) const = default;
  };
  std::vector<ListedPlayer> listedPlayers;
  bool isOutdated = false;

  void Created() override {
    NetworkManager::roomsChanged.Subscribe(*this, [this] { isOutdated = true; });
    UISettings::changed.Subscribe(*this, [this](const std::string&) { isOutdated = true; });
    RoomClient::joined.Subscribe(*this, [this] { joinPasswordPopup->Close(); });
    RoomClient::joinFailed.Subscribe(*this, [this](RoomRefusal reason) {
      if (!joinPasswordPopup->IsRunning()) return;
      reason == RoomRefusal::WrongPassword ? AskForPassword("Wrong password.") : joinPasswordPopup->Close();
    });
  }
  void Enabled() override { UpdateRoomList(); }
  // Once, however many lists came in this frame.
  void Update() override {
    if (std::exchange(isOutdated, false)) UpdateRoomList();
  }

  void AskForPassword(const char* complaint) {
    passwordIncorrectText->Say(complaint);
    joinPasswordInputField->Show("");
    // Not at once: a field that has not been laid out yet would lose the keys again.
    After(0, [this] { joinPasswordInputField->Focus(); });
  }

  void UpdateRoomList() {
    if (!Object().IsActiveInScene()) return;
    rooms = NetworkManager::Open().Rooms();
    int online = 1;  // who reads the list is in none of the rooms
    for (const ListedRoom& room : rooms) online += room.members;
    playersOnlineText->text = Translate("Players online: [x]", Text(online));

    const bool seesAll =
        std::ranges::count(GameSettings::General().privilegedAccountNames, AccountManager::Username()) > 0;
    // A chosen room that fills up stays, so that the choice doesn't vanish under the pointer.
    std::erase_if(rooms, [&](const ListedRoom& room) {
      return room.roomClosed || (!seesAll && !room.canShowInRoomList && room.name != selectedRoomID);
    });
    KeepLikeliestRooms();
    for (RoomButton* row : roomListParent->AllBelow<RoomButton>(Which::InactiveToo))
      if (!IsListed(row->roomID)) row->Object().Discard();
    for (const ListedRoom& room : rooms) RowOf(room.name).Refresh(room, room.name == selectedRoomID);
    emptyNote->SetActive(rooms.empty());
    joinButton->isOff = !IsListed(selectedRoomID);
    UpdatePlayersInRoomsList();
  }

  // One machine can fill the list with empty rooms, whose names it chooses, but hardly with players.
  void KeepLikeliestRooms() {
    if (rooms.size() <= MostRooms) return;
    std::ranges::sort(rooms, std::greater(), [&](const ListedRoom& room) {
      return std::tuple(room.name == selectedRoomID, room.members,
                        std::hash<std::string>()(salt + room.name));
    });
    rooms.resize(MostRooms);
  }

  bool IsListed(const std::string& roomID) const {
    return std::ranges::count(rooms, roomID, &ListedRoom::name);
  }

  RoomButton& RowOf(const std::string& roomID) {
    for (RoomButton* row : roomListParent->AllBelow<RoomButton>(Which::InactiveToo))
      if (row->roomID == roomID) return *row;
    RoomButton& row = AddRow<RoomButton>(*roomRow, *roomListParent);
    row.Object().Find<Toggle>()->changed.Subscribe(row, [this, roomID](bool) { SelectRoom(roomID); });
    return row;
  }

  void SelectRoom(const std::string& roomID) {
    selectedRoomID = roomID;
    UpdateRoomList();
  }

  // Everybody, whatever room is chosen: a friend's name is a way into the friend's room.
  void UpdatePlayersInRoomsList() {
    std::vector<ListedPlayer> players;
    for (const ListedRoom& room : rooms)
      if (room.canShowInRoomList)
        for (const std::string& name : room.PlayerNames())
          if (players.size() < MostPlayers && !std::ranges::count(players, name, &ListedPlayer::name))
            players.push_back({name, room.name, ModeAndMapOf(room)});
    if (std::exchange(listedPlayers, players) == players) return;
    DiscardChildren(*playerListParent);
    for (const ListedPlayer& player : players) {
      Button& row = AddRow<Button>(*playerRow, *playerListParent);
      row.Object().At("Text")->Find<Label>()->text = FitToShow(player.name);
      row.Object().At("Match")->Find<Label>()->text = player.modeAndMap;
      row.pressed.Subscribe(row, [this, roomID = player.roomID] {
        SelectRoom(roomID);
        JoinRoom();
      });
    }
  }
};
COMPONENT(RoomList);

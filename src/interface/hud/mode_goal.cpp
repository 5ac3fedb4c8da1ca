// What is played for, on a label that shows wherever there is time to read it.
#include "language/language_manager.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "tuning/gamemodes.h"
#include "widgets/label.h"

struct GoalOfMode {
  MEMBERS(GoalOfMode);
  FIELD(Gamemode, gamemode){};
  FIELD(std::string, goal);
};

class ModeGoal : public Component {
  MEMBERS(ModeGoal);
  FIELD(std::vector<GoalOfMode>, goals);

 private:
  void Enabled() override {
    const GamemodeRules& mode = Gamemodes::CurrentGamemode();
    const auto found = std::ranges::find(goals, mode.gamemode, &GoalOfMode::gamemode);
    // Who joins a room that wasn't chosen from the list learns its mode only inside.
    const bool isChosen =
        RoomClient::InRoom() || !NetworkManager::Open().roomThatWillBeJoinedAfterLoad.empty();
    const bool isKnown = isChosen && found != goals.end();
    Object().Find<Label>()->text = isKnown ? Text(Translate(mode.name), " · ", Translate(found->goal)) : "";
  }
};
COMPONENT(ModeGoal);

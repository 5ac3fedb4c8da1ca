// What is played for, on a label that shows wherever there is time to read it.
#include "language/language_manager.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "tuning/gamemodes.h"
#include "widgets/label.h"

class ModeGoal : public Component {
  MEMBERS(ModeGoal);

 private:
  void Enabled() override {
    const GamemodeRules& mode = Gamemodes::CurrentGamemode();
    // Who joins a room that wasn't chosen from the list learns its mode only inside.
    const bool isChosen = RoomClient::InRoom() || NetworkManager::Open().gameLoadingScreenShowing;
    Object().Find<Label>()->text = isChosen ? Text(Translate(mode.name), " · ", Translate(mode.goal)) : "";
  }
};
COMPONENT(ModeGoal);

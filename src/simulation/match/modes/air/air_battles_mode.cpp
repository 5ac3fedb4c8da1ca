// A fight of two sides in the air, where everybody is given a rotor who has brought neither that nor wings.
#include "match/modes/match_mode.h"
#include "objects/component_entry.h"
#include "robot/player.h"

class AirBattlesMode : public MatchMode {
  MEMBERS(AirBattlesMode);

 private:
  std::optional<MovementType> MovementOf(const Player& player) const override {
    if (player.IsAircraft()) return std::nullopt;
    return player.team == AlienTeam ? MovementType::Helicopter : MovementType::HelicopterHuman;
  }
};
COMPONENT(AirBattlesMode);

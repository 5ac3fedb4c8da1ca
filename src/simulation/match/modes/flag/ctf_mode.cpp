// One flag between two sides: each brings it into the other's zone.
#include "match/modes/flag/ctf_flag.h"
#include "match/modes/flag/ctf_zones.h"
#include "match/modes/flag/flag_looks.h"
#include "match/modes/match_mode.h"
#include "objects/component_entry.h"
#include "robot/player.h"

class CTFMode : public MatchMode {
  MEMBERS(CTFMode);

 private:
  void LayOut() override;
  void RoundRestarts(float seconds) override;
  std::optional<BotGoal> GoalFor(const Player& bot) const override;
};

MATCH_MODE(CTF);

void CTFMode::LayOut() {
  constexpr int ViewOfFlag = 3;  // after the match and the map
  // The zones are laid out before the flag, which asks them for its middle and for the zone around
  // it.
  Object().AddChild("Flag zones").Add<CTFZones>().PlaceThoseOfMap();
  SceneObject& flag = Object().AddChild("Flag");
  // Every machine lays out the flag for itself, so its view needs a number that is the same on all
  // of them.
  flag.Add<NetworkView>([](NetworkView& view) { view.id = ViewOfFlag; });
  ShowFlag(flag.Add<CTFFlag>());
}

void CTFMode::RoundRestarts(float) {
  // The set is chosen before the flag goes to the middle of it.
  CTFZones::Instance->RandomizeZones();
  CTFFlag::Instance->ResetFlag();
}

std::optional<BotGoal> CTFMode::GoalFor(const Player& bot) const {
  constexpr float WithinZone = 6;
  const Player* holder = CTFFlag::Instance->Holder();
  if (!holder)
    return BotGoal{.place = CTFFlag::Instance->Object().Position(), .priority = GoalPriority::Objective};
  if (!holder->SameTeamAs(bot))
    return BotGoal{.place = holder->centerPosition, .priority = GoalPriority::Objective};
  // One's own side has the flag, so carrier and escorts all head for the other side's zone: a bot
  // of side 0 goes to that of side 1. Only the carrier has it as a duty, which no fight overrides.
  const CTFZone* zone = CTFZones::Instance->GetZoneOf(1 - bot.team);
  if (!zone) return std::nullopt;
  return BotGoal{.place = zone->Object().Position(),
                 .radius = WithinZone,
                 .priority = holder == &bot ? GoalPriority::Duty : GoalPriority::Objective};
}

// A side earns points for as long as it holds places.
#include "base/clock.h"
#include "match/match_manager.h"
#include "match/modes/match_mode.h"
#include "objects/component_entry.h"
#include "robot/team_score.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"

class ConquestMode : public MatchMode {
  MEMBERS(ConquestMode);

 private:
  float timeLastUpdatedConquestPoints = 0;

  void Tick() override;
};

MATCH_MODE(Conquest);

void ConquestMode::Tick() {
  MatchManager& match = *MatchManager::Instance;
  const GameGeneralSettings& tuning = GameSettings::General();
  if (match.conquestPoints.empty()) return;
  const float count = static_cast<float>(match.conquestPoints.size());
  if (Clock::Since(timeLastUpdatedConquestPoints) < tuning.timeBetweenConquestGainPerConquestPoint * count)
    return;
  timeLastUpdatedConquestPoints = Clock::Now();
  const float gain = Gamemodes::CurrentGamemode().winsWithXP ? tuning.teamXPPerConquestGain
                                                             : tuning.pointsForTeamPerConquestGain;
  for (const int team : {HumanTeam, AlienTeam})
    if (const int held = match.PointsHeldBy(team))
      match.AddPoints(team, static_cast<float>(held) * gain / count);
}

// When the aliens win, their fleet gathers over the map.
#include "base/random.h"
#include "match/match_manager.h"
#include "objects/component_entry.h"
#include "objects/template.h"
#include "picture/display.h"
#include "robot/team_score.h"
#include "tuning/gamemodes.h"

class EndOfRoundEffects : public Component {
  MEMBERS(EndOfRoundEffects);
  FIELD(Asset<Template>, mothership);

 private:
  static constexpr float Farthest = 3500;  // more would lie behind the camera's range

  void Created() override {
    MatchManager::matchEnded.Subscribe(*this, [this](const MatchResult& result) {
      if (Gamemodes::TwoTeams()) GameEnded(result.winner);
    });
  }

  void GameEnded(int winningTeam) {
    const auto& centres = MatchManager::Instance->teamCenters;
    if (winningTeam != AlienTeam || !mothership || !Display::IsOpen() || centres[0].empty() ||
        centres[1].empty())
      return;
    const Vector3 from = centres[0].front(), to = centres[1].front();
    Gather(14, (from + to) / 2, Distance(from, to), 4, 14);
    Gather(10, (from + to) / 2, Distance(from, to), 15, 30);
  }

  // Distances in those between the bases.
  void Gather(int count, Vector3 middle, float bases, float nearest, float farthest) {
    for (int i = 0; i < count; i++) {
      const Vector3 out = About(Up, 360.f * i / count) * Right;
      const float height = Chance().Real(800, 2500),
                  mostAway = std::sqrt(Farthest * Farthest - height * height);
      const float away = std::min(bases * Chance().Real(nearest, farthest), mostAway);
      const Vector3 place = middle + out * away + Up * height;
      mothership->Place({place, Along(middle + Up * Chance().Real(0, 1000) - place)});
    }
  }
};
COMPONENT(EndOfRoundEffects);

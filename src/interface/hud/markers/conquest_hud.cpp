// What conquest adds to the top bar: which side gains faster, and the perks of the own one.
#include "core/screen_state.h"
#include "hud/aim/aiming_overlay.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "match/conquest.h"
#include "match/match_manager.h"
#include "objects/component_entry.h"
#include "player/player.h"
#include "tuning/game_settings.h"
#include "widgets/canvas.h"
#include "widgets/image.h"
#include "widgets/label.h"

class ConquestHUD : public Component {
  MEMBERS(ConquestHUD);
  static constexpr int order = HUD::SectionOrder;
  FIELD(Ref<Image>, teamPointsPerSecond);
  FIELD(Ref<Image>, enemyPointsPerSecond);
  FIELD(Ref<Label>, perksText);
  FIELD(Ref<Canvas>, below);  // the bar; screens and sights need that room

 private:
  Shown<int> level;

  void LateUpdate() override {
    const MatchManager* match = MatchManager::Instance;
    if (!match || !Player::LocalPlayer) return;
    below->SetEnabled(!ScreenState::Current().CoversMatch() && !SightInUse(*Player::LocalPlayer));
    const int own = OwnTeam(), lead = match->PointsHeldBy(own) - match->PointsHeldBy(1 - own);
    teamPointsPerSecond->Object().SetActive(lead > 0);
    teamPointsPerSecond->color = TeamColor(own);
    enemyPointsPerSecond->Object().SetActive(lead < 0);
    enemyPointsPerSecond->color = TeamColor(1 - own);
    if (const int now = ConquestLevelOf(own); level.Changes(now)) ShowPerks(now);
  }

  void ShowPerks(int reached) {
    std::vector<std::string> lines;
    for (const ConquestPerk& perk : GameSettings::Conquest().GetConquestPerksForLevel(reached))
      if (perk.showInHUD) lines.push_back(GetPerkString(perk));
    perksText->text = Join(lines, "\n");
  }
};
COMPONENT(ConquestHUD);

// What conquest adds: which side gains faster, and the perks of the own one.
#include "base/clock.h"
#include "base/easing.h"
#include "base/text.h"
#include "catalogue/weapon.h"
#include "hud/aim/aiming_overlay.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "match/match_manager.h"
#include "match/points/conquest.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "robot/player.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"
#include "weapons/guns/car_gun.h"
#include "widgets/canvas.h"
#include "widgets/image.h"
#include "widgets/label.h"

class ConquestHUD : public Component {
  MEMBERS(ConquestHUD);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<Image>, teamPointsPerSecond);
  FIELD(Ref<Image>, enemyPointsPerSecond);
  FIELD(Ref<Canvas>, below);  // the bar; screens and sights need that room

 private:
  void LateUpdate() override {
    const MatchManager* match = MatchManager::Instance;
    if (!match || !Player::LocalPlayer) return;
    below->SetEnabled(!HUD::Instance->IsFightCovered() && !SightInUse(*Player::LocalPlayer));
    const bool gainsByPoints = Gamemodes::CurrentGamemode().gamemode == Gamemode::Conquest;
    const int own = OwnTeam();
    const int lead = gainsByPoints ? match->PointsHeldBy(own) - match->PointsHeldBy(1 - own) : 0;
    teamPointsPerSecond->Object().SetActive(lead > 0);
    teamPointsPerSecond->color = TeamColor(own);
    enemyPointsPerSecond->Object().SetActive(lead < 0);
    enemyPointsPerSecond->color = TeamColor(1 - own);
  }
};
COMPONENT(ConquestHUD);

class ConquestPerks : public Component {
  MEMBERS(ConquestPerks);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<Label>, perksText);
  FIELD(Ref<PanelGroup>, fade);

 private:
  Shown<std::tuple<int, bool, bool>> shown;
  float timeChanged = 0;

  // Once it is no news, the robots behind it matter more.
  void LateUpdate() override {
    constexpr float NewsSeconds = 7, FadedSeconds = 8, OldAlpha = 0.65f;
    if (!MatchManager::Instance || !Player::LocalPlayer) return;
    const int level = ConquestLevelOf(OwnTeam());
    // Whoever changes sides has other guns.
    if (shown.Changes({level, HelpsOwnGuns(ConquestPerkType::GunAmmo),
                       HelpsOwnGuns(ConquestPerkType::GunShotsBeforeOverheat)}))
      ShowPerks(level);
    fade->alpha = Blend(OldAlpha, 1, ShareOf(Clock::Since(timeChanged), FadedSeconds, NewsSeconds));
  }

  // Guns either run out of shots or grow hot, and most sides have only one of the two.
  static bool HelpsOwnGuns(ConquestPerkType perk) {
    const bool isAmmo = perk == ConquestPerkType::GunAmmo;
    if (!isAmmo && perk != ConquestPerkType::GunShotsBeforeOverheat) return true;
    return std::ranges::any_of(Player::LocalPlayer->carGuns, [&](const CarGun* gun) {
      return gun->enabledForUse && gun->weapon->usesReload() == isAmmo;
    });
  }

  // A perk that several levels give has one line, with all that it comes to.
  void ShowPerks(int reached) {
    const ConquestStats& stats = GameSettings::Conquest();
    std::vector<std::string> lines;
    for (ConquestPerk perk : stats.GetConquestPerksForLevel(reached)) {
      perk.percentage = stats.FactorAtLevel(perk.perkType, reached);
      const std::string line = Replaced(GetPerkString(perk), "  ", " ");
      if (perk.showInHUD && HelpsOwnGuns(perk.perkType) && !std::ranges::count(lines, line))
        lines.push_back(line);
    }
    perksText->text = Join(lines, "\n");
    timeChanged = Clock::Now();
    perksText->Object().Parent()->SetActive(!lines.empty());
  }
};
COMPONENT(ConquestPerks);

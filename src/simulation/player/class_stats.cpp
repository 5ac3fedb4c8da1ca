// What a robot's class, perks and parts do to its figures.
#include "assembly/customizable_body.h"
#include "assembly/player_customization.h"
#include "catalogue/body.h"
#include "catalogue/body_class.h"
#include "catalogue/customization.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "core/session.h"
#include "match/match_manager.h"
#include "match/points/conquest.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/global_config.h"
#include "weapons/guns/car_gun.h"

// The player's own robot and the one being customized read the saved loadout; other robots go by
// the choices held in selectedCustomizations. A choice that was never stored counts as 0 there.
int Player::GetSelectedCustomizationIDForCustomization(const CustomizedPart& part,
                                                       int customizationType) const {
  if (isMine || isCustomizationPlayer)
    return SavedLoadout::GetSelectedCustomizationID(*part.playerCustomizable, customizationType,
                                                    !isCustomizationPlayer);
  const auto found =
      selectedCustomizations.find({part.customizationType, part.slotNumber, customizationType});
  return found == selectedCustomizations.end() ? 0 : found->second;
}

bool Player::BodyClassCustomizationEquipped(Perk1Type perk) const {
  return GetSelectedCustomizationIDForCustomization(*customizableBody,
                                                    int(BodyClassCustomizationType::Perk1)) == int(perk);
}

bool Player::BodyClassCustomizationEquipped(Perk2Type perk) const {
  return GetSelectedCustomizationIDForCustomization(*customizableBody,
                                                    int(BodyClassCustomizationType::Perk2)) == int(perk);
}

// Both sets of figures start from neutral values and are multiplied up again, so calling this
// twice does not apply a perk twice. Perks without an entry change nothing, and slots not enabled
// for use are passed over.
void Player::RefreshCustomizationStatsChange() {
  bodyClassCustomizationStatsChange = {};
  for (const auto kind : {BodyClassCustomizationType::Perk1, BodyClassCustomizationType::Perk2}) {
    const int id = GetSelectedCustomizationIDForCustomization(*customizableBody, int(kind));
    if (const BodyClassCustomization* perk = PlayerCustomizables::GetCustomization(kind, id))
      bodyClassCustomizationStatsChange.Multiply(perk->stats);
  }
  statsChange = {};
  for (const CustomizedPart* slot : playerCustomization->Slots())
    if (slot->enabledForUse) statsChange.Multiply(slot->playerCustomizable->statsChange);
  carController->maxSpeed = playerCustomization->GetSpeedFromWeight();
  for (CarGun* gun : carGuns) gun->RefreshCustomizationStatsChange();
}

// One product of all the factors, so their order is of no matter. The perk for legs counts only on
// a robot that has them, and outside a match the match's factor is 1.
static float HealthFactor(const Player& player) {
  const BodyStats& perks = player.bodyClassCustomizationStatsChange;
  return player.movement->maxHealthMultiplier * (player.HasLegs() ? perks.legsHealthMultiplier : 1) *
         (MatchManager::Instance ? MatchManager::Instance->PlayerHealthMultiplier : 1) *
         PlayerCustomizables::Rules().healthMultiplier * player.body->bodyClass->healthMultiplier *
         GlobalConfig::Current().healthMultiplier * perks.maxHealthMultiplier *
         GetStatsForPerk(ConquestPerkType::PlayerHealth, player.team);
}

// Sets only the maximums, not the current health or shield. Perks and statsChange must be fresh,
// which is why CustomizationChanged refreshes those first.
void Player::RefreshMaxHealth() {
  const GameGeneralSettings& general = GameSettings::General();
  const SizeTotals totals = playerCustomization->CalculatedTotalSize();
  totalSize = totals.size;
  if (general.hpBasedOffSize) {
    maxHealthCached = std::max(1.f, totals.health * general.allSizeHPMultiplier *
                                        bodyClassCustomizationStatsChange.maxHealthMultiplier);
    maxShieldCached = totals.shield * general.allSizeHPMultiplier;
  } else {
    // What parts add is not multiplied: with 50 added, a factor of 1.2 and a body of 1000, the
    // maximum is 50 + 1200 = 1250. The floor of 1 keeps the maximum above zero for anything that
    // divides by it; a shield may well be 0.
    maxHealthCached = std::max(1.f, statsChange.maxHealthAdd + HealthFactor(*this) * body->health);
    maxShieldCached = statsChange.shieldAdd + body->shield * statsChange.shieldMultiplier;
  }
  // Only the opponents in the tutorial are scaled, after either way of reckoning.
  if (Session::Current().inTutorial && !isMine && !isCustomizationPlayer) {
    maxHealthCached *= general.tutorialHPMult;
    maxShieldCached *= general.tutorialHPMult;
  }
}

// Assess hands this to the damage formula, where it scales what a weapon's curve gives but not an
// amount that the hit brings along.
float Player::DamageMultiplier() const {
  return body->damageMultiplier * body->bodyClass->damageMultiplier;
}

// A weapon's figures, as the robot's parts and the gun's own sight and perks change them.
#include "catalogue/body.h"
#include "catalogue/body_class.h"
#include "catalogue/customization.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/turret.h"
#include "catalogue/weapon.h"
#include "core/screen_state.h"
#include "match/points/conquest.h"
#include "robot/player.h"
#include "weapons/guns/car_gun.h"

int CarGun::ShotsPerCharge() const {
  constexpr float Slack = .001f;  // 10 times 1.1 is no more than 11
  if (weapon->HasFixedMagazine()) return weapon->shotsPerCharge;
  const Body& body = *player->body;
  const float ofParts =
      std::ceil(weapon->shotsPerCharge * body.ammoMultiplier * body.bodyClass->ammoMultiplier *
                    player->turret->ammoMultiplier * player->movement->ammoMultiplier *
                    GetStatsForPerk(ConquestPerkType::GunAmmo, player->team) -
                Slack);
  return std::max(1, int(ofParts * AmmoOfOptions() * player->statsChange.shotsPerChargeMultiplier + Slack));
}

// Options change the ammunition of one's own robot only; for others the factor is 1.
float CarGun::AmmoOfOptions() const {
  return player->isMine ? CustomizationStatsChange().ammoMultiplier : 1;
}

float CarGun::ReloadTime() const {
  const Turret& turret = *player->turret;
  // The turret's extra time is added last, so no multiplier stretches it: 2 s times 1.5 plus .5 is
  // 3.5 s.
  return player->statsChange.reloadTimeMultiplier * weapon->reloadTime * turret.reloadTimeMultiplier +
         turret.reloadTimeAdd;
}

float CarGun::ShotsBeforeOverheat() const {
  return weapon->shotsBeforeOverheat * AmmoOfOptions() * player->movement->shotsBeforeOverheatMultiplier *
         player->statsChange.shotsBeforeOverheatMultiplier *
         GetStatsForPerk(ConquestPerkType::GunShotsBeforeOverheat, player->team);
}

float CarGun::RPMPerks() const {
  return weapon->RPM * CustomizationStatsChange().rpmMultiplier;
}

float CarGun::ShotInterval() const {
  // 600 RPM gives .1 s. The floor of 1 RPM keeps a rate of zero from dividing by zero and limits
  // the pause to 60 s.
  return 60 / std::max(1.f, RPMPerks());
}

SightType CarGun::Scope() const {
  const int bought =
      player->GetSelectedCustomizationIDForCustomization(*this, int(WeaponCustomizationType::Sight));
  // An ID that names no sight falls back to the weapon's own, as FromWeapon does.
  const SightType sight = EnumeratorOf<SightType>(bought).value_or(SightType::FromWeapon);
  return sight == SightType::FromWeapon ? weapon->scopeType : sight;
}

// In the garage the choice may change at any moment.
WeaponStats CarGun::CustomizationStatsChange() const {
  // Elsewhere the stored product is used, which is only as fresh as the last
  // RefreshCustomizationStatsChange().
  return ScreenState::Current().garageVisible ? CustomizationStatsExcludingCustomization(nullptr)
                                              : optionStats;
}

// Passing an option gives the figures the gun would have without it. It is matched by address, and
// nullptr leaves nothing out.
WeaponStats CarGun::CustomizationStatsExcludingCustomization(const Customization* excluded) const {
  WeaponStats stats;
  for (const WeaponCustomizationType kind : Enumerators<WeaponCustomizationType>()) {
    const WeaponCustomization* option = PlayerCustomizables::GetCustomization(
        kind, player->GetSelectedCustomizationIDForCustomization(*this, int(kind)));
    if (option && option != excluded) stats.Multiply(option->stats);
  }
  return stats;
}

// Has to follow a change of options outside the garage, or rate and ammunition keep to the old
// ones. The stealth flag is set here too, and the live figures of the garage do not touch it.
void CarGun::RefreshCustomizationStatsChange() {
  optionStats = CustomizationStatsExcludingCustomization(nullptr);
  isStealthy = player->GetSelectedCustomizationIDForCustomization(
                   *this, int(WeaponCustomizationType::Perk2)) == int(Accessory2Type::StealthMode);
}

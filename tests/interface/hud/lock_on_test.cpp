/*
 * Lets two robots face each other and checks what the HUD shows and sounds while one locks onto
 * the other. The tests give a robot a launcher, let the lock build over time, and read the markers
 * and sound sources below the Lockons panel.
 */
#include <doctest/doctest.h>

#include "hud/aim/hurt_indicator.h"
#include "sound/sound_source.h"
#include "support/shooting_range.h"
#include "support/staging.h"
#include "support/test_fight.h"
#include "weapons/guns/car_gun.h"
#include "weapons/guns/lock_on_system.h"

namespace {
// The base starts the match before the members are set, so Deploy and Other can be called here.
// The constructor then ends the protection and puts the enemy 120 ahead, in the aim.
struct Duel : HUDMatch {
  Player& me = Deploy();
  Player& enemy = Other(false);

  Duel() : HUDMatch({.bots = 1}) {
    EndProtection(*this);
    PutOnGround(me, {});
    PutAhead(enemy, 0, 120);
    AimAt(*this, enemy.centerPosition);
  }
};

// Joins the names of the sources that play, so a comparison with one name also proves that no
// other sounds.
std::string Heard() {
  std::string names;
  for (const SoundSource* source : PanelAt("Lockons").Object().AllBelow<SoundSource>())
    if (source->IsPlaying()) names += source->Object().name;
  return names;
}
}  // namespace

TEST_CASE_FIXTURE(Duel, "the frame closes as the lock builds, and the tone changes when it holds") {
  me.ActiveCarGun()->SetWeaponType(WeaponType::RPG11);
  Run(.3f);
  SceneObject& marker = **std::ranges::find_if(PanelAt("Lockons").Object().Children(), [](const auto& one) {
    return one->IsActive() && one->At("Frame");
  });
  const Panel& frame = *marker.At("Frame")->Find<Panel>();
  // Taken early in the lock, as the measure for how far the frame has closed 1.4 seconds later.
  const float wide = frame.size.x;
  CHECK(Heard() == "LockingOn");
  CHECK_FALSE(marker.At("Ready")->IsActiveInScene());
  Run(1.4f);
  CHECK(frame.size.x < wide * .6f);
  CHECK(marker.At("Ready")->IsActiveInScene());
  CHECK(Heard() == "LockedOn");
  PutAhead(enemy, 2, 120);
  Run(.1f);
  CHECK(marker.Find<Panel>()->position.x > 20);
  AimAt(*this, Right * 100);
  CHECK_FALSE(marker.IsActive());
  CHECK(Heard() == "");
}

TEST_CASE_FIXTURE(Duel, "no lock beeps on over the results of the match") {
  me.ActiveCarGun()->SetWeaponType(WeaponType::RPG11);
  Run(.3f);
  const SoundSource& tone = *PanelAt("Lockons").Object().At("LockingOn")->Find<SoundSource>();
  CHECK(tone.IsPlaying());
  // The lock is still building when the match ends, so the tone must be stopped by the end itself.
  End(me.team);
  Run(.3f);
  CHECK_FALSE(tone.IsPlaying());
}

TEST_CASE_FIXTURE(Duel, "an enemy's lock sounds a warning, and its missile a louder one with its distance") {
  enemy.playerLockingOnto = me;
  Run(.1f);
  CHECK(Heard() == "");  // it has no launcher
  enemy.ActiveCarGun()->SetWeaponType(WeaponType::RPG11);
  Run(.1f);
  CHECK(Heard() == "Hunted");
  FireAt(enemy, WeaponType::RPG11, me).targetPlayer = me;
  Run(.1f);
  CHECK(Heard() == "Inbound");
  const std::vector<Label*> distances = PanelAt("Hurt").Object().AllBelow<Label>();
  REQUIRE(distances.size() == 1);
  // The missile starts about 120 away and has flown for a tenth of a second.
  CHECK(std::stoi(distances[0]->Shown()) > 100);
}

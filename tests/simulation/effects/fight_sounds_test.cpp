/*
 * Runs offline fights and judges their sound, either from a recording of the mix or from the list
 * of playbacks. The Recorder is made before the match starts, since guns need a listener when they
 * are built. One case measures loudness and clipping, one compares gun and engine of a distant
 * enemy, and one counts the shots that still ring.
 */
#include <doctest/doctest.h>

#include "base/clock.h"
#include "base/random.h"
#include "bots/fight_record.h"
#include "bots/offline_player.h"
#include "catalogue/weapon.h"
#include "sound/playback.h"
#include "sound/sound.h"
#include "sound/sound_source.h"
#include "support/recorder.h"
#include "support/test_fight.h"
#include "weapons/guns/car_gun.h"
#include "weapons/guns/gun_shot.h"

// Any change to guns, maps or bots makes it another fight: some have a peak or two, or are quieter.
TEST_CASE("a fight is loud, and hardly clips") {
  TestGame match;
  Recorder recorder(match);  // guns make no sounds where nobody listened as they were built
  // Seeded before the match starts, so the random choices of its start and its bots begin from the
  // same point.
  Chance().Seed(1);
  StartMatch(match, {.map = "NEWMARS", .gamemode = Gamemode::TeamDeathmatch, .bots = 11}, Bots::Thinking);
  Player::LocalPlayer->Object().Add<OfflinePlayer>();
  const FightRecord& record = NetworkManager::Instance->Object().Add<FightRecord>();
  match.Run(20);
  const Recording fight = recorder.Record(25);
  // Samples at 1 or beyond, on either side of zero, are at full scale.
  const auto clips = [](float value) { return std::fabs(value) >= 1; };
  CAPTURE(fight.Loudness());
  CHECK(std::ranges::count_if(fight.left, clips) + std::ranges::count_if(fight.right, clips) < 10);
  CHECK(fight.Loudness() > -35);
  // Makes sure that the recording was of a real fight.
  CHECK(record.figures.shots > 50);
}

TEST_CASE("who fires 80 m away is heard by his gun sooner than by his engine") {
  TestGame match;
  const Recorder recorder(match);
  StartMatch(match, {.bots = 1});
  Player& me = SpawnForFight(match);
  Player& enemy = *me.enemyList[0];
  PutAt(enemy, {me.Object().Position() + Right * 80});
  for (const WeaponType type : {WeaponType::MachineGun, WeaponType::SCRGamut}) {
    CAPTURE(type);
    enemy.ActiveCarGun()->SetWeaponType(type);
    match.Run(1);
    // He aims away from the listener, who stands 80 to his other side.
    enemy.gunTarget = enemy.centerPosition + Right * 50;
    enemy.shooting = true;
    float gun = 0, engine = 0;
    const auto listen = [&] {
      for (const Playback& one : Playback::All()) {
        if (!one.source || one.source->Object().FindAbove<Player>() != &enemy) continue;
        // A sound from below a CarGun counts as the gun's, and everything else on that robot as
        // the engine's.
        float& level = one.source->Object().FindAbove<CarGun>() ? gun : engine;
        level = std::max(level, one.heard.gain * one.sound->level);
      }
      // Never satisfied, so RunUntil goes on for its full second and both peaks cover all of it.
      return false;
    };
    match.RunUntil(listen, 1);
    enemy.shooting = false;
    CHECK(engine > 0);
    CHECK(gun > 2 * engine);
  }
}

TEST_CASE("each shot of a burst rings on, however fast it is fired") {
  TestGame match;
  const Recorder recorder(match);
  StartMatch(match, {});
  Player& me = SpawnForFight(match);
  CarGun& gun = *me.ActiveCarGun();
  match.Run(.3f);
  constexpr int Shots = 12;
  for (int shot = 0; shot < Shots; shot++) {
    gun.Shoot(
        GunShot{.firePosition = gun.MuzzlePosition(), .muzzleForward = Up, .weaponType = gun.weaponType});
    match.Run(.07f);
  }
  match.Run(.5f);
  // The first tail must still sound 12 × 0.07 + 0.5 = 1.34 s after its shot, so no later shot may
  // cut it off.
  CHECK(std::ranges::count_if(Playback::All(), [](const Playback& one) {
          return one.sound->name.starts_with("tail_") && one.IsSounding();
        }) == Shots);
}

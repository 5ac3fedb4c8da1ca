// What the master alone decides about a hit: shield and health, and whether it kills.
#include "assembly/addon_on_vehicle.h"
#include "base/clock.h"
#include "base/random.h"
#include "base/text.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "network/rooms/network_view.h"
#include "network/rooms/room_client.h"
#include "player/damage/damage_formula.h"
#include "player/score/kill_bonuses.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_notices.h"
#include "weapons/bullets/bullet.h"

namespace {
// A hit of 50 from a robot with its burner lit counts as 60, raised before shield and health share
// it.
constexpr float BurnerFactor = 1.2f, BurnTime = 2;
// Exactly 20 earns nothing, since PayAssists skips damage up to and including this.
constexpr float AssistAbove = 20;
constexpr int FamousStreak = 10, StreakStep = 5;

// The burn time is set and not added to, so a further hit from a lit burner starts the two seconds
// afresh instead of stacking them.
void SetOnFire(Player& victim, const Player& burner) {
  victim.PublishBurner(burner.playerID);
  victim.timeLastBurned = Clock::Now();
  victim.timeToBurn = BurnTime;
}

// This reads the victim's assistedDamagers, which MarkDead clears, so it has to run before the
// death is told.
void PayAssists(const Player& victim, const Player& killer) {
  for (const auto& [id, damage] : victim.assistedDamagers) {
    Player* helper = Players::Find(id);
    if (!helper || helper == &killer || helper == &victim || damage <= AssistAbove) continue;
    helper->view->Call<&Player::RpcGotKillAssist>(To::Owner, victim.playerID, damage);
    helper->AddScore(PointsForAssist());
  }
}

// The victim's streak is read for the announcement before it is set to zero at the end. Streaks of
// 10, 15, 20 and so on are announced. A robot that destroys itself gains no streak, but the end of
// its own is still told.
void CountStreaks(Player& victim, Player& killer, WeaponType weaponType) {
  const auto announce = [&](const auto&... words) {
    victim.Object().Find<RoomNotices>()->SendGlobalChatMessage(
        Text("<color=yellow>", killer.profileName, words..., "</color>"));
  };
  if (&killer != &victim) {
    killer.PublishKillstreak(killer.killstreak + 1);
    if (killer.killstreak >= FamousStreak && killer.killstreak % StreakStep == 0)
      announce(" is on a ", killer.killstreak, " killstreak!");
  }
  if (victim.killstreak >= FamousStreak)
    announce(" just ended ", victim.profileName, "'s ", victim.killstreak, " killstreak",
             weaponType == WeaponType::None ? "" : " with " + PlayerCustomizables::Get(weaponType).name);
  victim.PublishKillstreak(0);
}

// Here at once, since this kill may end the match, and its result goes by these counts.
void CountUp(const Player& robot, int& count, const char* key) {
  constexpr int Highest = 1'000'000;  // an earlier master may have written anything
  // The count is a reference, so the robot's own field changes before the publishing. A count of
  // -5 becomes 1, and 1,000,000 becomes 1,000,001, where it stays, as the next call clamps it back
  // first.
  count = std::clamp(count, 0, Highest) + 1;
  robot.Publish({{key, count}});
}

void Kill(Player& victim, Player& killer, WeaponType weaponType) {
  PayAssists(victim, killer);
  CountStreaks(victim, killer, weaponType);
  if (&killer != &victim) CountUp(killer, killer.kills, "kills");
  CountUp(victim, victim.deaths, "deaths");
  // This comes last because PlayerKilled wipes what the steps above read from the victim. A robot
  // that destroyed itself has by now gained a death but no kill.
  victim.view->Call<&Player::PlayerKilled>(To::All, killer.playerID, int(weaponType),
                                           victim.Object().Position(), false);
}
}  // namespace

float Player::ApplyDamage(Player& damager, WeaponType weaponType, const HitReport& hit, float damage) {
  // Damage from the fire itself is left out, or burning would be strengthened again and keep
  // lighting itself anew.
  if (damage > 0 && weaponType != WeaponType::VehicleFire && HasBurnerLit(damager)) {
    SetOnFire(*this, damager);
    damage *= BurnerFactor;
  }
  const auto [onHealth, onShield] = Inflict(*this, damage, GoesThroughShield(weaponType));
  // A hit that takes nothing ends here, untold to the damager, though the victim may already have
  // been set on fire above.
  if (onShield == 0 && onHealth == 0) return 0;
  PublishVitals();  // both, since what a newcomer knows of the other half may be wrong
  damager.view->Call<&Player::DamagedPlayer>(To::Owner, playerID, onHealth, onShield, int(weaponType),
                                             hit.worldHitPoint, false, hit.hitIndex);
  // The part is worn by what reached the health, so a hit that the shield takes whole leaves it as
  // it was.
  WearPart(damager, hit, onHealth);
  if (!damager.isMine && &damager != this && damage > 0) damager.SaveUpDamagePoints(onHealth + onShield);

  if (!IsAlive()) Kill(*this, damager, weaponType);
  if (!IsAlive() && weaponType == WeaponType::RAM && HasWings())
    Bullet::ExplosionDoPlayerDamage(*this, hit.worldHitPoint, weaponType, nullptr, Chance().Whole(0, 100));
  return onHealth + onShield;
}

// The master before may have gone between taking the last health and saying so.
void Player::AnnounceMissedDeath() {
  // PlayerKilled sets the news to Death, so a death already told isn't counted twice. With no last
  // damager the robot counts as its own killer, which adds a death and no kill.
  if (!IsMasterClient() || !hasSpawned || IsAlive() || news == LifeNews::Death) return;
  Kill(*this, lastDamager ? *lastDamager : *this,
       lastDamager ? enemyWeaponLastDamagedFrom : WeaponType::None);
}

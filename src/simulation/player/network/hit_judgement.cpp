/*
 * Judges reported hits by two separate questions. WhyForged asks whether a report can be true: it
 * sorts by sender, damager and weapon, runs the checks for rams or for shots, and returns a
 * reason, or null if it finds none. HitCounts asks whether a hit does harm under the rules of
 * death, teams and protection. Distances are taken where the robots were at sentAt, from the
 * positions in their RobotStream. The rate is checked last, because passing it books the hit in
 * the victim's reportedFireUntil.
 */
#include "player/network/hit_judgement.h"

#include "base/clock.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "player/damage/damage_formula.h"
#include "player/network/fire_limits.h"
#include "player/network/lag_allowance.h"
#include "player/network/robot_stream.h"
#include "robot/player.h"

namespace {
// Every robot judged here must have a RobotStream, as the result of Find is used unchecked.
Vector3 PositionAt(const Player& robot, double time) {
  return robot.Object().Find<RobotStream>()->positions.At(time);
}

bool IsWithinReach(const Player& robot, double time, Vector3 point, float reach) {
  constexpr float Slack = 15;
  return Distance(PositionAt(robot, time), point) < reach + Slack + UnseenWay(robot);
}

// One gun is in hand at a time, so all share one clock. A blast or a blow may be reported more than once.
bool KeepsRateOfHits(const Player& damager, Player& victim, const Weapon& weapon, float shareOfHit,
                     double sentAt) {
  constexpr float ForBullets = 1.3f, ForOthers = 3;
  // Guns go under None, while a weapon that isn't among the guns runs on a clock of its own. Each
  // victim keeps these apart by damager, so hitting two robots with one shot costs each only its
  // own.
  const WeaponType clock = HasAsGun(damager, weapon.weaponType()) ? WeaponType::None : weapon.weaponType();
  // Hits are turned into shots: with 8 projectiles a shot each full hit books an eighth, and all 8
  // together book one.
  return KeepsRateOfFire(victim.reportedFireUntil[{damager.playerID, clock}], weapon,
                         shareOfHit / weapon.projectilesPerShot,
                         weapon.explosive || weapon.closeRangeDamage ? ForOthers : ForBullets,
                         static_cast<float>(RoomClient::Time() - sentAt));
}

bool WereNear(const Player& one, const Player& other, double time, float gap) {
  // Half of each robot's diagonal, so that the gap counts from hull to hull. Lengths of 6 and 4
  // with a gap of 2 allow 7 between the middles, before the unseen way is added.
  const float halves = (Length(one.dimensionsCached) + Length(other.dimensionsCached)) / 2;
  return Distance(PositionAt(one, time), PositionAt(other, time)) <
         halves + gap + UnseenWay(one) + UnseenWay(other);
}

const char* WhyForgedRam(const HitReport& hit, const Player& damager, Player& victim, double sentAt) {
  constexpr float Gap = 2;
  // The sum is the speed of a head-on crash, the worst that the two could bring about.
  const float fastest = PossibleSpeed(damager) + PossibleSpeed(victim);
  if (!WereNear(damager, victim, sentAt, Gap) || !IsWithinReach(victim, sentAt, hit.worldHitPoint, 0))
    return "a ram from afar";
  // Without an amount, the weapon's curve would give one.
  if (hit.explosiveOrHitDamage == 0 ||
      hit.explosiveOrHitDamage > RamDamage(fastest, damager.flying || victim.flying))
    return "a ram at a speed that nobody had";
  return KeepsRateOfHits(damager, victim, PlayerCustomizables::Get(WeaponType::RAM), 1, sentAt)
             ? nullptr
             : "too many rams";
}

const char* WhyOutOfReach(const Weapon& weapon, const Player& damager, const Player& victim, double sentAt) {
  constexpr float LongestArm = 10, LongestFlight = 15;
  // A mine may go off long after its robot died or before it has come back, so neither check on
  // the damager's life applies.
  const bool outlastsLives = weapon.weaponType() == WeaponType::Mine;
  if (damager.IsAlive() && !damager.visible && !outlastsLives)
    return "a hit from a robot that hasn't arrived";
  if (!damager.IsAlive() && Clock::Since(damager.timeLastKilled) > LongestFlight && !outlastsLives)
    return "a hit from a robot that is long dead";
  // A beam of 30 without a blast may reach 40 from hull to hull.
  const float reach = LongestArm + weapon.beamMaxLength + weapon.explosionRadius;
  // Only blows and beams strike from where the robot is. A projectile may have come a long way, so
  // its distance isn't judged.
  return (weapon.beam || weapon.closeRangeDamage) && !WereNear(damager, victim, sentAt, reach)
             ? "a blow or a beam from afar"
             : nullptr;
}

const char* WhyForgedShot(const HitReport& hit, const Player& damager, Player& victim, double sentAt) {
  constexpr float Leniency = 1.5f;  // punches come with their robot's factors
  constexpr float CheapestBlast = 0.5f, CheapestBlow = 0.1f;
  const Weapon& weapon = PlayerCustomizables::Get(hit.weaponType);
  // The largest of the three, as a weapon may do its harm in any of these ways.
  const float fullHit =
      std::max({weapon.directHitDamage, weapon.maxExplosiveDamage, weapon.damageCurve.At(0)});
  const bool bringsAmount = hit.explosiveOrHitDamage > 0 && (weapon.explosive || weapon.closeRangeDamage);
  // An amount counts only for blasts and blows; other hits are taken as one full hit. Against a
  // full hit of 100, a reported 150 gives 1.5 and just passes, and 160 is refused.
  const float share = bringsAmount ? hit.explosiveOrHitDamage / fullHit : 1;
  // No game reports it, and it would hurt the damager's own side.
  if (hit.weaponType == WeaponType::RobotExplosion) return "the blast of a robot";
  if (!Carries(damager, hit.weaponType)) return "a hit with a weapon that the robot doesn't carry";
  if (share > Leniency) return "a hit that is too strong for its weapon";
  if (!IsWithinReach(victim, sentAt, hit.worldHitPoint, weapon.explosionRadius))
    return "a hit far from its victim";
  if (const char* why = WhyOutOfReach(weapon, damager, victim, sentAt)) return why;
  // The faintest hit pushes as hard as a full one, so none comes free.
  const float cost = std::max(share, weapon.explosive ? CheapestBlast : CheapestBlow);
  return KeepsRateOfHits(damager, victim, weapon, cost, sentAt) ? nullptr : "more hits than its weapon fires";
}

// Three separate grounds: the first second after a respawn, not having moved since, and the force
// field.
bool IsProtected(const Player& robot) {
  constexpr float SpawnGrace = 1;
  return Clock::Since(robot.timeLastRespawned) < SpawnGrace || !robot.movedSinceSpawned ||
         robot.forceFieldActive;
}

// Fire and what is already in the air outlast their robot, and an aircraft that crashes takes others along.
bool HurtsAfterDeath(const Weapon& weapon, const Player& damager) {
  constexpr float CrashLasts = 1;
  // Wings only; a robot with a rotor has no such second after its death.
  const bool isCrashing = damager.HasWings() && Clock::Since(damager.timeLastKilled) < CrashLasts;
  return weapon.explosive || weapon.weaponType() == WeaponType::VehicleFire ||
         (weapon.weaponType() == WeaponType::RAM && isCrashing);
}
}  // namespace

const char* WhyForged(const HitReport& hit, int sender, const Player& damager, Player& victim,
                      double sentAt) {
  using enum WeaponType;
  const bool isFromVictim = sender == victim.playerID, isFromDamager = sender == damager.playerID;
  // Comes before the sorting by sender, so it binds reports about oneself as well.
  if (hit.explosiveOrHitDamage < 0) return "a hit of less than nothing";
  // Anybody may wreck their own robot, but not make the master count scratches all the time.
  constexpr float ShareOfRam = 0.6f;
  // Each costs 0.6 of a ram, booked with the victim as its own damager and so apart from the rams
  // of others.
  if (isFromVictim && (hit.weaponType == None || (isFromDamager && hit.weaponType == RAM)))
    return KeepsRateOfHits(victim, victim, PlayerCustomizables::Get(RAM), ShareOfRam, sentAt)
               ? nullptr
               : "too many hits on itself";
  // Either of the two robots may report a ram. Any other weapon is accepted from the damager
  // alone.
  if (hit.weaponType == RAM && (isFromVictim || isFromDamager))
    return WhyForgedRam(hit, damager, victim, sentAt);
  if (!isFromDamager) return "a hit in another's name";
  if (hit.weaponType == None) return "a hit without a weapon";
  return WhyForgedShot(hit, damager, victim, sentAt);
}

// Looks only at the rules of the match and books nothing, so it may be asked repeatedly.
bool HitCounts(const HitReport& hit, float damage, const Player& damager, const Player& victim) {
  using enum WeaponType;
  const Weapon& weapon = PlayerCustomizables::Get(hit.weaponType);
  if (!victim.IsAlive()) return false;
  // Stands before the test for disabled shooting, so a robot can end itself even then.
  if (hit.weaponType == None) return true;  // it ends by itself, whomever it blames
  if (MatchManager::ShootingDisabled()) return false;
  if (!damager.IsAlive() && !HurtsAfterDeath(weapon, damager)) return false;
  if (&damager == &victim)
    return weapon.explosive || hit.weaponType == RAM || hit.weaponType == SelfDestruct ||
           hit.weaponType == Shredder || hit.weaponType == Spinner;
  // Nobody rams from where nobody can answer.
  if (hit.weaponType == RAM && IsProtected(damager)) return false;
  // Robots without a team aren't friends of each other, though their team is equal.
  const bool isFriendly = victim.team != NoTeam && victim.SameTeamAs(damager);
  // Negative damage counts only among friends and positive only against others, save for the blast
  // of a robot, which hurts both. A protected victim gets neither.
  return !IsProtected(victim) && (damage < 0 ? isFriendly : !isFriendly || hit.weaponType == RobotExplosion);
}

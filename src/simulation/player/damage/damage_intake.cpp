// A hit is reported to all. Every machine works out the
// same damage and shows it; the master alone applies it.
#include "assembly/customizable_body.h"
#include "assembly/small_behaviours.h"
#include "base/clock.h"
#include "base/easing.h"
#include "base/log.h"
#include "base/random.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "core/session.h"
#include "effects/particle_systems_manager.h"
#include "language/language_manager.h"
#include "locomotion/first_person_movement.h"
#include "network/rooms/network_view.h"
#include "objects/per_game.h"
#include "objects/scene.h"
#include "physics/rigid_body.h"
#include "picture/particles.h"
#include "player/damage/damage_formula.h"
#include "player/network/hit_judgement.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "weapons/bullets/bullet.h"
#include "weapons/guns/car_gun.h"

namespace {
// An index without a part is no error: the result is null, and each caller decides what a hit on
// no particular part means.
const PlayerPartCollider* PartAt(const Player& robot, int index) {
  const auto found = robot.playerPartColliders.find(index);
  return found == robot.playerPartColliders.end() ? nullptr : found->second.Get();
}

// Gathers what the formula needs from both robots and the settings, and changes neither of them.
// The result can therefore still be turned down by the caller. A hit on no known part counts with
// factors of 1.
RobotHit Assess(const HitReport& hit, Player& damager, Player& victim) {
  const GameGeneralSettings& general = GameSettings::General();
  const PlayerPartCollider* part = PartAt(victim, hit.hitIndex);
  const float partFactor = part ? part->totalDamageMultiplier : 1;
  const float kindFactor = part ? PlayerPartStats::Current().GetPartInfo(part->partType).damageMultiplier : 1;
  const Attacker attacker{
      .position = damager.Object().Position(),
      .damageMultiplier = damager.DamageMultiplier(),
      .nonExplosiveMultiplier = damager.bodyClassCustomizationStatsChange.nonExplosiveDamageMultiplier *
                                damager.movement->nonExplosiveDamageMultiplier,
      .explosiveMultiplier = damager.movement->explosiveDamageMultiplier};
  const Target target{.isAircraft = victim.IsAircraft(),
                      .isSpared = victim.isMine && Session::Current().inTutorial,
                      .partMultiplier = partFactor * kindFactor};
  // The setting says how much of the distance is forgiven: at 0.25 the remaining 0.75 counts.
  // Where the rules switch dropoff off, the 0 makes range irrelevant.
  const DamageRules rules{.dropoff = PlayerCustomizables::Rules().damageDropoff
                                         ? 1 - Clamp01(general.damageDropoffMoveToZeroPercentage)
                                         : 0,
                          .angleSignificance = general.applyDamageWithDotFactor};
  const Weapon& weapon = PlayerCustomizables::Get(hit.weaponType);
  const auto [damage, angleFactor] = DamageOf(hit, weapon, attacker, target, rules);
  return {victim, damager, hit, damage, partFactor, angleFactor, IsSplash(hit, weapon)};
}

// Only the machine that simulates the victim moves it; the others leave its motion alone, or the
// push would be given more than once. Rams add no push here.
void Push(const RobotHit& blow) {
  constexpr float SpeedPerBlastDamage = 0.1f, SpinPerForce = 1 / 40.f;
  const HitReport& hit = blow.hit;
  if (!blow.victim.IsSimulatedHere() || hit.weaponType == WeaponType::RAM) return;
  const Weapon& weapon = PlayerCustomizables::Get(hit.weaponType);
  RigidBody& body = *blow.victim.rigidbody;
  // The lift does not end the method: the blast or the twist below is still added to it.
  if (hit.weaponType == WeaponType::SonicBoom) {
    blow.victim.timeLastDidVerticalMovement = Clock::Now();
    body.Push(Up * weapon.hitForce, PushKind::VelocityChange);
  }
  if (weapon.explosive) {
    // The speed comes from the weapon's greatest blast damage, not from the damage of this hit:
    // 100 gives a speed of 10.
    const float speed = weapon.maxExplosiveDamage * SpeedPerBlastDamage;
    // What stands on its feet would hold out against a push of its body alone.
    const Vector3 way = blow.victim.centerPosition - hit.worldHitPoint;
    if (blow.victim.HasLegs())
      blow.victim.fpsMovement->AddVelocity(Unit(way) *
                                           (speed * ShareOf(Length(way), weapon.explosionRadius, 0)));
    return body.Blast(speed, hit.worldHitPoint, weapon.explosionRadius, 0, PushKind::VelocityChange);
  }
  const Vector3 way = hit.worldHitPoint - blow.damager.ActiveCarGun()->Object().Position();
  // The axis is level and at right angles to the line from gun to hit, so the body rocks along the
  // line of fire. A hit force of 20 gives a spin of 0.5.
  body.Twist(Unit(Cross(Up, way)) * (-weapon.hitForce * SpinPerForce), PushKind::VelocityChange);
}

void DelayRegeneration(Player& victim, float damage) {
  const float added = GameSettings::General().damageVsRegenDelayAdd.At(damage);
  victim.timeLastDamaged = Clock::Now();
  // Waits add up from hit to hit, but no further than the movement's own delay: with 4 seconds
  // left, 2 added and a limit of 5, the wait becomes 5.
  victim.timeUntilRegen = Clamp(victim.timeUntilRegen + added, 0, victim.movement->healthRegenDelay);
  victim.timeUntilShieldRegen = Clamp(victim.timeUntilRegen + added, 0, victim.movement->shieldRegenDelay);
}

// Keeps one entry for each pair of damager and weapon, and adds later hits to it. It must run
// before the damage is applied, since it reckons with the victim's health and shield as they were
// before the hit.
void AddToDamagesReceived(const RobotHit& blow) {
  const WeaponType weaponType = blow.hit.weaponType;
  if (weaponType == WeaponType::None) return;  // it has given up, and only names whom it blames
  std::vector<DamageReceived>& all = blow.victim.damagesReceived;
  auto entry = std::ranges::find_if(all, [&](const DamageReceived& one) {
    return one.damager == &blow.damager && one.weaponType == weaponType;
  });
  if (entry == all.end()) entry = all.insert(entry, {blow.damager, weaponType});
  // The hit is tried on a copy of the vitals, so the victim itself stays unhurt here; the real
  // loss comes later in Take.
  Vitals tried = blow.victim;
  const auto [onHealth, onShield] = Inflict(tried, blow.damage, GoesThroughShield(weaponType));
  // Health beyond what was left does not count: a hit worth 100 on a robot with 40 health and no
  // shield adds 40.
  entry->damage += std::min(onHealth, blow.victim.health) + onShield;
}

// Notes everything about the hit that later steps or a later death may ask for. What comes before
// the test for self-inflicted hits holds for any wound; what follows it needs another robot as the
// cause.
void RememberWound(const RobotHit& blow, Vector3 localHitPoint) {
  constexpr float ChanceToBlowUp = 0.02f;
  Player &victim = blow.victim, &damager = blow.damager;
  DelayRegeneration(victim, blow.damage);
  victim.lastLocalHitPoint = localHitPoint;
  victim.killstreakBeforeDeathCached = std::max(victim.killstreakBeforeDeathCached, victim.killstreak);
  if (victim.flying || Chance().Real() < ChanceToBlowUp) victim.willBlowUp = true;
  if (const PlayerPartCollider* part = PartAt(victim, blow.hit.hitIndex);
      part && (part->partType == PartType::Wheel || part->partType == PartType::Legs))
    victim.timeLastWheelsGotHit = Clock::Now();
  // A wound of one's own making must not replace the last damager, since BlameFor looks there for
  // whoever drove the victim to it.
  if (&damager == &victim) return;
  AddToDamagesReceived(blow);
  victim.lastDamager = damager;
  victim.enemyWeaponLastDamagedFrom = blow.hit.weaponType;
  victim.timeLastDamagedByAnEnemy = damager.timeLastDamagedAnEnemy = Clock::Now();
  damager.playerLastDamaged = victim;
}

// The machine that flew the shot has shown it already. Here it goes where the victim is drawn.
void ShowImpact(const RobotHit& blow, Vector3 localHitPoint) {
  Player& victim = blow.victim;
  const HitReport& hit = blow.hit;
  const Weapon& weapon = PlayerCustomizables::Get(hit.weaponType);
  if (blow.damager.IsSimulatedHere() || hit.weaponType == WeaponType::VehicleFire) return;
  if (weapon.explosive) {
    // Only a direct hit ends the copy of the shot at the victim. A blast beside it leaves the copy
    // to go on.
    if (!blow.isSplash) Bullet::EndCopy(blow.damager, hit.shotID, victim.Object().ToWorld(localHitPoint));
    return;
  }
  if (!victim.renderersShown || !victim.inCameraView) return;
  const std::pair shot{blow.damager.playerID, hit.shotID};
  // Pellets of one shot arrive as separate hits with the same shotID, and only the first is shown.
  // The pair includes the shooter, because the number alone might match another robot's shot. The
  // exchange comes first in the test, so the shot is remembered for weapons with a single
  // projectile as well.
  if (std::exchange(victim.lastShotShown, shot) == shot && weapon.projectilesPerShot > 1) return;
  Bullet::PlayerHitAnotherPlayer(blow.damager, victim, hit.weaponType, victim.Object().ToWorld(localHitPoint),
                                 hit.worldHitNormal, blow.damage, victim.isMine);
}

// A ring of 16 glows for the whole game: the 17th hit takes the slot of the first.
struct Dents {
  std::array<Ref<FollowFakeChild>, 16> all;
  size_t next = 0;
};

// The oldest glow, used anew.
FollowFakeChild& NextDent() {
  Dents& dents = PerGame<Dents>();
  Ref<FollowFakeChild>& dent = dents.all[dents.next++ % dents.all.size()];
  // A slot is empty until first used, and can be again if its object has gone; then a new glow is
  // made in its place.
  if (dent) return *dent;
  SceneObject& object = Scenes::Active().Add("HitIndicatorEffect");
  object.Add<Particles>([](Particles& glow) {
    glow.effect = EffectFacts::OfKind(int(ParticleSystemType::HitIndicatorEffect))->name;
    glow.playsAtOnce = glow.isOnFloor = false;
  });
  dent = object.Add<FollowFakeChild>();
  return *dent;
}

// Leaves a glow on the hull where the shot landed. It needs a known part and a surface direction
// to face, so hits without either show nothing, and neither do hits on legs.
void ShowToShooter(const RobotHit& blow) {
  const HitReport& hit = blow.hit;
  const PlayerPartCollider* part = PartAt(blow.victim, hit.hitIndex);
  if (!part || part->partType == PartType::Legs || hit.worldHitNormal == Vector3{}) return;
  if (!ParticleSystemsManager::HasAudience()) return;
  SceneObject& hull = blow.victim.customizableBody->Object();
  FollowFakeChild& dent = NextDent();
  dent.Object().MoveTo({hit.worldHitPoint, Along(hit.worldHitNormal)});
  // The point is stored in the hull's own space, so the glow stays on the same spot while the
  // robot drives and turns.
  dent.Follow(hull, hull.ToLocal(hit.worldHitPoint));
  dent.Object().Find<Particles>()->Play();
  std::vector<Ref<FollowFakeChild>>& dents = blow.victim.hitIndicatorEffectsList;
  // Since glows are used anew, this one may already be on the victim's list, and it must not be
  // entered twice.
  if (!std::ranges::count(dents, &dent, &Ref<FollowFakeChild>::Get)) dents.push_back(dent);
}

void RewardShooter(const RobotHit& blow) {
  constexpr int ForHealing = 4, ForStoppedRegen = 10;
  constexpr float NearlyWhole = 99;
  // Healing pays only while the victim is below 99 percent, so topping up a robot that is all but
  // whole earns nothing. It is asked before the damage is applied, so the healing itself does not
  // spoil the test.
  if (blow.damage < 0 && blow.victim.HealthPercentage() < NearlyWhole)
    blow.damager.AwardPoints({Translate("HEALING"), ForHealing});
  // The exchange clears the flag, so only the first harmful hit after a regeneration is paid. A
  // heal fails the test before it and leaves the flag standing.
  if (blow.damage > 0 && std::exchange(blow.victim.didRegenAtLastChance, false))
    blow.damager.AwardPoints({Translate("REGEN STOPPED"), ForStoppedRegen});
}

// Who is held to account for a hit, and with which weapon, where that may differ from what the hit
// itself says.
struct Blame {
  Player& damager;
  WeaponType weaponType;
};

// Who crashes or gives up while fleeing was driven to it.
Blame BlameFor(const RobotHit& blow) {
  constexpr float ChaseLasts = 10;
  const Player& victim = blow.victim;
  // Applies only to a ram or a surrender that the victim brought on itself. If an enemy hit it 6
  // seconds ago in this life, that enemy and its weapon get the blame; after 10 seconds, or after
  // a respawn, the victim bears it alone.
  const bool isOwnEnd = (blow.hit.weaponType == WeaponType::RAM || blow.hit.weaponType == WeaponType::None) &&
                        &blow.damager == &victim;
  const bool isChased = victim.lastDamager && victim.timeLastDamagedByAnEnemy > victim.timeLastRespawned &&
                        Clock::Since(victim.timeLastDamagedByAnEnemy) < ChaseLasts;
  if (isOwnEnd && isChased) return {*victim.lastDamager, victim.enemyWeaponLastDamagedFrom};
  return {blow.damager, blow.hit.weaponType};
}

// Carries out an accepted hit on this machine. Push, records, effects and rewards come before
// ApplyDamage, so they see the victim as it was before the loss, and RememberWound has set the
// last damager by the time BlameFor asks for it.
void Take(const RobotHit& blow, Vector3 localHitPoint) {
  Player &victim = blow.victim, &damager = blow.damager;
  // Which ends its protection. What an addon sends up or leaves behind may still hit in the next life.
  if (PlayerCustomizables::Get(blow.hit.weaponType).enabledForUse) damager.movedSinceSpawned = true;
  Push(blow);
  // A healer is not to blame for the crash that follows.
  if (blow.damage >= 0) {
    RememberWound(blow, localHitPoint);
    ShowImpact(blow, localHitPoint);
  }
  if (&damager != &victim) {
    if (damager.isMine) ShowToShooter(blow);
    RewardShooter(blow);
  }
  Player::gotHit.Raise(blow);

  const Blame blame = BlameFor(blow);
  // On the master, what counts is the amount that ApplyDamage returns; elsewhere nothing is
  // applied, so the computed damage stands in for the assist count. Heals are not above 0 and add
  // no assist.
  const float landed = IsMasterClient()
                           ? victim.ApplyDamage(blame.damager, blame.weaponType, blow.hit, blow.damage)
                           : blow.damage;
  // Every machine keeps count, since any may be the master by the time of the kill.
  if (landed > 0 && victim.IsAlive()) victim.assistedDamagers[blame.damager.playerID] += landed;
}
}  // namespace

// Only sends the report; nothing changes until PlayerGotHitByPlayer runs, here as on the other
// machines. The hit point goes along twice: in world space for the reckoning, and in the victim's
// space for showing it where each machine draws that robot. Outside a room the call does nothing.
void Player::GotHit(Player& damager, const HitReport& hit) {
  if (!IsInRoom()) return;
  view->Call<&Player::PlayerGotHitByPlayer>(
      To::All, damager.playerID, playerID, hit.hitIndex, int(hit.weaponType), hit.worldHitPoint,
      Object().ToLocal(hit.worldHitPoint), hit.explosiveOrHitDamage, hit.damageAroundPart, hit.shotID,
      hit.bulletStartPosition, hit.worldHitNormal);
}

// Receives a report and lets it through in stages: first the plain values, then the robots
// involved, then the rules that need the computed damage. Nothing on the victim is changed before
// Take, so a return at any stage leaves it as it was.
void Player::PlayerGotHitByPlayer(int damagerID, int damagedPlayerID, int hitIndex, int weaponType,
                                  Vector3 worldHitPoint, Vector3 localHitPoint, float explosiveOrHitDamage,
                                  bool damageAroundPart, int shotID, Vector3 bulletStartPosition,
                                  Vector3 worldHitNormal) {
  if (playerID < 0) return;                   // it has only just come here, and its owner isn't known yet
  constexpr float FarthestFromOrigin = 1e5f;  // squares of such lengths are still numbers
  const CallOrigin origin = NetworkView::Caller();
  const auto drop = [&](const char* why) { Log::WarnOnce("dropped from member ", origin.sender, ": ", why); };
  const std::optional<WeaponType> weapon = EnumeratorOf<WeaponType>(weaponType);
  if (!weapon || damagedPlayerID != playerID) return drop("a hit with no such weapon or victim");
  // Written as a negated comparison on purpose of its effect: a length that is not a number fails
  // every comparison, so it is refused along with those that are too great.
  for (const Vector3 vector : {worldHitPoint, localHitPoint, bulletStartPosition, worldHitNormal})
    if (!(Length(vector) < FarthestFromOrigin)) return drop("a hit outside the world");
  Player* damager = Players::Find(damagerID);
  // A robot that ends by itself may blame another, but each machine goes by whom it saw hurt it last.
  if (*weapon == WeaponType::None && damager != this)
    damager = lastDamager && !SameTeamAs(*lastDamager) ? lastDamager.Get() : this;
  if (!damager || Players::Find(playerID) != this) return;

  const HitReport hit{.weaponType = *weapon,
                      .hitIndex = hitIndex,
                      .worldHitPoint = worldHitPoint,
                      .worldHitNormal = worldHitNormal,
                      .bulletStartPosition = bulletStartPosition,
                      .explosiveOrHitDamage = explosiveOrHitDamage,
                      .damageAroundPart = damageAroundPart,
                      .shotID = shotID};
  const RobotHit blow = Assess(hit, *damager, *this);
  // The damage is an argument here, which is why Assess has to come first. A hit that does not
  // count is dropped without a word, while one refused below leaves a warning with the reason.
  if (!HitCounts(hit, blow.damage, *damager, *this)) return;
  if (const char* why =
          origin.wasMaster ? nullptr : WhyForged(hit, origin.sender, *damager, *this, origin.sentAt))
    return drop(why);
  Take(blow, localHitPoint);
}

// With no damager on record the robot blames itself. The name sent is only a proposal for a report
// without a weapon, as each receiver then puts in its own record.
void Player::SelfDestruct() {
  GiveUp(lastDamager ? *lastDamager : *this);
}

void Player::GiveUp(Player& blamed) {
  constexpr float Deadly = 99999;
  const HitReport hit{
      .worldHitPoint = Object().Position(), .explosiveOrHitDamage = Deadly, .damageAroundPart = true};
  // The first may only take the shield.
  GotHit(blamed, hit);
  // With a shield of 50, the first report empties it and leaves the health whole, as Inflict
  // spares health while a shield stands. The second finds no shield and takes the health.
  GotHit(blamed, hit);
}

/*
 * Turns one request into a salvo of twelve shells. UseAirstrike starts or ends the aiming; while
 * it lasts, Update draws the path from the crosshair and waits for a fresh press of the trigger,
 * which stores the target and spends the strike. Fire then drops one shell at a time and sets its
 * own timer until shotsLeft runs out.
 */
#include "addons/airstrike.h"

#include "addons/throw_path.h"
#include "base/random.h"
#include "camera/aim_ray.h"
#include "match/match_manager.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "tuning/gamemodes.h"
#include "weapons/guns/gun_shot.h"

COMPONENT(Airstrike);

void Airstrike::Created() {
  Instance = *this;
  // Whoever wrecks the own robot gets none for it, or one strike after the other would win a level.
  Player::died.Subscribe(*this, [this](const Death& death) {
    if (death.victim.isMine && death.killer != &death.victim) isSpent = false;
  });
}

bool Airstrike::IsOffered() const {
  const Player* robot = Player::LocalPlayer;
  const MatchManager* match = MatchManager::Instance;
  return !isSpent && robot && robot->IsAlive() && match && !match->matchFinished &&
         Gamemodes::CurrentGamemode().cooperative;
}

void Airstrike::UseAirstrike() {
  if (isAiming) return StopAiming();
  isAiming = IsOffered();
  // A trigger already held at this moment doesn't choose the target; it has to be let go once
  // first.
  isGunStillFiring = isAiming && Player::LocalPlayer->shooting;
}

void Airstrike::StopAiming() {
  if (std::exchange(isAiming, false)) ThrowPath::Hide();
}

// A straight line to what the crosshair covers.
void Airstrike::Update() {
  constexpr float Ahead = 3, Speed = 1500, Breadth = 6, UntilFirst = 1;
  constexpr int Shells = 12;
  if (!isAiming) return;
  if (!IsOffered()) return StopAiming();  // its robot died, or left with the match
  const Ray view = CrosshairRay();
  ThrowPath& path = ThrowPath::Current();
  path.gravityMultiplier = 0;
  path.sphereScale = Breadth;
  path.origin = view.At(Ahead);
  path.velocity = view.direction * Speed;
  path.Show();
  const std::optional<Vector3> end = path.EndPoint();
  isGunStillFiring = isGunStillFiring && Player::LocalPlayer->shooting;
  if (!Player::LocalPlayer->shooting || isGunStillFiring || !end) return;
  target = *end;
  isSpent = true;
  shotsLeft = Shells;
  StopAiming();
  After(UntilFirst, &Airstrike::Fire);
}

void Airstrike::Fire() {
  constexpr float Height = 200, Scatter = 20, Spread = 2;
  constexpr int Seeds = 1000;
  Player* robot = Player::LocalPlayer;
  // Without a local robot no new timer is set, so the rest of the salvo is dropped.
  if (!robot) return;
  robot->FireExplosive(0, {.firePosition = target + Up * Height + Chance().InSphere() * Scatter,
                           .muzzleForward = -Up,
                           .weaponType = WeaponType::Airstrike,
                           .randomSeed = Chance().Whole(0, Seeds),
                           .spread = Spread});
  // Twelve shells have eleven gaps, so the last comes about 2.2 to 5.5 seconds after the first.
  if (--shotsLeft > 0) After(Chance().Real(.2f, .5f), &Airstrike::Fire);
}

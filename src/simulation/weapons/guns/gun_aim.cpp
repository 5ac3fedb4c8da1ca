// The turret turns towards the robot's target, and each gun on it pitches.
#include "assembly/customizable_turret.h"
#include "base/clock.h"
#include "base/easing.h"
#include "camera/free_spectator.h"
#include "catalogue/body.h"
#include "catalogue/turret.h"
#include "catalogue/weapon.h"
#include "locomotion/headings.h"
#include "robot/player.h"
#include "room/players.h"
#include "weapons/guns/car_gun.h"
#include "weapons/guns/gun_look.h"

namespace {
// Undoing the parent's rotation gives a yaw relative to the hull, the same frame as the turret's
// local rotation that it is compared with. Straight ahead (0, 0, 1) is 0 degrees, and (1, 0, 1) is
// 45.
float YawTo(const SceneObject& turret, Vector3 target) {
  const Vector3 way = Inverse(turret.Parent()->WorldRotation()) * (target - turret.Position());
  return std::atan2(way.x, way.z) * DegreesPerRadian;
}

// Negated because a turn about Right counts upwards as negative: a target at (0, 1, 1) in the
// mount's space gives -45. The result depends on where the mount points now, so the turret has to
// be turned first.
float PitchTo(const SceneObject& mount, Vector3 target) {
  const Vector3 way = Inverse(mount.World()) * target;
  return -std::atan2(way.y, std::hypot(way.x, way.z)) * DegreesPerRadian;
}

float TopTurnSpeed(const Player& robot) {
  return robot.turret->maxRotationSpeed * robot.statsChange.turretMaxSpeedMultiplier;
}
}  // namespace

// None for a robot that has never been given a target: its turret stays as it was put.
std::optional<Vector3> CarGun::AimPoint() const {
  constexpr float FarAhead = 1000;
  // A fixed gun takes a point 1000 ahead of its robot, so the same yaw and pitch code below serves
  // it too.
  if (!weapon->canRotate) return Object().Position() + player->Object().Ahead() * FarAhead;
  // The zero vector stands for no target.
  if (player->gunTarget == Vector3{}) return {};
  return player->gunTarget;
}

// The turrets of others turn less often the less there is to see of it. Whoever fires needs each frame.
float CarGun::UpdateInterval() const {
  // Zero means each frame. For a distant robot the share of the way from 50 to 300 scales the
  // longest wait, so a share of one half gives .06 seconds.
  constexpr float Unseen = .5f, Longest = .12f, SmoothUpTo = 50, SlowestFrom = 300;
  if (player->isMine || player->isCustomizationPlayer || player->shooting || shotsOwed > 0) return 0;
  if (!player->inCameraView || !player->renderersShown) return Unseen;
  if (FreeSpectator::Spectating() || player == Players::ClosestOrFocusPlayer()) return 0;
  return Longest * ShareOf(player->distanceFromCamera, SmoothUpTo, SlowestFrom);
}

// The order matters: the turret yaws first, pitch is then measured from the mount that it carries,
// and PlaceModel comes last to use the new pitch. A call that comes before the interval is over
// leaves everything as it was.
void CarGun::UpdateRotation() {
  constexpr float RecoilRate = 25, RemoteRate = 15, LongestStep = .5f;
  const float interval = UpdateInterval();
  if (Clock::Since(timeLastUpdated) < interval) return;
  // A gun that skips frames makes up for them here, so after a wait of .12 seconds it turns by .12
  // seconds' worth. The cap keeps a long unseen turret from taking one huge step.
  const float seconds =
      interval > 0 ? std::min(Clock::Since(timeLastUpdated), LongestStep) : Clock::FrameTime();
  timeLastUpdated = Clock::Now();
  // While the recoil waits for HandRecoilToLook it must stand still, or the view would receive
  // less than the kick had shown.
  if (!isRecoilForLook) recoilAnglesVisual = Damp(recoilAnglesVisual, recoilAngles, RecoilRate, seconds);
  if (IsControlledByPilot()) HoldTurretInSights();

  const std::optional<Vector3> target = AimPoint();
  if (target && player->activeTurret && (player->IsAlive() || player->isCustomizationPlayer)) {
    if (IsActiveGun()) UpdateTurretRotation(*target, seconds);
    if (player->customizableTurret) player->customizableTurret->Nod(*this, *target, seconds);
    const float goal = PitchTo(Object(), *target);
    const float speed = (player->HasLegs() ? .3f : .4f) * TopTurnSpeed(*player);
    // A punching gun snaps to its goal, the player's own turns at a limited speed, and those of
    // others ease in. With legs and a top speed of 100, the limit is 30 degrees a second, or 3
    // degrees in a tenth of a second.
    pitch = weapon->punch    ? goal
            : player->isMine ? Toward(pitch, goal, speed * seconds)
                             : Damp(pitch, goal, RemoteRate, seconds);
  }
  // Runs even with no target, since lowering and kick still have to show.
  PlaceModel();
}

void CarGun::UpdateTurretRotation(Vector3 target, float seconds) {
  constexpr float PunchRate = 20, SnapsAfterRespawn = .1f;
  SceneObject& turret = *player->activeTurret;
  const float goal = YawTo(turret, target);
  // It keeps its aim while the hull turns below it. A walker's would swing it far past the enemy.
  const Rotation hull = turret.Parent()->WorldRotation();
  // The exchange stores the hull's present rotation and hands back the one from the last call, so
  // the product is the hull's turn in between. If the hull turned by 5 degrees, 5 are taken off
  // the local yaw and the turret keeps its heading in the world.
  const float carried = HeadingOf(Inverse(std::exchange(player->hullUnderTurret, hull)) * hull);
  float yaw = EulerOf(turret.local.rotation).y - carried;
  if (player->isMine && Clock::Since(player->timeLastRespawned) < SnapsAfterRespawn)
    yaw = goal;
  else if (weapon->punch)
    yaw = DampAngle(yaw, goal, PunchRate, seconds);
  else
    yaw = SpringAngle(yaw, goal, currentTurretRotationSpeed, player->turret->turretRotationSmoothTime,
                      seconds, TopTurnSpeed(*player));
  turret.local.rotation = About(Up, yaw);
  // What is still missing after this step, brought into the normal range of angles so that a
  // turret just across the seam does not seem a full circle off.
  currentTurretDeltaFromCorrect = NormalizeAngle(yaw - goal);
}

// The camera sits on the turret then, and would bob with every step.
void CarGun::HoldTurretInSights() {
  SceneObject* turret = player->activeTurret;
  if (!turret) return;
  const bool isHeld = IsActiveGun() && player->aiming && player->HasLegs() && !player->InCrouchTransition();
  if (isHeld) {
    // The first held frame remembers the turret's place in the robot's own space. Later frames put
    // it back there by way of the world, whatever its moving parent does.
    if (!turretPlayerPosition) turretPlayerPosition = player->Object().ToLocal(turret->Position());
    turret->local.position = turret->Parent()->ToLocal(player->Object().ToWorld(*turretPlayerPosition));
  } else if (std::exchange(turretPlayerPosition, {})) {
    // The exchange empties the remembered place, so the default is restored once, on the first
    // frame after the hold ends.
    turret->local.position = player->activeTurretDefaultPosition;
  }
}

// Some bodies keep but one gun up, and take that in to reload it.
void CarGun::RaiseOrLower() {
  // Going down the full .5 at speed 2 takes a quarter of a second, coming up at 10 a twentieth.
  constexpr float Lowest = .5f, Speed = 10, LoweringSpeed = 2;
  const bool isWanted = !player->body->switchesWeapons || (IsActiveGun() && !recharging);
  lowered = Toward(lowered, isWanted ? 0 : Lowest, (isWanted ? Speed : LoweringSpeed) * Clock::FrameTime());
  // The exact test against zero relies on Toward landing on its goal and not merely nearing it.
  gunReadyToAim = !player->body->switchesWeapons || (IsActiveGun() && lowered == 0);
}

void CarGun::PlaceModel() {
  const CustomPlacement& rest = Placement();
  const bool turretNods = player->customizableTurret && player->customizableTurret->HasXAxisRot();
  // The lowering is divided by the scale to become local units: .5 at a scale of 2 is .25 here.
  const Vector3 place = rest.offset - Up * (lowered / Object().WorldScale().y);
  // The kick stands to the right of the pitch, so it pushes along the pitched barrel, and the
  // model's own angle offset comes last. A nodding turret gets neither pitch nor kick from here.
  spawnedObject->local = Pose{place, About(Right, turretNods ? 0 : pitch)} *
                         (look && !turretNods ? look->Kick() : Origin) * Pose{{}, Euler(rest.angleOffset)};
}

// Tells where the muzzle will be once the gun has finished turning: it poses turret and model on
// the target, reads the muzzle, and puts both back before anyone else sees them.
Vector3 CarGun::GetFutureMuzzlePosition() {
  const std::optional<Vector3> target = AimPoint();
  if (!target || !player->activeTurret || !weaponObject) return MuzzlePosition();
  SceneObject& turret = *player->activeTurret;
  const Rotation turned = std::exchange(turret.local.rotation, About(Up, YawTo(turret, *target)));
  // Must follow the turret's turn, because PitchTo reads the mount's world pose.
  const Rotation pitched =
      std::exchange(spawnedObject->local.rotation,
                    About(Right, PitchTo(Object(), *target)) * Euler(Placement().angleOffset));
  const Vector3 muzzle = MuzzlePosition();
  turret.local.rotation = turned;
  spawnedObject->local.rotation = pitched;
  return muzzle;
}

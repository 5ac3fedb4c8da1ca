// What it means when a robot runs into something: a ram, a knock
// that hurts, sparks and noise. Damage is only reported here.
#include "base/clock.h"
#include "base/easing.h"
#include "camera/car_smooth_follow.h"
#include "core/session.h"
#include "effects/particle_systems_manager.h"
#include "effects/sound_player.h"
#include "objects/component_entry.h"
#include "objects/layers.h"
#include "physics/collider.h"
#include "physics/contact.h"
#include "physics/rigid_body.h"
#include "player/damage/damage_formula.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "tuning/camera_settings.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/wing_settings.h"

namespace {
// The first is the pause for two things: rams with the same robot, and damage that a robot does to
// itself by running into something.
constexpr float TimeBetweenKnocks = 0.4f, NoticedWithin = 30, ShakeDistance = 8;

// After the physics step, since a kill takes bodies out of the world and puts others in.
void Report(Player& victim, Player& damager, Vector3 point, float damage) {
  // The damager is held by a Ref and checked again, as it may be gone by the time this runs.
  victim.After(0, [&victim, damager = Ref<Player>(damager), point, damage] {
    if (damager)
      victim.GotHit(*damager, {.weaponType = WeaponType::RAM,
                               .worldHitPoint = point,
                               .explosiveOrHitDamage = damage,
                               .damageAroundPart = true});
  });
}

// What stops at a wall on another machine is shown to stop gently before it.
Contact AsItWasThere(Contact contact, const Player& robot) {
  // The faster of the two speeds is believed. With a smoothed speed of 20 and a contact of 3, the
  // contact is rebuilt from the 20.
  if (robot.IsSimulatedHere() || Length(robot.smoothVelocity) <= Length(contact.relativeVelocity))
    return contact;
  contact.relativeVelocity = -robot.smoothVelocity;
  // The impulse is the speed straight into the surface times the mass: 20 head-on at a mass of
  // 1500 gives 30000. Moving away from the surface gives zero, not a negative impulse.
  contact.impulse = std::max(0.f, Dot(contact.relativeVelocity, contact.normal)) * robot.rigidbody->mass;
  return contact;
}

// The axes are blended apart, so a setting can keep the sideways speed and give up the vertical
// one. A share of 0 leaves from, and 1 gives to.
Vector3 BlendEach(Vector3 from, Vector3 to, Vector3 shares) {
  return from + Scale(to - from, {Clamp01(shares.x), Clamp01(shares.y), Clamp01(shares.z)});
}
}  // namespace

class RobotContacts : public Component, public ContactListener {
  MEMBERS(RobotContacts);

  // Looks and sounds are handled on each machine, but damage by the one that simulates the robot.
  // The contact is passed on as a value, so KeepMomentum may change the body's speed without
  // altering what the later steps judge by.
  void TouchBegan(const Contact& touch) override {
    if (!player->IsAlive() || player->IsOnDisplay()) return;
    // Whoever is hit by a grenade or a flare hasn't run into anything.
    if (touch.other.Object().layer == Layers::Number("Effect")) return;
    player->timeLastCollidingAtAll = Clock::Now();
    Player* other = touch.other.Object().FindAbove<Player>();
    const Contact contact = other ? touch : AsItWasThere(touch, *player);
    if (other) Ram(*other, contact.point);
    if (player->isMine && !player->HasLegs()) {
      ShakeView(contact);
      KeepMomentum(contact);
    }
    Remember(contact);
    ShowImpact(contact);
    // HurtItself sets this time, so a robot scraping along a wall is hurt by separate knocks and
    // not at each touch.
    if (!player->IsSimulatedHere() ||
        Clock::Since(player->timeLastReceivedCollisionDamage) <= TimeBetweenKnocks)
      return;
    if (player->IsAircraft())
      Crash(contact);
    else
      Knock(contact);
  }

 private:
  // Just the latest opponent is remembered, so touching a second robot in between lets the first
  // be rammed again at once.
  Ref<Player> player, lastRammed;
  float timeLastRammed = 0, timeLastShown = 0;

  void Created() override { player = Object().Find<Player>(); }
  // Near 0 when it stands on its wheels on a floor, about 90 for an upright wall beside it, and
  // 180 when it lies on its roof.
  float AngleToRoof(const Contact& contact) const { return Angle(contact.normal, Object().Above()); }

  // Of two robots that are both simulated here, one reports for both.
  bool ReportsRamWith(const Player& other) const {
    // With numbers 3 and 7 both simulated here, 3 reports. If one of them is simulated elsewhere,
    // the one simulated here reports, and the other machine does the same for its own.
    return player->IsSimulatedHere() && (!other.IsSimulatedHere() || player->playerID < other.playerID);
  }

  // Touches within the pause renew it: at 0, 0.3 and 0.6 seconds they make one ram, as the robots
  // must stay apart for 0.4 seconds before the next. Against a robot simulated elsewhere the
  // damage is halved, so 40 is reported as 20 by each machine.
  void Ram(Player& other, Vector3 point) {
    if (!other.IsAlive() || player->SameTeamAs(other) || !ReportsRamWith(other)) return;
    // Bumpers, then hulls, and whatever else meets before they have parted.
    if (lastRammed == &other && Clock::Since(timeLastRammed) < TimeBetweenKnocks)
      return void(timeLastRammed = Clock::Now());
    // By their speeds before the step, which has already evened them out. What another machine simulates it
    // also reports.
    const float damage =
        RamDamage(Distance(player->lastVelocity, other.lastVelocity), player->flying || other.flying) *
        (other.IsSimulatedHere() ? 1 : 0.5f);
    // A touch too weak to hurt isn't remembered, so a harder one right after it still counts.
    if (damage <= 0) return;
    lastRammed = other;
    timeLastRammed = Clock::Now();
    // Both take the same damage, each with the other as its damager.
    Report(*player, other, point, damage);
    Report(other, *player, point, damage);
  }

  void ShakeView(const Contact& contact) const {
    // An impulse of 30000 gives a power of 15 before the multiplier from the settings.
    constexpr float PowerPerImpulse = 15 / 30000.f;
    const CameraSettings& camera = GameSettings::Camera();
    if (AngleToRoof(contact) < camera.collisionScreenShakeMinAngle) return;
    CarSmoothFollow::JoltView(
        {.position = Object().Position(),
         .power = contact.impulse * PowerPerImpulse * camera.collisionScreenShakeMultiplier,
         .showDirtScreen = true,
         .fixedDistance = ShakeDistance,
         .isWave = true,
         .axis = camera.collisionScreenShakeAxis});
  }

  void KeepMomentum(const Contact& contact) const {
    // The upper end lies slightly above 90, so that an upright wall still counts when rounding
    // puts it a little over.
    constexpr float WallFrom = 85, WallUpTo = 90.1f;
    const GameGeneralSettings& general = GameSettings::General();
    const SimpleCarController& car = *player->carController;
    RigidBody& body = *player->rigidbody;
    // This is the speed after the physics step has answered the collision. The car controller
    // holds the one from before, and the settings decide how much of that comes back.
    const Vector3 velocity = body.Velocity();
    // A wall must not throw it up, nor stop its fall.
    if (const float slope = Angle(contact.normal, Up);
        (slope >= WallFrom && slope <= WallUpTo) || player->HasWings())
      return body.SetVelocity({velocity.x, car.velocityLastUpdate.y, velocity.z});
    // With a share of 0.5 and a multiplier of 1, a speed of 4 after the step and 10 before it
    // become 7 on that axis.
    body.SetVelocity(BlendEach(Scale(velocity, general.lerpValuesVelocityKeepWhenCollidedFromVelocityMult),
                               car.velocityLastUpdate, general.lerpValuesVelocityKeepWhenCollided));
    body.SetSpin(BlendEach(body.Spin(), car.angularVelocityLastUpdate,
                           general.lerpValuesAngularVelocityKeepWhenCollided));
    if (const float share = general.lerpKeepRotationLastUpdateWhenCollided; share > 0)
      body.TurnTo(Blend(body.NextRotation(), car.rotationLastFixedUpdate, Clamp01(share)));
  }

  // The hardest blow is kept for 0.8 seconds. After an impulse of 500, one of 300 is ignored
  // within that time but replaces it later. Ignored blows don't renew the time.
  void Remember(const Contact& contact) const {
    constexpr float ForgottenAfter = 0.8f;
    if (contact.impulse <= Length(player->lastCollisionImpulse) &&
        Clock::Since(player->timeLastCollided) <= ForgottenAfter)
      return;
    player->timeLastCollided = Clock::Now();
    player->lastCollisionImpulse = contact.normal * contact.impulse;
    // Kept in the robot's own space, so the point stays on the same spot of the hull while the
    // robot moves and turns.
    player->lastLocalCollisionPoint = Object().ToLocal(contact.point);
  }

  // A normal with a height below 0.5 belongs to a surface steeper than 60 degrees, so ordinary
  // ground isn't hard for a car. For a robot with wings the ground counts as well.
  bool IsHard(const Contact& contact) const {
    constexpr float LeastSpeed = 10, GroundFrom = 0.5f;
    return Length(contact.relativeVelocity) >= LeastSpeed &&
           (contact.normal.y < GroundFrom || player->HasWings());
  }

  // Sound and sparks have separate conditions, but share the pause. Touches too slow or too far
  // away don't start it.
  void ShowImpact(const Contact& contact) {
    constexpr float HeardFrom = 8, LoudestAt = 40, Settling = 2, SidewaysFrom = 45, Pause = 0.1f;
    const float speed = Length(contact.relativeVelocity);
    if (speed < HeardFrom || player->distanceFromCamera >= NoticedWithin ||
        Clock::Since(timeLastShown) < Pause)
      return;
    timeLastShown = Clock::Now();
    // A robot dropping into place after its respawn is silent, and so is a landing on its wheels.
    // The volume grows with the speed: 8 gives 0.2, and 40 or more gives full loudness.
    if (Clock::Since(player->timeLastRespawned) > Settling && AngleToRoof(contact) > SidewaysFrom)
      SoundPlayer::On(Object()).PlayAudioClip("collision", {.volume = Clamp01(speed / LoudestAt)});
    if (IsHard(contact) && player->renderersShown)
      ParticleSystemsManager::ShowParticleSystemAtPoint(ParticleSystemType::Sparks, contact.point,
                                                        Along(contact.normal));
  }

  // The robot is both victim and damager. The time is set now although the hit is reported later,
  // so that further touches in the same physics step already find the pause running.
  void HurtItself(Vector3 point, float damage) const {
    player->timeLastReceivedCollisionDamage = Clock::Now();
    Report(*player, *player, point, damage);
  }

  void Knock(const Contact& contact) const {
    constexpr float LeastDamage = 0.1f;
    // A learner's enemies never recover, and would wreck themselves before they are shot.
    if (Session::Current().inTutorial && !player->isMine) return;
    const GameGeneralSettings& general = GameSettings::General();
    // Two angles must be large enough: the surface must be steep against the world, and it must
    // not lie under the robot's wheels. A steep ramp being driven on passes the first test but
    // fails the second.
    if (Angle(contact.normal, Up) <= general.collisionMinAngleToCountAsCollision ||
        AngleToRoof(contact) < general.collisionMinAngleBetweenVehicleAndCollision)
      return;
    const Curve& curve =
        player->HasLegs() ? general.collisionSpeedVSDamageLegs : general.collisionSpeedVSDamageWheels;
    const float damage = curve.At(Length(contact.relativeVelocity));
    // Returns before the time is set, so a slight touch doesn't shield the robot from a harder
    // knock right after.
    if (damage <= LeastDamage) return;
    HurtItself(contact.point, damage);
    if (player->isMine)
      CarSmoothFollow::JoltView(
          {.power = general.collisionScreenShakeVSDamage.At(damage), .fixedDistance = ShakeDistance});
  }

  void Crash(const Contact& contact) const {
    constexpr float JustLanded = 2, SafeInFlight = 10, SafeOnGround = 30, SpeedForWholeLife = 300;
    const WingSettings& wings = GameSettings::Wings();
    if (!IsHard(contact) || contact.other.Object().layer != Layers::Number("Default")) return;
    // An aircraft that has been rolling on the ground for two seconds or more takes no crash
    // damage, while one that has just touched down still can.
    if (!player->flying && player->carController->timeGrounded >= JustLanded) return;
    if (Length(contact.relativeVelocity) <= (player->flying ? SafeInFlight : SafeOnGround)) return;
    // Losing the wings makes a robot less frail, and flying with them makes it the most frail.
    const float frailty = !player->HasWings() ? 2 : player->flying ? 7 : 4;
    // Just the speed straight into the surface counts, so a glancing touch costs little. Flying
    // with wings into a wall at 30 gives 7 * 30 / 300 = 0.7: of 1000 health and shield together
    // that is 700, before the factor and the upper limit from the settings.
    const float share = frailty * Dot(contact.relativeVelocity, contact.normal) / SpeedForWholeLife;
    const float damage =
        std::min((player->maxHealthCached + player->maxShieldCached) * share * wings.collisionDamage,
                 wings.collisionDamageMax);
    // Damage of 1 or less is dropped and leaves the pause unstarted. A negative result, from
    // moving away from the surface, ends here too.
    if (damage > 1) HurtItself(contact.point, damage);
  }
};
COMPONENT(RobotContacts);

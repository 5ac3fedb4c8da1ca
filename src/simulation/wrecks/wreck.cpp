#include "wrecks/wreck.h"

#include "assembly/customizable_body.h"
#include "assembly/small_behaviours.h"
#include "base/easing.h"
#include "base/random.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "locomotion/simple_car_controller.h"
#include "physics/joint.h"
#include "physics/rigid_body.h"
#include "picture/visual.h"
#include "player/player.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "wrecks/burnt_copy.h"
#include "wrecks/destroyed_part.h"
#include "wrecks/wreck_piece.h"

namespace {
constexpr float LoosePieceLasts = 6, LoosePieceMass = 60;
constexpr float HullShareOfBlast = 0.4f;
constexpr float BladeSpin = 25, ShareOfBurningWheels = 0.4f;

bool IsShape(const Visual& visual, std::string_view word) {
  return visual.shape && visual.shape->name.find(word) != std::string::npos;
}

class WreckBuilder {
 public:
  WreckBuilder(const Player& robot, const WreckFate& fate, const Player* killer)
      : robot(robot),
        fate(fate),
        killer(killer),
        lifetime(GameSettings::Graphics().deadRagdollLifetime),
        hitPoint(robot.Object().ToWorld(Toward({}, robot.lastLocalHitPoint, Length(robot.dimensionsCached)))),
        hull(NewPiece("Wreck", robot.Object().World(), lifetime, robot.rigidbody->mass)) {}

  SceneObject& Build() {
    SceneObject& body = CopyBurntHull(robot, hull.Object());
    for (FollowFakeChild* dent : robot.hitIndicatorEffectsList)
      if (dent && dent->followParent == &robot.customizableBody->Object()) dent->FollowKeepPrevious(body);
    SceneObject& gear = CopyBurntGear(robot, hull.Object());
    SceneObject& turret = CopyBurntTurret(robot, hull.Object());
    for (Visual* piece : gear.AllBelow<Visual>()) TakeApart(*piece);
    if (fate.isBlownApart) Throw(BreakOff(turret, LoosePieceLasts), 1);

    // Rotors and wings are too frail to hold it up, and legs have bodies of their own.
    Box solid = hull.BoundsOf(body);
    if (robot.movement->ByKind(true, false, false, false)) solid.Grow(hull.BoundsOf(gear));
    hull.MakeSolid(solid);
    ThrowHull();
    hull.Object().Add<DestroyedPart>().airVehicle = robot.IsAircraft();
    // On the deck: from the middle, a small fire would never get out of the hull.
    const Box shell = hull.BoundsOf(body);
    if (fate.burns)
      hull.Ignite(robot.LooksAlien(), fate.isViolent ? 1 : Chance().Real(0.5f, 0.75f),
                  shell.Middle() + Up * (shell.Size().y / 4));
    if (fate.explodesAgainAfter >= 0)
      hull.Object().Find<DestroyedPart>()->ExplodeAfterTime(fate.explodesAgainAfter);
    if (fate.isBlownApart) hull.Object().Discard();
    return hull.Object();
  }

 private:
  const Player& robot;
  const WreckFate& fate;
  const Player* const killer;
  const float lifetime;
  const Vector3 hitPoint;
  WreckPiece& hull;

  WreckPiece& NewPiece(std::string name, const Pose& pose, float seconds, float mass) const {
    WreckPiece& piece = WreckPiece::Place(std::move(name), pose, robot.figure->coat, seconds);
    piece.body->mass = mass;
    piece.body->SetVelocity(robot.lastVelocity);
    piece.body->SetSpin(robot.carController->angularVelRollingAverage);
    return piece;
  }

  WreckPiece& BreakOff(SceneObject& part, float seconds, float mass = LoosePieceMass) const {
    WreckPiece& piece = NewPiece(part.name, part.World(), seconds, mass);
    part.AttachTo(piece.Object());
    piece.MakeSolid(piece.BoundsOf(part));
    return piece;
  }

  void TakeApart(Visual& piece) const {
    if (IsShape(piece, "_thigh")) {
      TieLimb(piece.Object(), hull);
    } else if (IsShape(piece, "_wing_") && fate.isViolent) {
      WreckPiece& wing = BreakOff(piece.Object(), LoosePieceLasts);
      Throw(wing, 0.7f);
      wing.Ignite(robot.LooksAlien(), 0.5f, wing.BoundsOf(wing.Object()).Middle());
    } else if (IsShape(piece, "_blade_") && !IsShape(piece, "_hoop") && (fate.explodes || fate.isViolent)) {
      WreckPiece& blade = BreakOff(piece.Object(), LoosePieceLasts);
      Throw(blade, 0.8f);
      blade.body->SetSpin(robot.Object().Above() * BladeSpin);
    } else if (IsShape(piece, "_wheel_wreck") && !robot.movement->tracks) {
      if (!fate.explodes) return KnockAskew(piece.Object());
      WreckPiece& wheel = BreakOff(piece.Object(), LoosePieceLasts);
      Throw(wheel, 1);
      if (Chance().Real() < ShareOfBurningWheels)
        wheel.Ignite(robot.LooksAlien(), 0.3f, wheel.BoundsOf(wheel.Object()).Middle());
    }
  }

  static void KnockAskew(SceneObject& wheel) {
    constexpr float MostDegrees = 22;
    wheel.TurnTo(About(Unit(Chance().InSphere()), MostDegrees) * wheel.WorldRotation());
  }

  // A limb has its joint at its origin. It is much heavier than it looks, or the hull would stretch the
  // joint.
  void TieLimb(SceneObject& part, WreckPiece& upper) const {
    constexpr float Bend = 70, Sway = 35, ShareOfMass = 0.15f;
    std::vector<Visual*> below = part.AllBelow<Visual>();
    std::erase_if(below, [&](Visual* one) { return &one->Object() == &part || !IsShape(*one, "_shin"); });
    for (Visual* shin : below) shin->Object().SetActive(false);  // no part of this limb's bounds
    WreckPiece& limb = BreakOff(part, lifetime, hull.body->mass * ShareOfMass);
    limb.Object().Add<Joint>([&](Joint& joint) {
      joint.other = upper.body;
      // A spider's legs point to the side, and bend about their length's other axis.
      joint.axis = robot.movement->TypeOfMovement == MovementType::SpiderLegs ? Forward : Right;
      joint.lowest = -Bend;
      joint.highest = Bend;
      joint.swing = Sway;
    });
    limb.body->SetSpin(Chance().InSphere() * 3);  // or straight legs would go on standing
    if (fate.explodes) Throw(limb, fate.isBlownApart ? 1 : HullShareOfBlast);
    for (Visual* shin : below) {
      shin->Object().SetActive(true);
      TieLimb(shin->Object(), limb);
    }
  }

  // Away from a place below the hit, so that everything rises.
  void Throw(WreckPiece& piece, float share) const {
    constexpr float Depth = 2, Radius = 15;
    RigidBody& body = *piece.body;
    body.Blast(share * Chance().Real(10, 15), hitPoint - robot.Object().Above() * Depth, Radius, share / 2,
               PushKind::VelocityChange);
    body.SetSpin(body.Spin() + Chance().InSphere() * (share * body.spinLimit));
  }

  void ThrowHull() const {
    constexpr float ShoveOfRocket = 6, LeapOfOwn = 10, RollsFromSpeed = 30, Roll = 5;
    RigidBody& body = *hull.body;
    if (robot.HasWings() && Length(robot.lastVelocity) > RollsFromSpeed)
      body.SetSpin(body.Spin() + robot.Object().Ahead() * (Roll * (fate.isViolent ? 1 : Chance().Real())));
    if (robot.HasLegs()) body.SetSpin(body.Spin() + Unit(OnPlane(Chance().InSphere(), Up)) * 1.5f);
    if (!fate.explodes) return;
    Throw(hull, HullShareOfBlast);
    if (killer && killer != &robot && PlayerCustomizables::Get(robot.killedWeapon).explosive)
      body.Push(Unit(hitPoint - killer->centerPosition) * ShoveOfRocket, PushKind::VelocityChange);
    if (robot.isMine) body.Push(Up * LeapOfOwn, PushKind::VelocityChange);
  }
};
}  // namespace

SceneObject& BuildWreck(const Player& robot, const WreckFate& fate, const Player* killer) {
  return WreckBuilder(robot, fate, killer).Build();
}

/*
 * Builds what is left of a destroyed robot from pooled pieces that take over its pose, speed and
 * spin. The hull comes first, since gear, turret and legs are hung on it or take their mass from
 * its own. The drawn fate then decides which pieces stay with it and which fly off by themselves:
 * Begin readies a piece, Throw gives it its push. Build hands back the hull only if it stays
 * whole.
 */
#include "wrecks/wreck.h"

#include "assembly/customizable_body.h"
#include "assembly/customizable_turret.h"
#include "assembly/small_behaviours.h"
#include "assembly/vehicle_body_references.h"
#include "base/easing.h"
#include "base/random.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/turret.h"
#include "catalogue/weapon.h"
#include "physics/rigid_body.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "running_gear/movement_part.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "wrecks/burnt_shapes.h"
#include "wrecks/destroyed_part.h"
#include "wrecks/pool_manager.h"
#include "wrecks/ragdoll.h"
#include "wrecks/wreck_piece.h"

namespace {
using Pools = GameObjectPoolManager;
// Pieces that fly off are gone after this time, while the hull and what stays on it last as long
// as the graphics settings say.
constexpr float LoosePieceLasts = 6, LoosePieceMass = 60;
constexpr float HullShareOfBlast = 0.4f;
constexpr float BladeSpin = 25, ShareOfBurningWheels = 0.4f;

bool IsShape(const Model& shape, std::string_view word) {
  return shape.name.find(word) != std::string::npos;
}

class WreckBuilder {
 public:
  WreckBuilder(const Player& robot, const WreckFate& fate, const Player* killer)
      : robot(robot),
        fate(fate),
        killer(killer),
        lifetime(GameSettings::Graphics().deadRagdollLifetime),
        hitPoint(
            robot.Object().ToWorld(Toward({}, robot.lastLocalHitPoint, Length(robot.dimensionsCached)))) {}

  SceneObject* Build() {
    hull = Take(*robot.body, *robot.customizableBody, lifetime, robot.rigidbody->mass);
    // Without a piece for the body there is no wreck at all, and nothing else is taken from the
    // pools.
    if (!hull) return nullptr;
    hull->Object().Find<Visual>()->shape = HullWreckOf(robot);
    TakeOverDents();
    LeaveWheelCarriers();
    // Measured with the wheel carriers on, but before the gear is added, which may widen the
    // bounds.
    const Box shell = hull->Bounds();
    if (robot.movementPart->spawnedObject)
      VisitShapes(*robot.movementPart->spawnedObject, *hull,
                  [this](auto&... shape) { return LeaveGear(shape...); });

    // Rotors and wings are too frail to hold it up, and legs have bodies of their own.
    hull->MakeSolid(robot.movement->ByKind(true, false, false, false) ? hull->Bounds() : shell);
    // Only now, as each limb takes its mass from the hull and is tied to its body.
    if (robot.movement->legs) LeaveLegs();
    LeaveTurret();
    ThrowHull();
    DestroyedPart& destroyed = *hull->Object().Find<DestroyedPart>();
    destroyed.airVehicle = robot.IsAircraft();
    // On the deck: from the middle, a small fire would never get out of the hull.
    if (fate.burns)
      hull->Ignite(FireOn(*hull), fate.isViolent ? 1 : Chance().Real(0.5f, 0.75f),
                   shell.Middle() + Up * (shell.Size().y / 4));
    if (fate.explodesAgainAfter >= 0) destroyed.ExplodeAfterTime(fate.explodesAgainAfter);
    if (!fate.isBlownApart) return &hull->Object();
    // The hull was needed until here, to carry shapes and to give the limbs their mass. Hiding it
    // also makes the legs let go of it, so that they tumble on alone.
    hull->Object().SetActive(false);
    return nullptr;
  }

 private:
  // Robot and fate are only referred to, so both must outlive the builder.
  const Player& robot;
  const WreckFate& fate;
  const Player* const killer;
  const float lifetime;
  const Vector3 hitPoint;
  WreckPiece* hull = nullptr;

  // Alien fire goes before all else; otherwise the hull gets the small one and what flies off the
  // other.
  const Asset<Template>& FireOn(const WreckPiece& piece) const {
    const Pools& pools = Pools::Current();
    return robot.LooksAlien() ? pools.smokeAndSmallFireAlienPrefab
           : &piece == hull   ? pools.smokeAndSmallFirePrefab
                              : pools.smokeAndFirePrefab;
  }

  WreckPiece& Begin(SceneObject& object, const Placement& place, float seconds, float mass,
                    WreckPiece* carrier = nullptr) const {
    // The object must have its WreckPiece already. Without a carrier the piece goes its own way.
    WreckPiece& piece = *object.Find<WreckPiece>();
    object.localScale = place.scale;
    piece.Begin(place.pose, robot.figure->coat, seconds, carrier);
    piece.body->mass = mass;
    piece.body->SetVelocity(robot.lastVelocity);
    piece.body->SetSpin(robot.carController->angularVelRollingAverage);
    return piece;
  }

  // In the place of the living one; none where nothing is left of it.
  WreckPiece* Take(const PlayerCustomizable& part, const CustomizedPart& slot, float seconds, float mass,
                   WreckPiece* carrier = nullptr) const {
    // A part that was never spawned has no place to take over, so no piece is used up for it.
    SceneObject* left = slot.spawnedObject ? Pools::TakePiece(part, robot.body->TypeOfBody) : nullptr;
    if (!left) return nullptr;
    return &Begin(*left, {slot.spawnedObject->World(), slot.spawnedObject->WorldScale()}, seconds, mass,
                  carrier);
  }

  void TakeOverDents() const {
    // Noted on the hull, so that it can let go of them when it is put away. Dents on other parts
    // than the body are left alone.
    std::vector<Ref<FollowFakeChild>>& dents = hull->Object().Find<DestroyedPart>()->dents;
    for (FollowFakeChild* dent : robot.hitIndicatorEffectsList)
      if (dent && dent->followParent == &robot.customizableBody->Object()) {
        dent->FollowKeepPrevious(hull->Object());
        dents.push_back(*dent);
      }
  }

  // Arms, legs and axles of the body.
  void LeaveWheelCarriers() {
    const VehicleBodyReferences& body = *robot.vehicleBodyReferences;
    std::vector<Ref<SceneObject>> holders = body.wheelLegs;
    holders.insert(holders.end(), body.wheelRotations.begin(), body.wheelRotations.end());
    holders.push_back(body.middleAxle);
    // A holder that is switched off is passed over with all that hangs on it. Of the others only
    // the children are visited, and their shapes become part of the hull.
    for (const SceneObject* holder : holders)
      if (holder && holder->IsActive())
        for (const auto& child : holder->Children())
          VisitShapes(*child, *hull, [](auto& shape, auto& place, WreckPiece& carrier) {
            carrier.Wear(shape, place);
            return &carrier;
          });
  }

  // What is returned carries whatever hangs on this shape: the carrier itself when it wears the
  // shape, a new piece when the shape got one, and none when all below it is to be left out.
  WreckPiece* LeaveGear(const Asset<Model>& shape, const Placement& place, WreckPiece& carrier) {
    // Of a living wing: burnt away. Limbs come as a set.
    if (IsShape(*shape, "_tip") || IsShape(*shape, "_thigh")) return nullptr;
    // Tracks have no pieces in the pool, so their wheels go on to be worn by the carrier like any
    // other shape.
    if (IsShape(*shape, "_wheel_wreck") && !robot.movement->tracks) return LeaveWheel(place, carrier);
    using enum Pools::PooledObjectType;
    if (IsShape(*shape, "_wing_")) {
      WreckPiece& wing =
          LeaveFlier(robot.LooksAlien() ? WingsAlien : Wings, shape, place, carrier, fate.isViolent);
      // A wing comes off only after a violent end. A plain explosion leaves it on its carrier,
      // where a rotor blade below would fly off.
      if (fate.isViolent) {
        Throw(wing, 0.7f);
        wing.Ignite(FireOn(wing), 0.5f, wing.Bounds().Middle());
      }
      return &wing;
    }
    if (IsShape(*shape, "_blade_") && !IsShape(*shape, "_hoop")) {
      const bool isLoose = fate.explodes || fate.isViolent;
      WreckPiece& blade =
          LeaveFlier(robot.LooksAlien() ? HeliAlien : HelicopterBlade, shape, place, carrier, isLoose);
      if (isLoose) {
        Throw(blade, 0.8f);
        blade.body->SetSpin(robot.Object().Above() * BladeSpin);
      }
      return &blade;
    }
    carrier.Wear(shape, place);
    return &carrier;
  }

  WreckPiece& LeaveFlier(Pools::PooledObjectType type, const Asset<Model>& shape, const Placement& place,
                         WreckPiece& carrier, bool isLoose) const {
    SceneObject& object = Pools::Create(type, place.pose.position, place.pose.rotation);
    // The shape has to be there before the bounds are taken, as a loose piece becomes solid in
    // just that size.
    object.Find<Visual>()->shape = shape;
    if (!isLoose) return Begin(object, place, lifetime, LoosePieceMass, &carrier);
    WreckPiece& piece = Begin(object, place, LoosePieceLasts, LoosePieceMass);
    piece.MakeSolid(piece.Bounds());
    return piece;
  }

  WreckPiece* LeaveWheel(const Placement& place, WreckPiece& carrier) const {
    SceneObject* left = Pools::TakePiece(*robot.movement, robot.body->TypeOfBody);
    if (!left) return nullptr;
    // Without an explosion the wheel stays on its carrier, only crooked. Otherwise it is a body of
    // its own, thrown with full force, and about 4 in 10 burn.
    if (!fate.explodes) {
      WreckPiece& wheel = Begin(*left, place, lifetime, LoosePieceMass, &carrier);
      KnockAskew(*left);
      return &wheel;
    }
    WreckPiece& wheel = Begin(*left, place, LoosePieceLasts, LoosePieceMass);
    wheel.MakeSolid(wheel.Bounds());
    Throw(wheel, 1);
    if (Chance().Real() < ShareOfBurningWheels) wheel.Ignite(FireOn(wheel), 0.3f, wheel.Bounds().Middle());
    return &wheel;
  }

  static void KnockAskew(SceneObject& wheel) {
    constexpr float MostDegrees = 22;
    // The turn is always 22 degrees, but about a random axis. Where that lies near the axle the
    // wheel mostly just rolls on, so it seems to lean by anything up to that.
    wheel.TurnTo(About(Unit(Chance().InSphere()), MostDegrees) * wheel.WorldRotation());
  }

  void LeaveTurret() const {
    WreckPiece* turret =
        Take(*robot.turret, *robot.customizableTurret, fate.isBlownApart ? LoosePieceLasts : lifetime,
             LoosePieceMass, fate.isBlownApart ? nullptr : hull);
    // A turret that stays is carried by the hull and needs neither a solid shape nor a push.
    if (!turret || !fate.isBlownApart) return;
    turret->MakeSolid(turret->Bounds());
    Throw(*turret, 1);
  }

  void LeaveLegs() const {
    SceneObject* set = Pools::TakePiece(*robot.movement, robot.body->TypeOfBody);
    const SceneObject* living = robot.movementPart->spawnedObject;
    if (!set || !living) return;
    set->MoveTo(living->World());
    set->localScale = living->WorldScale();
    set->Find<GameObjectDecay>()->decayTime = lifetime;
    set->SetActive(true);
    Ragdoll& ragdoll = *set->Find<Ragdoll>();
    ragdoll.bodyParent = hull->body;
    // The set comes from the pool and may still list the limbs of its last use.
    ragdoll.parts.clear();
    const std::vector<RagdollPart*> twins = robot.Object().AllBelow<RagdollPart>(Which::InactiveToo);
    for (RagdollPart* limb : set->AllBelow<RagdollPart>(Which::InactiveToo)) {
      const auto twin = std::ranges::find(twins, limb->partName, &RagdollPart::partName);
      TakeUpLimb(*limb, twin == twins.end() ? nullptr : *twin);
      ragdoll.parts.push_back(limb);
    }
    // Set once all limbs have stored their pose, since the next physics step places and ties them
    // together.
    ragdoll.resetNextPhysicsStep = true;
    hull->Object().Find<DestroyedPart>()->legs = ragdoll;
  }

  // It is much heavier than it looks, or the hull would stretch the joint.
  void TakeUpLimb(RagdollPart& limb, const RagdollPart* twin) const {
    constexpr float ShareOfMass = 0.15f;
    // Legs that nobody ever saw have not moved.
    const Pose pose = twin ? Pose{twin->posLastFrame, twin->rotLastFrame} : limb.Object().World();
    // Beneath a hull of 2000 each limb weighs 300.
    WreckPiece& piece = Begin(limb.Object(), {pose}, lifetime, hull->body->mass * ShareOfMass);
    // Feet and toes are set first, so that the bounds taken next fit the stance.
    if (twin) TakeStance(limb.Object(), twin->Object());
    piece.MakeSolid(piece.Bounds());
    limb.ResetBody(pose.position, pose.rotation, robot.lastVelocity);
    limb.rigidbody->Twist(Chance().InSphere() * 3,
                          PushKind::VelocityChange);  // or straight legs would stand on
    // While the hull stays whole, the legs get the same share as it does, so that they don't tear
    // away from it.
    if (fate.explodes) Throw(piece, fate.isBlownApart ? 1 : HullShareOfBlast);
  }

  // Of feet and toes.
  static void TakeStance(SceneObject& limb, const SceneObject& twin) {
    // Pairs pieces by name, level by level. One without a namesake keeps the pose it has, and so
    // does all below it.
    for (const auto& piece : limb.Children())
      for (const auto& living : twin.Children()) {
        if (piece->name != living->name) continue;
        piece->local = living->local;
        TakeStance(*piece, *living);
      }
  }

  // Away from a place below the hit, so that everything rises.
  void Throw(WreckPiece& piece, float share) const {
    constexpr float Depth = 2, Radius = 15;
    RigidBody& body = *piece.body;
    // As a change of velocity it moves light and heavy pieces alike. A share of 1 asks for 10 to
    // 15, the hull's 0.4 for 4 to 6, and lift and spin shrink with it.
    body.Blast(share * Chance().Real(10, 15), hitPoint - robot.Object().Above() * Depth, Radius, share / 2,
               PushKind::VelocityChange);
    body.Twist(Chance().InSphere() * (share * body.spinLimit), PushKind::VelocityChange);
  }

  void ThrowHull() const {
    constexpr float ShoveOfRocket = 6, LeapOfOwn = 10, RollsFromSpeed = 30, Roll = 5;
    RigidBody& body = *hull->body;
    // Above a speed of 30 a winged wreck rolls about its long axis, at the full 5 after a violent
    // end, otherwise by chance.
    if (robot.HasWings() && Length(robot.lastVelocity) > RollsFromSpeed)
      body.SetSpin(body.Spin() + robot.Object().Ahead() * (Roll * (fate.isViolent ? 1 : Chance().Real())));
    // Spin about a level axis tips the hull over instead of turning it on the spot.
    if (robot.HasLegs()) body.SetSpin(body.Spin() + Unit(OnPlane(Chance().InSphere(), Up)) * 1.5f);
    // The spins above are for every wreck, the pushes below only for those that explode.
    if (!fate.explodes) return;
    Throw(*hull, HullShareOfBlast);
    // Away from the killer. Whoever blew himself up has no such direction.
    if (killer && killer != &robot && PlayerCustomizables::Get(robot.killedWeapon).explosive)
      body.Push(Unit(hitPoint - killer->centerPosition) * ShoveOfRocket, PushKind::VelocityChange);
    // One's own hull is never blown apart, so it can leap for the camera.
    if (robot.isMine) body.Push(Up * LeapOfOwn, PushKind::VelocityChange);
  }
};
}  // namespace

// None means that no hull is left to show, though loose pieces may still be flying.
SceneObject* BuildWreck(const Player& robot, const WreckFate& fate, const Player* killer) {
  return WreckBuilder(robot, fate, killer).Build();
}

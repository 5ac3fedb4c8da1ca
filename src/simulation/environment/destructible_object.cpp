#include "environment/destructible_object.h"

#include "assembly/player_part_collider.h"
#include "assembly/small_behaviours.h"
#include "base/arithmetic.h"
#include "base/easing.h"
#include "environment/destructible_objects.h"
#include "objects/component_entry.h"
#include "objects/layers.h"
#include "objects/scene.h"
#include "physics/collider.h"
#include "physics/collision_shape.h"
#include "physics/rigid_body.h"
#include "picture/display.h"
#include "picture/particles.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "room/players.h"

COMPONENT(DestructibleObject);

// One that nobody gave a collider is as solid as it looks.
static void MakeSolid(SceneObject& object) {
  const Visual* visual = object.Find<Visual>();
  if (!visual || !visual->shape || object.FindBelow<Collider>()) return;
  object.Add<ShapeCollider>([&](ShapeCollider& collider) {
    collider.shape = CollisionShape::HullOf(visual->shape->Skin().corners);
    collider.isFixed = true;
  });
}

void DestructibleObject::Created() {
  MakeSolid(Object());
  for (Visual* visual : Object().AllBelow<Visual>()) originalMeshes.push_back(*visual);
  if (!destroyed && DestructibleObjects::Instance) DestructibleObjects::Instance->Register(*this);
}

// Who is fast may be deep in it as a step ends, and is then only pushed out, by the shortest way.
static float ImpulseOf(const Contact& contact, const Player& robot) {
  constexpr float Deep = 0.15f;
  return contact.depth > Deep ? Length(contact.relativeVelocity) * robot.rigidbody->mass : contact.impulse;
}

void DestructibleObject::TouchBegan(const Contact& contact) {
  constexpr float OfCrash = 1000;
  if (destroyImpulse <= 0 || destroyed) return;
  const auto* part = contact.other.Object().Find<PlayerPartCollider>();
  if (!part || !part->player || !part->player->IsSimulatedHere()) return;
  if (ImpulseOf(contact, *part->player) < destroyImpulse) return;
  GotHit(OfCrash);
  if (destroyed) GoOn(*part->player);
}

// The step has stopped the robot at something that is gone now, and turned it where a flank struck: it only
// pays for what it took to break it.
void DestructibleObject::GoOn(Player& robot) const {
  const SimpleCarController& car = *robot.carController;
  const Vector3 velocity = robot.lastVelocity, spin = car.angularVelocityLastUpdate;
  const Rotation rotation = car.actualRotationLastFixedUpdate;
  const float lost = destroyImpulse / robot.rigidbody->mass, share = Clamp01(Ratio(lost, Length(velocity)));
  robot.After(0, [=, &body = *robot.rigidbody] {
    body.SetVelocity(velocity * (1 - share));
    body.SetSpin(Blend(spin, body.Spin(), share));
    body.Object().TurnTo(Blend(rotation, body.Exact().rotation, share));
  });
}

void DestructibleObject::GotHit(float damage) {
  health -= damage;
  if (health <= 0 && !destroyed && DestructibleObjects::Instance)
    DestructibleObjects::Instance->DestroyedDestructibleObject(*this);
}

void DestructibleObject::Inactivate() {
  Object().SetActive(false);
}

void DestructibleObject::TellOthers() {
  for (const ContentCall& call : onDestroyed) call.Run(Object());
}

void DestructibleObject::Destroyed(const Asset<Template>& dust) {
  destroyed = true;
  Inactivate();
  TellOthers();
  if (becomeRigidbodyWhenDestroyed) DropCopy();
  if (gameObjectToSpawnWhenDestroyed)
    gameObjectToSpawnWhenDestroyed->Place(Object().World());
  else if (!becomeRigidbodyWhenDestroyed && dust)
    RaiseDust(*dust);
}

// By whoever has just run into it. Robots drive through wreckage, so they can't push it.
static void Launch(RigidBody& body) {
  constexpr float Reach = 7, Slowest = 3, Lift = .3f, Spin = .25f;
  const Vector3 place = body.Object().Position();
  for (const Player* robot : Players::All()) {
    const float speed = Length(robot->lastVelocity);
    if (!robot->IsOnMap() || speed < Slowest || Distance(robot->Object().Position(), place) > Reach) continue;
    body.SetVelocity(robot->lastVelocity + Up * speed * Lift);
    return body.SetSpin(Cross(Up, robot->lastVelocity) * Spin);
  }
}

void DestructibleObject::DropCopy() const {
  constexpr float Lasts = 5;
  SceneObject& copy = Object().InScene()->Add(Object().name);
  copy.MoveTo(Object().World());
  copy.localScale = Object().WorldScale();
  copy.layer = Layers::Number("DestroyedPart");
  const bool wearsOthers = meshesToUse.size() >= originalMeshes.size();
  for (size_t i = 0; i < originalMeshes.size(); i++) {
    const Visual& original = *originalMeshes[i];
    SceneObject& part = copy.AddChild(original.Object().name);
    part.MoveTo(original.Object().World());
    part.Add<Visual>([&](Visual& visual) {
      visual.shape = wearsOthers ? meshesToUse[i] : original.shape;
      visual.coat = original.coat;
    });
  }
  if (const auto* box = Object().Find<BoxCollider>())
    copy.Add<BoxCollider>([&](BoxCollider& collider) {
      collider.size = box->size;
      collider.middle = box->middle;
    });
  else if (const auto* skin = Object().Find<ShapeCollider>())
    copy.Add<ShapeCollider>([&](ShapeCollider& collider) { collider.shape = skin->shape; });
  RigidBody& body = copy.Add<RigidBody>();
  copy.Add<FixRigidbodyWhenFarAway>();
  Launch(body);
  copy.Destroy(Lasts);
}

// From all its edges, so that the cloud has its form.
void DestructibleObject::RaiseDust(const Template& dust) const {
  constexpr int MostCorners = 32;
  constexpr float Lasts = 5;
  if (!Display::IsOpen()) return;
  const auto* box = Object().Find<BoxCollider>();
  const auto* skin = Object().Find<ShapeCollider>();
  std::vector<Vector3> places;
  if (box) {
    for (int i = 0; i < 27; i++) {  // the corners, and the middles of edges: two sides at least meet there
      const Vector3 side(float(i % 3 - 1), float(i / 3 % 3 - 1), float(i / 9 - 1));
      if (Dot(side, side) >= 2) places.push_back(box->middle + Scale(box->size / 2, side));
    }
  } else if (skin && skin->shape) {
    const auto corners = skin->shape->HullCorners();
    const size_t step = corners.size() / MostCorners + 1;
    for (size_t i = 0; i < corners.size(); i += step) places.push_back(corners[i]);
  }
  if (places.empty()) return;
  SceneObject& cloud =
      dust.Place({Object().ToWorld(box ? box->middle : Vector3{}), Object().WorldRotation()});
  if (Particles* particles = cloud.Find<Particles>())
    for (const Vector3 place : places) particles->Emit(Object().ToWorld(place));
  cloud.Destroy(Lasts);
}

#include "locomotion/sway_bar.h"

#include "base/content.h"
#include "catalogue/movement.h"
#include "locomotion/simple_car_controller.h"
#include "objects/component_entry.h"
#include "physics/rigid_body.h"
#include "physics/wheel.h"
#include "player/player.h"

COMPONENT(SwayBar);

static const std::string SwayBarFile = "tuning/SwayBar";
static const bool swayBarIsKnown = ContentKind::Enter<SwayBar>(SwayBarFile);

static float ExtendedShare(const SprungWheel& wheel) {
  return wheel.Touched() && wheel.travel > 0 ? wheel.Extension() / wheel.travel : 1;
}

void SwayBar::Created() {
  Content::Read(SwayBarFile, *this);
  controller = Object().Find<SimpleCarController>();
}

void SwayBar::PhysicsStep() {
  const SimpleCarController& car = *controller;
  if (!car.IsEnabled() || !car.playerControlledByClient || !car.WheelsExist()) return;
  const Movement& part = *car.player->movement;
  RigidBody& body = *car.vehicleRigidbody;
  const Vector3 up = body.Exact().rotation * Up;
  for (size_t left = 0; left + 1 < car.wheels.size(); left += 2) {
    const float strength = forceMultiplier * (left == 0 ? part.antiRollForceFront : part.antiRollForceRear);
    const float force = strength * (ExtendedShare(*car.wheels[left]) - ExtendedShare(*car.wheels[left + 1]));
    for (const size_t i : {left, left + 1})
      if (const WheelContact* contact = car.wheels[i]->Touched())
        body.PushAt(up * (i == left ? -force : force), contact->point);
  }
}

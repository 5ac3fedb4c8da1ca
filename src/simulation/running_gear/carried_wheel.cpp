// Wheels that go with a part of the body: with a leg that points at them, and folds in flight, or with an
// axle that turns as a whole.
#include "assembly/vehicle_body_references.h"
#include "base/easing.h"
#include "catalogue/movement.h"
#include "robot/player.h"
#include "running_gear/wheel.h"

namespace {
constexpr float FoldsASecond = 3, FoldedOverPad = 0.8f;

// Forwards under the nose, backwards under the tail. Pads are held out to the sides.
Vector3 FoldedWay(const Wheel& wheel, const Movement& movement) {
  return Vector3{movement.hover ? 5 * wheel.Side() : 0, -1, wheel.IsFront() ? 10.f : -10.f};
}

// From the leg's root to what it points at, near the hub.
Vector3 WayOfLeg(const SceneObject& leg, const Wheel& wheel, Vector3 hub, const Player& player) {
  const VehicleBodyReferences& body = *player.vehicleBodyReferences;
  const std::vector<float>& offsets = body.wheelRotationInsideOffsets;
  const float inside = wheel.index < std::ssize(offsets) ? offsets[wheel.index] : 0;
  return hub +
         player.Object().WorldRotation() * Vector3{-wheel.Side() * inside, body.wheelRotationYOffset, 0} -
         leg.Position();
}

void PointAt(SceneObject& leg, Rotation wanted) {
  leg.local.rotation = Inverse(leg.Parent()->WorldRotation()) * wanted;
}
}  // namespace

static SceneObject* CarrierOf(const Player& player, int wheel) {
  const VehicleBodyReferences* body = player.vehicleBodyReferences;
  if (!body || !body->carriesWheels || wheel >= std::ssize(body->fakeWheelPositions)) return nullptr;
  return wheel < std::ssize(body->wheelRotations) ? body->wheelRotations[wheel].Get()
                                                  : body->middleAxle.Get();
}

// It takes its place on the carrier as it stands at rest.
void Wheel::JoinCarrier(SceneObject& carrier) {
  joined = carrier;
  const VehicleBodyReferences& body = *player->vehicleBodyReferences;
  const Rotation own = player->Object().WorldRotation();
  const Vector3 hub = Object().Parent()->ToWorld(Object().local.position - Up * RestExtension());
  if (&carrier == body.middleAxle) {
    carrier.local.position.y = carrier.Parent()->ToLocal(hub).y;
    carrier.local.rotation = {};
  } else {
    const Vector3 way = WayOfLeg(carrier, *this, hub, *player);
    PointAt(carrier, Along(way, own * Up));
    carrier.Children().front()->localScale.z = Length(way) / carrier.WorldScale().z;
  }
  body.fakeWheelPositions[index]->MoveTo({hub, own});
}

void Wheel::GoWithCarrier(float steerAngle, float seconds) {
  SceneObject* carrier = CarrierOf(*player, index);
  if (!carrier) return;
  if (joined != carrier) JoinCarrier(*carrier);
  const VehicleBodyReferences& body = *player->vehicleBodyReferences;
  const SceneObject& place = *body.fakeWheelPositions[index];
  const Rotation own = player->Object().WorldRotation();
  if (carrier == body.middleAxle) {
    carrier->local.rotation = About(Up, steerAngle * body.visualSteerMultiplier);
    const Vector3 sprung = own * Up * (RestExtension() - extension);
    visual->MoveTo({place.Position() + sprung, own * About(Up, steerAngle)});
  } else {
    folded = player->movement->hover ? FoldedOverPad
                                     : Toward(folded, player->flying && !HasGround(), FoldsASecond * seconds);
    const Vector3 way = WayOfLeg(*carrier, *this, visual->Position(), *player);
    PointAt(*carrier,
            Blend(Along(way, own * Up), Along(own * FoldedWay(*this, *player->movement), own * Up), folded));
    visual->MoveTo({place.Position(), place.WorldRotation() * About(Up, steerAngle)});
  }
  if (body.flipBackWheels && IsRear()) edge->local.rotation = About(Up, 180) * About(Right, -spinAngle);
}

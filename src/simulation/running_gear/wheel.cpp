/*
 * Mounts a wheel on the shape's anchor and shows how it springs, steers and spins. Mount builds
 * the objects, the sprung collider and the hit box; Fit then sets travel, place and scale for the
 * robot's build. On each animated frame Roll turns a way on the ground into speed and spin, and
 * Show draws these. `extension`, how far the hub hangs below the wheel's object, is shared by Hub,
 * Show, the arms and the hit box.
 */
#include "running_gear/wheel.h"

#include "assembly/player_part_collider.h"
#include "assembly/vehicle_body_references.h"
#include "base/content.h"
#include "base/easing.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "objects/component_entry.h"
#include "physics/collider.h"
#include "physics/wheel.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "running_gear/wheel_skid.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

COMPONENT(Wheel);

namespace {
const std::string ColliderFile = "tuning/WheelCollider";
// Enters the file's kind while statics are initialized, ahead of the read in Mount.
const bool colliderIsKnown = ContentKind::Enter<SprungWheel>(ColliderFile);

constexpr float DropRate = 25, AirSlowdown = 360;  // degrees a second, each second
constexpr float BodyArmLength = 0.3f, HubToArm = 0.15f;

// Nobody feels a bot's wheels, so they may grip as hard as keeps it on its path.
void TightenGrip(SprungWheel& wheel) {
  wheel.sidewaysFriction.extremumValue = 3;
  wheel.sidewaysFriction.asymptoteValue = 2.5f;
  wheel.forwardFriction.extremumValue = 0.8f;
  wheel.forwardFriction.asymptoteValue = 1;
}

float Elevation(Vector3 direction) {
  return std::atan2(direction.y, direction.x) * DegreesPerRadian;
}
}  // namespace

Wheel* Wheel::Mount(Visual& shape, int index, Player& player) {
  const std::string name = Text("wheel_", index);
  const ModelAnchor* anchor = shape.Whole()->Anchor(name);
  if (!anchor) return nullptr;
  SceneObject& object = shape.Object().AddChild(name);
  Wheel& wheel = object.Add<Wheel>();
  wheel.index = index;
  wheel.player = player;
  // The part's origin lies on the ground, so the height of the axle is also the wheel's radius: an
  // anchor at y = 0.45 makes a hit box of 0.9 on each side.
  wheel.restPlace = object.local.position = anchor->place.pose.position;
  wheel.visual = object.AddChild("visual");
  wheel.edge = wheel.visual->AddChild("edge");
  // Needs the player and `edge` set above.
  wheel.TakePieces(shape);

  const float radius = wheel.restPlace.y;
  wheel.collider = object.Add<SprungWheel>([&](SprungWheel& made) {
    Content::Read(ColliderFile, made);
    // Set after the read, or a radius in the file would win.
    made.radius = radius;
  });
  if (!player.isMine) TightenGrip(*wheel.collider);
  const Vector3 size = Vector3{1, 1, 1} * (2 * radius);
  wheel.hitBox =
      PlayerPartCollider::AddHitBox(object, Box::Around({}, size), PartType::Wheel, FirstWheelPart + index)
          .Object();
  constexpr float Health = 17;  // a third of all robots shall lose a part before they die
  PlayerPartCollider& part = *wheel.hitBox->Find<PlayerPartCollider>();
  part.startHealth = part.health = Health;
  wheel.skid = object.Add<WheelSkid>();
  return &wheel;
}

// Pieces with a `hull` anchor stay on the wheel's object and become arms. Those ending in `_wheel`
// spin with `edge` if the kind of movement rolls, and the others only spring and steer with
// `visual`.
void Wheel::TakePieces(Visual& shape) {
  const bool rolls = player->movement->ByKind(true, false, false, false);
  for (Visual* piece : PiecesOn(shape, Object().name)) {
    SceneObject& object = piece->Object();
    const ModelAnchor* hull = piece->Whole()->Anchor("hull");
    object.AttachTo(hull                                              ? Object()
                    : rolls && piece->shape->name.ends_with("_wheel") ? *edge
                                                                      : *visual,
                    false);
    // Pieces come placed in the shape's frame, and here they hang below the wheel's own place.
    object.local.position -= restPlace;
    if (hull) arms.push_back({object, object.local, object.local * hull->place.pose.position});
  }
}

void Wheel::Fit(const CustomPlacement& placement) {
  // RestExtension reads the travel, so this has to be set first.
  collider->travel =
      player->movement->wheelSuspensionDistance * player->body->wheelSuspensionDistanceMultiplier;
  extension = RestExtension();

  const Vector3 offset = Scale(placement.wheelOffset, {Side(), 1, IsFront() ? 1.f : -1.f});
  // The object sits above the hub by the rest extension, so that a wheel at rest has its hub at
  // restPlace plus the offset. With a travel of 0.3 and a targetPosition of 0.5 that is 0.15. The
  // offset is mirrored by side, and its z moves front and rear wheels apart.
  Object().local.position = restPlace + offset + Up * extension;
  Object().localScale = Vector3{1, 1, 1} * placement.wheelScale;
  FitHitBox();
  joined = nullptr;
  Show(0, 0);
}

// It sticks out of the widest hull, which would take all shots at the wheel from the side.
void Wheel::FitHitBox() {
  constexpr float OutOfHull = 0.02f;
  const VehicleBodyReferences* body = player->vehicleBodyReferences;
  // The box is centred on the wheel, so what it lacks to the flank counts twice. With the hull's
  // side at 1 and the wheel at 0.8, it must be 2 * 0.22 = 0.44 wide, divided by the scale that its
  // parent applies again.
  const float toFlank = body ? body->hullBox.high.x - std::fabs(Object().local.position.x) : 0;
  hitBox->Find<BoxCollider>()->size.x =
      std::max(2 * collider->radius * player->movement->wheelRadiusToWidthRatio,
               2 * (toFlank + OutOfHull) / Object().localScale.x);
}

Player& Wheel::Robot() const {
  return *player;
}

// The springs of a far robot of another machine are switched off.
bool Wheel::HasGround() const {
  return collider->IsEnabled() ? collider->Touched() != nullptr : !player->flying;
}

// What tracks lose are the rollers: the belt runs on.
bool Wheel::IsShotOff() const {
  return !hitBox->IsActive() && !player->movement->tracks;
}

Vector3 Wheel::ContactPoint() const {
  return visual->Position() - Object().Parent()->WorldRotation() * Up * Radius();
}

float Wheel::Radius() const {
  return collider->radius * Object().localScale.y;
}

// In the frame of the shape, where the running gear and the tracks compare hubs.
Vector3 Wheel::Hub() const {
  return Object().local.position - Up * extension;
}

float Wheel::RestExtension() const {
  return collider->travel * collider->targetPosition;
}

float Wheel::WantedExtension() const {
  // Pads float, and a flyer draws its gear in.
  if (player->movement->hover || (player->IsOnDisplay() && !collider->Touched())) return RestExtension();
  return player->flying && !collider->Touched() ? 0 : collider->Extension();
}

void Wheel::Roll(std::optional<float> way, float seconds) {
  if (seconds <= 0) return;
  // Without a way the wheel runs down in the air: at a radius of 0.5 it loses 3.14 m/s each
  // second.
  speed = way ? *way / seconds : Toward(speed, 0, AirSlowdown / DegreesPerRadian * Radius() * seconds);
  // A way of 0.2 m at a radius of 0.5 is 0.4 radians, or 22.9 degrees.
  spinAngle = NormalizeAngle(spinAngle + speed * seconds / Radius() * DegreesPerRadian);
}

void Wheel::Show(float steerAngle, float seconds) {
  // The ground pushes it up at once, or it would be seen inside a bump.
  const float wanted = WantedExtension();
  const bool isPushed = collider->Touched() && wanted < extension;
  extension = isPushed ? wanted : Damp(extension, wanted, DropRate, seconds);
  // The extension is in the shape's units, but this object is scaled, hence the division.
  // SwingArms and PlaceHitBox read this pose, so they come later.
  visual->local = {Up * (-extension / Object().localScale.y), About(Up, steerAngle)};
  edge->local.rotation = About(Right, spinAngle);
  SwingArms();
  GoWithCarrier(steerAngle, seconds);
  if (!IsPlacedInSteps()) PlaceHitBox();
}

bool Wheel::IsPlacedInSteps() const {
  // The player's own hit boxes may move with the physics steps instead of the frames. Show and
  // PhysicsStep both ask here, so only one of them places the box.
  return player->isMine && GameSettings::General().applyWheelPositionsPerFixedUpdate;
}

void Wheel::PhysicsStep() {
  if (IsPlacedInSteps()) PlaceHitBox();
}

// It hangs no lower than under a standing robot, and is drawn
// up in a fall. One that is carried goes with its leg or axle.
void Wheel::PlaceHitBox() {
  constexpr float Fall = -2, ShareInFall = 0.7f;
  if (joined) {
    hitBox->local = visual->local;
    return;
  }
  const bool falls = !collider->Touched() && player->Velocity().y < Fall;
  // With a rest extension of 0.2, a wheel that falls without touching faster than 2 m/s holds its
  // box at 0.14 or higher.
  const float lowest = RestExtension() * (falls ? ShareInFall : 1);
  hitBox->local = {Up * (-std::min(extension, lowest) / Object().localScale.y), visual->local.rotation};
}

void Wheel::SwingArms() {
  const Vector3 lift = Up * (RestExtension() - extension);
  for (const Arm& arm : arms) {
    // As the wheel rises by `lift`, the hull's end of the arm sinks as seen from the hub. An end
    // at (0.5, 0.1) and a lift of 0.1 swing the arm from 11.3 degrees to 0, so it still points at
    // the hull.
    const Rotation swing = About(Forward, Elevation(arm.toHull - lift) - Elevation(arm.toHull));
    arm.object->local = Pose{visual->local.position, swing} * arm.rest;
  }

  const VehicleBodyReferences* body = player->vehicleBodyReferences;
  SceneObject* leg = body && index < std::ssize(body->wheelLegs) ? body->wheelLegs[index].Get() : nullptr;
  if (!leg) return;
  // From the leg's root to a point 0.15 inside the hub, both in the shape's frame. Left legs are
  // turned by 180 degrees, so x is mirrored before the angle is taken. The leg is stretched to
  // fit: a reach of 0.45 gives a scale of 1.5.
  const Vector3 reach =
      Hub() - Right * (Side() * HubToArm) - player->playerObjects->local * leg->local.position;
  leg->local.rotation = Euler({0, Side() < 0 ? 180.f : 0, Elevation({reach.x * Side(), reach.y, 0})});
  leg->localScale.x = Length(reach) / BodyArmLength;
}

// How the controller comes to life, and fits itself to the parts of its robot.
#include "assembly/vehicle_body_references.h"
#include "base/content.h"
#include "base/log.h"
#include "catalogue/movement.h"
#include "locomotion/headings.h"
#include "objects/component_entry.h"
#include "physics/collider.h"
#include "physics/rigid_body.h"
#include "physics/wheel.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"

COMPONENT(SimpleCarController);

namespace {
const std::string ControllerFile = "tuning/SimpleCarController";
// Has to stand below ControllerFile: within a file, globals are initialised from top to bottom,
// and this one uses that name.
const bool controllerIsKnown = ContentKind::Enter<SimpleCarController>(ControllerFile);

// Wheels that the room moves only have to carry.
void LoosenGrip(SprungWheel& wheel) {
  wheel.sidewaysFriction.extremumValue = 1;
  wheel.sidewaysFriction.asymptoteValue = 0.5f;
  wheel.forwardFriction = wheel.sidewaysFriction;
}

// Undoes what the wheeled branch of RecalculateWheelsAndPhysics sets. Spin is cleared before
// rotation is frozen, so none is left over from driving.
void StandOnLegs(RigidBody& body) {
  body.SetCentreOfMass(std::nullopt);
  body.SetInertia(std::nullopt);
  body.SetSpin({});
  body.TurnTo(LevelYaw(body.NextRotation()));  // on wheels it may have stood on a slope
  body.freezesRotation = true;
  body.angularDrag = 1;
}
}  // namespace

void SimpleCarController::Created() {
  Content::Read(ControllerFile, *this);
  player = Object().Find<Player>();
  vehicleRigidbody = Object().Find<RigidBody>();
}

void SimpleCarController::FirstFrame() {
  RefreshControl();
}

// The answer is cached, and DoMoveRotation moves nothing while it is false, so this must run again
// whenever the machine that simulates the robot changes.
void SimpleCarController::RefreshControl() {
  playerControlledByClient = player->IsSimulatedHere();
}

// The x of the curve is the gear number. Points from -1 to 5 give a gearCount of 6, as neutral
// counts too, and one reverse gear. An empty curve leaves the counts as they were.
void SimpleCarController::GearRatiosChanged() {
  if (gearRatios.IsEmpty()) return;
  gearCount = static_cast<int>(Round(gearRatios.Points().back().x)) + 1;
  reverseGearCount = static_cast<int>(std::fabs(Round(gearRatios.Points().front().x)));
}

// Ask this before WheelPlace or WheelBase, which use the wheels without a check.
bool SimpleCarController::WheelsExist() const {
  return wheels.size() >= 4 && std::ranges::all_of(wheels, &Ref<SprungWheel>::Get);
}

// Goes through world space, so that the placing and scale of the wheel's own object are counted.
Vector3 SimpleCarController::WheelPlace(int index) const {
  const SprungWheel& wheel = *wheels[index];
  return Object().ToLocal(wheel.Object().ToWorld(wheel.middle));
}

// Wheels 0 and 1 are at the front, so 0 and 2 span both axles.
float SimpleCarController::WheelBase() const {
  return std::fabs(WheelPlace(0).z - WheelPlace(2).z);
}

// Needed after each change of movement part or wheels. The two branches set opposite values for
// freezing and drag, so a robot can change between legs and wheels in either direction.
void SimpleCarController::RecalculateWheelsAndPhysics() {
  if (!player->movement) return;
  RefreshControl();
  RigidBody& body = *vehicleRigidbody;
  if (player->movement->legs) {
    // Resets just the GroundContact base to its defaults; otherwise the last wheel contacts would
    // live on under a robot that walks.
    static_cast<GroundContact&>(*this) = {};
    StandOnLegs(body);
    const Vector3 centre = body.CentreOfMass();
    if (player->isMine) Log::Info("NEW COM ", centre.x, ", ", centre.y, ", ", centre.z);
    return;
  }
  if (!WheelsExist()) return;

  if (!playerControlledByClient || player->isCustomizationPlayer)
    for (SprungWheel* wheel : wheels) LoosenGrip(*wheel);
  body.freezesRotation = false;
  body.angularDrag = 0.1f;
  // Midway between the axles, so that they carry alike wherever a body has put them.
  const float middle = (WheelPlace(0).z + WheelPlace(2).z) / 2;
  // With axles at 1.5 and -1.1 the middle is 0.2 forward. The field has to be set before the
  // inertia is worked out, which measures the wheels from it.
  localCenterOfMass = centerOfMass + player->movement->centerOfMassAdd + Forward * middle;
  body.SetCentreOfMass(localCenterOfMass);
  body.SetInertia(CalculateInertiaTensor());
}

// Distances count plainly, not squared: a long robot then still turns and rights itself willingly.
Vector3 SimpleCarController::CalculateInertiaTensor() const {
  // Each axis takes the reach along the two others: {2, 1, 4} gives {5, 6, 3}.
  const auto aroundEachAxis = [](Vector3 reach) {
    const float x = std::fabs(reach.x), y = std::fabs(reach.y), z = std::fabs(reach.z);
    return Vector3{y + z, x + z, x + y};
  };
  constexpr Vector3 HullShare{0.17f, 0.22f, 0.24f};
  Vector3 inertia = Scale(aroundEachAxis(vehicleDimensions), HullShare) * vehicleRigidbody->mass;
  for (int i = 0; i < std::ssize(wheels); i++) {
    const SprungWheel& wheel = *wheels[i];
    // How far the wheel sits below its mount: radius 0.4 at scale 1, with travel 0.3 and target
    // 0.5, gives 0.2 + 0.15 = 0.35.
    const float drop = wheel.radius * wheel.Object().localScale.y / 2 + wheel.travel * wheel.targetPosition;
    inertia += aroundEachAxis(WheelPlace(i) - Up * drop - localCenterOfMass) * wheel.mass;
  }
  return inertia;
}

// A disabled robot is kinematic, so forces no longer move it. Its owner's inputs are cleared as
// well, or the last throttle would still stand when it comes back.
void SimpleCarController::SetCarEnabled(bool enabled) {
  for (Collider* collider : Object().AllBelow<Collider>(Which::InactiveToo)) collider->SetEnabled(enabled);
  if (!enabled && player->isMine) {
    player->steering = player->motor = 0;
    player->braking = false;
  }
  vehicleRigidbody->isKinematic = !enabled;
  SetEnabled(enabled);
  // Has to come last, because the loop above has switched on every collider, whether or not the
  // robot has legs.
  if (enabled && player->vehicleBodyReferences)
    player->vehicleBodyReferences->RefreshColliders(player->HasLegs(), *player);
}

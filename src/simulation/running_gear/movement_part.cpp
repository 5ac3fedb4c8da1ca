/*
 * Fits the chosen movement part to a robot and sets the robot's height and size by it. Fitted
 * takes up a newly spawned shape: it looks for legs, mounts wheels if there are none, and hands
 * the result to the car controller. RecalculatePositions needs that shape; it places the legs or
 * wheels and passes the size they give on to the player. A wheel has the same index here and in
 * the controller, as both lists are cleared and filled together.
 */
#include "running_gear/movement_part.h"

#include "assembly/set_to_ground_pos.h"
#include "assembly/vehicle_body_references.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "objects/component_entry.h"
#include "physics/wheel.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "running_gear/engine.h"
#include "running_gear/movement_legs.h"
#include "running_gear/running_gear.h"
#include "running_gear/wheel.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/car_gun.h"

COMPONENT(MovementPart);

const Movement& MovementPart::Definition() const {
  return static_cast<const Movement&>(*playerCustomizable);
}

const Wheel* MovementPart::GroundedWheel() const {
  const auto found = std::ranges::find_if(wheels, [](const Wheel* wheel) { return wheel->HasGround(); });
  return found == wheels.end() ? nullptr : found->Get();
}

// The search for legs also decides about wheels: where it finds none, MountWheels fills the lists
// cleared above it. MovementTypeChanged comes last, when wheels, engine and running gear are in
// place.
void MovementPart::Fitted() {
  SimpleCarController& controller = *player->carController;
  wheels.clear();
  controller.wheels.clear();
  controller.wheelWorking.fill(true);  // whatever was shot off the old ones
  controller.movementLegs = movementLegs = spawnedObject->Find<MovementLegs>();
  controller.wheelSizeDriveRatioMultiplier = Definition().wheelSizeDriveRatioMultiplier;
  controller.gearRatioMultiplier = Definition().gearRatioMultiplier;
  if (!movementLegs) MountWheels();
  spawnedObject->Add<Engine>();
  spawnedObject->Add<RunningGear>();
  selectablePartButtonTransform = wheels.empty() ? nullptr : &wheels[0]->Object();
  player->MovementTypeChanged();
}

void MovementPart::MountWheels() {
  for (int i = 0; i < Definition().wheelCount; i++) {
    Wheel* wheel = Wheel::Mount(*Shape(), i, *player);
    // The first missing anchor ends the list, which keeps its indices free of gaps: with `wheel_0`
    // to `wheel_3` and a wheelCount of 6 there are four wheels.
    if (!wheel) return;
    wheels.push_back(wheel);
    player->carController->wheels.push_back(wheel->collider);
  }
}

void MovementPart::RecalculatePositions() {
  if (ChangedWithBody() || !spawnedObject) return;
  // PlaceOnWheels also sets the height of playerObjects, which CalculateGunYPos subtracts, so the
  // gun's height has to wait for it.
  const float size = movementLegs ? movementLegs->SetLegPositions(Placement()) : PlaceOnWheels();
  player->SetMovementSizeSpeed(Definition().TypeOfMovement, size);
  if (!movementLegs) CalculateGunYPos();
  player->carController->RecalculateWheelsAndPhysics();
}

void MovementPart::CalculateGunYPos() {
  player->calculatedGunYPosition = player->gunHeightFromGround - player->playerObjects->local.position.y;
  for (SetToGroundPos* part : player->Object().AllBelow<SetToGroundPos>()) part->UpdateGroundPos();
}

Vector3 MovementPart::ScaledObjSize() const {
  if (wheels.empty() || Definition().helicopter || Definition().wings) return CustomizedPart::ScaledObjSize();
  // With a wheelRadiusAsSizeOne of 0.4, a radius of 0.6 gives 1.5 on each axis.
  return Vector3{1, 1, 1} * (wheels[0]->collider->radius / GameSettings::General().wheelRadiusAsSizeOne);
}

float MovementPart::PlaceOnWheels() {
  const CustomPlacement& placement = Placement();
  const ModelAnchor* head = Shape()->Whole()->Anchor("head");
  player->playerObjects->local = head ? head->place.pose : Origin;
  for (Wheel* wheel : wheels) wheel->Fit(placement);

  // A body that brings its own legs for the wheels takes the place of the struts on `gear`.
  const bool hasLegs =
      player->vehicleBodyReferences && !player->vehicleBodyReferences->wheelRotations.empty();
  if (Shape()->Whole()->Anchor("gear"))
    for (Visual* struts : PiecesOn(*Shape(), "gear")) struts->Object().SetActive(!hasLegs);

  return PlaceAirframe();
}

// For the third gun, which stands on its turret's roof.
static float RoomForRoofGun(const Player& robot) {
  constexpr size_t OnRoof = 2;
  constexpr float Clearance = 0.15f;
  const CarGun* gun = robot.carGuns.size() > OnRoof ? robot.carGuns[OnRoof].Get() : nullptr;
  const Visual* shape = gun && gun->enabledForUse ? gun->Shape() : nullptr;
  if (!shape || !shape->Whole()) return 0;
  // A gun whose bounds reach up to 0.5 at a scale of 1.2 needs 0.6 + 0.15 = 0.75.
  return shape->Whole()->bounds.high.y * shape->Object().localScale.y + Clearance;
}

float MovementPart::PlaceAirframe() {
  const CustomPlacement& placement = Placement();
  SceneObject* airframe = Shape() ? Shape()->Node("airframe") : nullptr;
  if (!airframe) return placement.wheelScale;
  const float size = player->body->movementSizeMultiplier * placement.scale;
  SceneObject& piece = *airframe->Parent();
  // Set afresh from the anchor, so that calling this again does not add one lift to another.
  piece.local.position = Shape()->Whole()->Anchor("airframe")->place.pose.position + placement.offset;
  piece.localScale = Vector3{1, 1, 1} * size;
  // A mast anywhere but on the turret's axis would stand in the way of the guns, and its blades turn above
  // all of them.
  if (const SceneObject* mast = Shape()->Node("mast")) {
    // The mast scales with the piece, so its foot is found with the new size. With the foot at y
    // 1.6, z -0.4 and the turret at y 2, z 0.1, the airframe rises by 0.4 plus the roof gun's room
    // and moves 0.5 forwards. A foot above the turret is not lowered.
    const Vector3 foot = piece.local.position + mast->local.position * size;
    const Vector3 turret = player->activeTurretDefaultPosition;
    piece.local.position +=
        Vector3{0, std::max(0.f, turret.y - foot.y) + RoomForRoofGun(*player), turret.z - foot.z};
  }
  return size;
}

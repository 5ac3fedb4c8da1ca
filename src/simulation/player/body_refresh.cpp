// What follows when a robot's parts have changed.
#include "assembly/addon_on_vehicle.h"
#include "assembly/customizable_body.h"
#include "assembly/customizable_camo.h"
#include "assembly/player_customization.h"
#include "assembly/player_part_collider.h"
#include "assembly/vehicle_body_references.h"
#include "assembly/visibility_checker.h"
#include "base/clock.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "network/rooms/room_client.h"
#include "objects/layers.h"
#include "physics/collider.h"
#include "physics/rigid_body.h"
#include "picture/visual.h"
#include "player/bot_name.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "running_gear/movement_part.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "tuning/heli_settings.h"

namespace {
constexpr float TurretHeight = 0.8f, LengthOverWheels = 3.6f;

// Inactive objects are moved too, so a part that is switched on later already has the right layer.
// Only objects on the layer of other robots change; those on a layer of their own, such as
// accessories, keep it.
void MoveToLocalLayer(SceneObject& robot) {
  const int others = Layers::Number("NonLocalPlayer"), own = Layers::Number("LocalPlayer");
  robot.Walk(Which::InactiveToo, [&](SceneObject& object) {
    if (object.layer == others) object.layer = own;
    return false;
  });
}

void CopyDriveTrain(const Body& body, DriveTrain& train) {
  train.gearRatios = body.gearRatioCurve;
  train.torqueCurve = body.torqueCurve;
  train.brakeTorque = body.brakeTorque;
  train.minRPM = body.minRPM;
}

// The name is compared with the one the room already holds, so that repeated refreshes of the same
// body do not set it again.
void PresentAsOwn(Player& player) {
  MoveToLocalLayer(player.Object());
  if (!player.isMine || !player.IsInRoom()) return;
  const std::string name = OwnBotName(*player.body);
  if (RoomClient::PropertiesOf(RoomClient::OwnId()).Read("botname", "") != name)
    RoomClient::SetMemberProperty(RoomClient::OwnId(), "botname", name);
}
}  // namespace

// The figures are worked out at once, but the costly work on colliders, accessories and camouflage
// is only flagged here and left to FinishAssembly, so several changes in a row cost one pass.
void Player::CustomizationChanged(const PlayerCustomizable*, const PlayerCustomizable* now) {
  const CustomizationType kind = now->customizationType;
  if (kind == CustomizationType::Addon || kind == CustomizationType::Movement) BodyUpdated();
  if ((kind == CustomizationType::Weapon || kind == CustomizationType::Turret) && movementPart)
    movementPart->PlaceAirframe();
  timeLastCustomizationChanged = Clock::Now();

  RefreshCustomizationStatsChange();
  totalWeight = playerCustomization->CalculatedTotalWeight();
  RefreshMaxHealth();
  updateColliders = refreshAccessories = true;
  RefreshCamoEtc();
}

// The order matters: RefreshBodyStuff raises the flags for colliders and camouflage, and both are
// tested after it, so they are served in the same call. Each flag is cleared before its work
// starts, which lets a request made during that work stand.
void Player::FinishAssembly() {
  if (std::exchange(refreshAccessories, false)) playerCustomization->RefreshAccessories(true);
  if (std::exchange(updateBody, false)) RefreshBodyStuff();
  if (std::exchange(updateColliders, false)) RefreshColliders();
  if (!std::exchange(refreshCamo, false)) return;
  customizableCamo->ApplyCamo();
  customizableBody->RefreshRenderers();
  // New visuals of a hidden robot must not show for a frame.
  if (didStart || IsInRoom()) customizableBody->SetRenderersEnabled(visible, visible && figure->outline);
}

void Player::RefreshBodyStuff() {
  vehicleBodyReferences->SuitMovement(*movement, !body->human);
  for (CustomizedPart* slot : playerCustomization->Slots())
    if (slot->customizationType == CustomizationType::Thruster ||
        slot->customizationType == CustomizationType::Addon)
      slot->RecalculatePositions();
  if (isMine || isCustomizationPlayer) PresentAsOwn(*this);
  figure->keepsDetail = isMine || isCustomizationPlayer;
  figure->wearsWholePictures = figure->keepsDetail && GameSettings::Graphics().useHighResTextureLoader;
  figure->combinesPieces =
      !isMine && GameSettings::Graphics().combinePlayerMeshes && GameSettings::Graphics().useTextureArrays;

  // The weight comes before what is derived from it: the rotor's factor below divides it by the
  // body's optimal weight, so 1200 on a body made for 1000 reads the curve at 1.2.
  totalWeight = playerCustomization->CalculatedTotalWeight();
  const float ofPerks = bodyClassCustomizationStatsChange.accelMultiplier;
  weightAccelMult = ofPerks * (HasRotor() ? GameSettings::Heli().forceMultiplierVsWeightOfMaxWeight.At(
                                                totalWeight / body->optimalWeight)
                                          : playerCustomization->WeightAccelMult());
  CopyDriveTrain(*body, *carController);
  carController->vehicleAcceleration = playerCustomization->GetAccelFromWeight() * ofPerks;
  carController->maxSpeed = playerCustomization->GetSpeedFromWeight();
  // Comes after the new gear curve has been copied into the controller, so that it works with the
  // curve of this body and not of the last one.
  carController->GearRatiosChanged();

  nameTagTransform->local.position =
      activeTurretDefaultPosition + Up * GameSettings::Graphics().nametagUpHeight;
  RefreshDimensions();
  // Colliders and camouflage depend on the parts placed above. FinishAssembly tests these two
  // flags right after this method returns.
  refreshTeam = updateColliders = refreshCamo = true;
}

// Collects anew instead of adding, so colliders of removed parts drop out. Accessories are left
// out of the list, though they stay on the robot.
void Player::RefreshColliders() {
  const int accessoryLayer = Layers::Number("AccessoryRobot");
  colliders.clear();
  for (Collider* collider : Object().AllBelow<Collider>())
    if (collider->Object().layer != accessoryLayer) colliders.push_back(collider);
  vehicleBodyReferences->RefreshColliders(HasLegs(), *this);
  RefreshMaxHealth();
  RefreshPlayerPartColliders();
}

// The map holds inactive parts as well, since a hit names its part by index, while activePPCs
// holds just those active in the scene. If two parts share an index, try_emplace keeps the first
// one found.
void Player::RefreshPlayerPartColliders() {
  playerPartColliders.clear();
  activePPCs.clear();
  for (PlayerPartCollider* part : Object().AllBelow<PlayerPartCollider>(Which::InactiveToo)) {
    playerPartColliders.try_emplace(part->partIndex, part);
    if (part->Object().IsActiveInScene()) activePPCs.push_back(part);
  }
  RecalculateMass();
}

void Player::RecalculateMass() {
  constexpr float Lightest = 100;  // its own wheels would throw a lighter robot off the map
  rigidbody->mass = std::max(body->mass, Lightest);
}

void Player::MovementTypeChanged() {
  // Without legs the body must be free to turn and move by physics, so any hold on it is released.
  // With legs the flags are left as they are.
  if (!HasLegs()) rigidbody->freezesRotation = rigidbody->freezesPosition = false;
  BodyUpdated();
}

void Player::SetMovementSizeSpeed(MovementType type, float size) {
  const Movement& part = PlayerCustomizables::Get(type);
  const float factor = part.factorToApplySizeToSpeed;
  // Size changes speed in proportion to the factor: with a factor of 0.5 and a part 1.2 times its
  // normal size, the result is 1 + 0.5 * 0.2 = 1.1. A factor of 0 is answered first, so the
  // division is skipped where size has no say.
  movementSizeSpeed = factor == 0 ? 1 : 1 + factor * (size / part.sizeForNormalSpeed - 1);
}

// Measures the hull in the robot's own space, so the result does not depend on where it stands or
// which way it faces. Without a body centre it starts from a box of one unit a side. The addon
// loop ends at the first slot that yields none.
void Player::RefreshDimensions() {
  const auto inRobot = [&](const SceneObject& object, Vector3 point) {
    return Object().ToLocal(object.ToWorld(point));
  };
  Box box =
      bodyCenter ? Box::Around(inRobot(*bodyCenter, {}), bodyCenter->localScale) : Box::Around({}, {1, 1, 1});
  for (int i = 0; const AddonOnVehicle* addon = GetAddonOnSlot(i); i++) {
    if (!addon->IsOnHull()) continue;
    const Box& bounds = addon->Shape()->Whole()->bounds;
    // An addon may be turned against the robot, so its corners go through world space into the
    // robot's. Growing by both lets the box cover either order of low and high after the turn.
    box.Grow(inRobot(*addon->spawnedObject, bounds.low));
    box.Grow(inRobot(*addon->spawnedObject, bounds.high));
  }
  localCenterPosCached = box.Middle();
  dimensionsCached = box.Size();
  UpdateCenterPosition();

  // All that is seen: from the ground to the top of the turret.
  figure->size.y = inRobot(*activeTurret, Up * TurretHeight).y;
  constexpr float LongestHull = 4.6f;  // blades reach farther, but darken no ground
  // The length is kept between 3.6 and 4.6: a hull of 3 counts as 3.6, since the wheels reach that
  // far, and one of 6 counts as 4.6.
  figure->size.z = std::clamp(dimensionsCached.z, LengthOverWheels, LongestHull);
  VisibilityChecker& checker = *customizableBody->visibilityChecker;
  checker.size = figure->size;
  checker.middle = checker.Object().ToLocal(Object().ToWorld(Up * (figure->size.y / 2)));
}

// The cached middle is local and holds until the parts change, but the world point is out of date
// once the robot moves, so this must be called again after a move.
void Player::UpdateCenterPosition() {
  centerPosition = Object().ToWorld(localCenterPosCached);
}

// What can be asked of a robot and is kept nowhere.
#include "assembly/addon_on_vehicle.h"
#include "assembly/player_customization.h"
#include "base/log.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "core/colors.h"
#include "locomotion/first_person_movement.h"
#include "network/rooms/network_view.h"
#include "network/rooms/room_client.h"
#include "physics/rigid_body.h"
#include "physics/wheel.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"
#include "weapons/guns/car_gun.h"

// An id of 0 is a view without a number from the network, so such a robot counts as outside.
bool Player::IsInRoom() const {
  return view && view->id != 0;
}

// Without a room, or offline, no other machine could move the robot, so bots too count as
// simulated here although isMine is false.
bool Player::IsSimulatedHere() const {
  return isMine || !IsInRoom() || RoomClient::IsOffline();
}

// Null outside a room, and callers must check for it, as PaintColor does before it reads the
// properties.
const RoomMember* Player::OwnerMember() const {
  return IsInRoom() ? RoomClient::FindMember(view->OwnerId()) : nullptr;
}

Color Player::PaintColor() const {
  const RoomMember* owner = OwnerMember();
  return owner ? Colors::HexToRGB(owner->properties.Read("color", "")) : paintOutsideRooms;
}

// If both flags of the body are equal they decide nothing, and the team settles it.
bool Player::LooksAlien() const {
  return body->human != body->alien ? body->alien : team == AlienTeam;
}

Vector3 Player::Velocity() const {
  if (!IsSimulatedHere()) return syncedVelocity;
  // The body of a walker has the speed that it wants, also while it runs against a wall.
  return HasLegs() ? fpsMovement->velocityLastStep : rigidbody->Velocity();
}

// Squares are compared, which spares the root: a speed of 1.4 gives 1.96, less than 2.25, and
// counts as standing still. From 1.5 on the velocity passes unchanged.
Vector3 Player::VelocityForSpread() const {
  constexpr float LeastSpeed = 1.5f;
  const Vector3 velocity = Velocity();
  return Dot(velocity, velocity) < LeastSpeed * LeastSpeed ? Vector3{} : velocity;
}

// The point lies on the robot's own vertical axis, at the height where its first wheel ends, not
// beneath that wheel. Walkers, and robots whose first wheel is missing, give their origin instead.
Vector3 Player::BaseOfWheelPosition() const {
  const SprungWheel* wheel =
      HasLegs() || carController->wheels.empty() ? nullptr : carController->wheels[0].Get();
  if (!wheel) return Object().Position();
  const SceneObject& mount = wheel->Object();
  // Height in the robot's own space. With the mount at 0.5, middle 0, travel 0.2 and
  // targetPosition 0.5 the hub is at 0.4, and a radius of 0.3 at scale 1 puts the base at 0.1.
  const float hub =
      Object().ToLocal(mount.Position()).y + wheel->middle.y - wheel->travel * wheel->targetPosition;
  return Object().ToWorld(Up * (hub - wheel->radius * mount.localScale.y));
}

int Player::MotorsInTact() const {
  int working = 0;
  // The flag is read first in the condition, so that i moves on for missing wheels too and stays
  // in step with the wheels.
  for (size_t i = 0; const SprungWheel* wheel : carController->wheels)
    working += carController->wheelWorking[i++] && wheel && wheel->IsEnabled();
  return working;
}

bool Player::HasWings() const {
  return movement->wings;
}

bool Player::HasRotor() const {
  return movement->helicopter;
}

bool Player::HasLegs() const {
  return movement->legs;
}

// As fresh as the last NoteGround, which sets hasGroundThisFrame.
bool Player::IsHovering() const {
  return movement->hover && hasGroundThisFrame;
}

bool Player::InSpawnBox() const {
  return holdingBox;
}

float Player::RespawnMoveInvincibilityTime() const {
  const GameGeneralSettings& general = GameSettings::General();
  if (!Gamemodes::CurrentGamemode().canChooseSpawn) return general.regularForcefieldTime;
  // Here -1 stands for a spawn at the base, any other number for a conquest point.
  return lastSpawnConquestPointID == -1 ? general.forcefieldTimeForBaseSpawn
                                        : general.forcefieldTimeForPointSpawn;
}

const Weapon* Player::ActiveWeapon() const {
  return &PlayerCustomizables::Get(activeWeaponType);
}

// Null, after an error in the log, for an index outside carGuns, and so for any index while there
// are no guns.
CarGun* Player::ActiveCarGun() const {
  if (activeCarGunIndex >= 0 && activeCarGunIndex < std::ssize(carGuns)) return carGuns[activeCarGunIndex];
  Log::Error("active car gun index ", activeCarGunIndex);
  return nullptr;
}

AddonOnVehicle* Player::GetAddonOnSlot(int slot) const {
  return static_cast<AddonOnVehicle*>(playerCustomization->Slot(CustomizationType::Addon, slot));
}

// Slots are walked from 0 until one comes back null, so addons behind a gap aren't found. Of twins
// the one in the lower slot is returned.
AddonOnVehicle* Player::GetAddon(AddonType type) const {
  for (int i = 0; AddonOnVehicle* slot = GetAddonOnSlot(i); i++)
    if (slot->playerCustomizable->customizationID == int(type)) return slot;
  return nullptr;
}

float Player::GetSpatialBlend() const {
  const bool looksThroughSights =
      activeControl == ActiveControlType::Gun || activeControl == ActiveControlType::FPGun;
  return isMine && looksThroughSights && CarSmoothFollow::Instance && ActivePlayer() == this ? 0 : 1;
}

// False for every robot while there is no LocalPlayer, however near the camera is.
bool Player::FocusForParticles() const {
  constexpr float NearCrosshair = 4, NearCamera = 40;
  return LocalPlayer && (LocalPlayer == this || LocalPlayer->playerAimAssistAimingAt == this ||
                         angleFromCamera < NearCrosshair ||
                         (distanceFromCamera < NearCamera && renderersShown && inCameraView));
}

// A living local player goes before anyone the camera watches. The result is null when nobody is
// watched and there is no local player.
Player* Player::ActivePlayer() {
  Player* watched = CarSmoothFollow::Instance ? CarSmoothFollow::Instance->spectatingPlayer.Get() : nullptr;
  return !watched || (LocalPlayer && LocalPlayer->IsAlive()) ? LocalPlayer.Get() : watched;
}

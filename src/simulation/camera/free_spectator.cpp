/*
 * Steers a free-flying camera by look input, stick, keys and the pilot's buttons. Spectating tells
 * whether it should hold the view. Its starting place comes from HoverAboveSpawn or, when the
 * player asks to watch, from SetSpectating, and each call of Fly then moves it on by one frame.
 * Velocity and view angle carry over between calls, so the picture eases after the input.
 */
#include "camera/free_spectator.h"

#include "base/easing.h"
#include "camera/look_angles.h"
#include "core/frame_context.h"
#include "core/screen_state.h"
#include "input/joystick.h"
#include "input/keybind_mapper.h"
#include "input/pilot.h"
#include "matchmaking/network_manager.h"
#include "objects/game.h"
#include "objects/per_game.h"
#include "picture/ground.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "widgets/focus.h"

namespace {
const bool spectatorIsEntered =
    StartOption::Enter({"--fly", "", "flies freely through the map instead of following the robot"});

// A negative pitch looks up. Both limits stop short of straight up and down, where yaw loses its
// meaning.
constexpr float HighestPitch = -85, LowestPitch = 80;
constexpr float ClimbShare = 0.5f, LeastActivity = 0.1f;
constexpr float VelocityRate = 12, TurnRate = 15;
constexpr float StartHeight = 10, StartPitch = 8, LeastHeight = 1;

// A control that was reached with Tab takes the arrows and Space itself.
bool AreKeysTaken() {
  return ScreenState::Current().typing || KeyboardFocus::Holder();
}

Vector2 LevelWish() {
  // The stick goes before the keys and works even while the player types.
  if (Joystick::Current().joystickUsed) return Joystick::Current().axis;
  if (AreKeysTaken()) return {};
  // Unit keeps a diagonal from being faster: 1 and 1 become about 0.71 each.
  const Vector3 keys = Unit(Vector3{Input::Axis(InputAxis::Horizontal), Input::Axis(InputAxis::Vertical), 0});
  return {keys.x, keys.y};
}

float ClimbWish() {
  const Pilot& pilot = Pilot::Current();
  const auto isDown = [](Controls control) { return !AreKeysTaken() && KeybindMapper::IsDown(control); };
  const bool rises = pilot.jumpButtonDown || isDown(Controls::Jump);
  const bool sinks = pilot.handbrakeButtonDown || isDown(Controls::Handbrake);
  // Both at once cancel out; one alone gives 0.5 or -0.5.
  return ClimbShare * float(rises - sinks);
}
}  // namespace

FreeSpectator& FreeSpectator::Current() {
  return PerGame<FreeSpectator>();
}

bool FreeSpectator::Spectating() {
  // A request by the player holds even with a menu open or without a ground.
  if (Current().isAskedFor) return true;
  const ScreenState& screens = ScreenState::Current();
  if (!Ground::Current() || screens.mainMenuVisible || screens.garageVisible) return false;
  return Game::Options().others.contains("--fly") || (!Player::LocalPlayer && !screens.spawnScreenVisible);
}

void FreeSpectator::SetSpectating(bool isOn) {
  FreeSpectator& spectator = Current();
  // Asking again in mid-flight does not move the camera. Without a robot it starts from the pose
  // it already has.
  if (const Player* robot = Player::LocalPlayer; isOn && !Spectating() && robot) {
    const Pose& view = FrameContext::Current().cameraPose;
    const Vector3 ahead = view.rotation * Forward;
    // Whoever looks through the sights would begin in the midst of the wreck.
    const float tooNear = Length(robot->dimensionsCached) - Distance(view.position, robot->centerPosition);
    spectator.viewAngle = LookAngles(ahead);
    // With dimensions of length 5 and the view 2 from the robot's centre, the start moves 3 back;
    // from 8 away it stays where the view is.
    spectator.pose = {view.position - ahead * std::max(tooNear, 0.f), Euler(spectator.viewAngle)};
    spectator.velocity = {};
  }
  spectator.isAskedFor = isOn;
}

void FreeSpectator::HoverAboveSpawn(const Landscape& map) {
  const std::vector<MapPlaces::Spawn>& spawns = map.places.spawns;
  // Without spawns, the height of the land at the map's origin serves instead.
  const Vector3 ground = spawns.empty() ? Up * map.HeightAt({}) : spawns.front().place;
  viewAngle = {StartPitch, spawns.empty() ? 0 : spawns.front().yaw, 0};
  pose = {ground + Up * StartHeight, Euler(viewAngle)};
  velocity = {};
  isAskedFor = false;
}

Pose FreeSpectator::Fly(Vector3 lookDelta, float seconds) {
  const Vector2 level = LevelWish();
  const Vector3 wish{level.x, ClimbWish(), level.y};
  // A wish of 0.1 or less, as from a stick not quite at rest, does not count as activity.
  if (Player::LocalPlayer && Length(wish) > LeastActivity) NetworkManager::NotAFK();
  // The wish is turned by the whole view, pitch included, so flying forward while looking down
  // also sinks.
  velocity = Damp(velocity, pose.rotation * wish * GameSettings::General().freeSpectatorSpeed, VelocityRate,
                  seconds);
  pose.position = Ground::LiftOut(pose.position + velocity * seconds, LeastHeight);

  // Input reaches viewAngle at once and is clamped there; pose.rotation only eases after it.
  viewAngle = {Clamp(viewAngle.x + lookDelta.x, HighestPitch, LowestPitch),
               NormalizeAngle(viewAngle.y + lookDelta.y), 0};
  pose.rotation = Damp(pose.rotation, Euler(viewAngle), TurnRate, seconds);
  return pose;
}

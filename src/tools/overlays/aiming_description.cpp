/*
 * Writes what lies under the crosshair and how the robots near it stand into two labels, and can
 * watch other robots by itself. Both chat commands toggle the same layout and differ in
 * autoViewer. With that set, HoverOverRobot replaces the camera's pose as the view is placed, and
 * LateUpdate then casts a sphere along the view and logs the state of the scene if it meets no
 * player. The label desc is begun in PhysicsStep and extended by DescribeHit; playerDesc is begun
 * in ByAngle and extended in LateUpdate.
 */
#include "overlays/aiming_description.h"

#include "assembly/player_part_collider.h"
#include "base/clock.h"
#include "base/easing.h"
#include "base/log.h"
#include "base/random.h"
#include "camera/aim_ray.h"
#include "camera/camera_manager.h"
#include "camera/car_smooth_follow.h"
#include "chat/chat_commands.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "overlays/overlay.h"
#include "overlays/readings.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "physics/rigid_body.h"
#include "picture/camera.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "room/players.h"
#include "weapons/guns/car_gun.h"
#include "widgets/image.h"
#include "widgets/label.h"

COMPONENT(AimingDescription);

namespace {
const std::string Layout = "tools/AimingDescription";

const bool aimingIsEntered = ChatCommands::Enter({
    {"/aim", [](const std::string&) { AimingDescription::ToggleShow(); }},
    {"/taim",
     [](const std::string& line) {
       constexpr float UsualSeconds = 0.3f;
       // "/taim 0.5" leaves " 0.5", which is trimmed and read as half a second for each robot;
       // without a number it is 0.3.
       const std::string_view seconds = std::string_view(line).substr(std::string_view("/taim").size());
       AimingDescription::ToggleShowAutoViewer(NumberIn<float>(Trimmed(seconds)).value_or(UsualSeconds));
     },
     ChatCommand::MoreText},
});

std::string LayerOf(const SceneObject& object) {
  return Layers::All()[object.layer].name;
}

std::string StateOf(const RigidBody& body) {
  return Text("\nkin: ", Reading(body.isKinematic), " detc: ", Reading(body.detectsCollisions),
              "\nsleep: ", Reading(body.IsAsleep()), " g: ", Reading(body.hasGravity),
              " v:", Reading(body.Velocity()), " av: ", Reading(body.Spin()));
}

std::string Details(const Player& robot) {
  constexpr int MostParts = 6;
  const RigidBody& body = *robot.rigidbody;
  const Vector3 place = body.Exact().position;
  std::string text = Text(robot.profileName, StateOf(body), "\n", Reading(place),
                          " HP: ", Reading(robot.health), " car: ", Reading(robot.carController->IsEnabled()),
                          "\nmass: ", Reading(body.mass), " it: ", Reading(body.Inertia()));
  // Counts just the parts that have a collider. Empty entries and parts without one are written as
  // well but use up none of the six places, so the text can run to more than six lines of parts.
  int listed = 0;
  for (const PlayerPartCollider* part : robot.activePPCs) {
    if (listed == MostParts) break;
    if (!part) {
      text += "\nNULL";
    } else if (!part->collider) {
      text += Text("\n", part->Object().name, " null col ", LayerOf(part->Object()));
    } else {
      text += Text("\n", part->Object().name, " ", Reading(part->IsEnabled()), " ",
                   Reading(part->collider->IsEnabled()), " ", Reading(place, 1), LayerOf(part->Object()),
                   " G: ", Reading(part->Object().IsActiveInScene()));
      listed++;
    }
  }
  return text;
}

std::string Dump(const Player& robot) {
  RigidBody& body = *robot.rigidbody;
  std::string text = Text(robot.profileName, "\n", Reading(robot.health), "\n", Reading(body.Velocity()), " ",
                          Reading(body.Spin()), "\n", Reading(body.Exact().position), "\n",
                          Reading(body.mass), " ", Reading(body.Inertia()),
                          "\nkin: ", Reading(body.isKinematic), " detc: ", Reading(body.detectsCollisions),
                          " grav: ", Reading(body.hasGravity), " sleep: ", Reading(body.IsAsleep()));
  // Starts as a point at the body instead of an empty box at the origin, which would stretch the
  // bounds across the map. The body's position therefore lies within the result even if no part
  // has a collider.
  Box bounds{body.Exact().position, body.Exact().position};
  for (const PlayerPartCollider* part : robot.activePPCs) {
    if (!part) continue;
    const SceneObject& object = part->Object();
    text += Text("\n", object.name, " ", Reading(!part->collider || part->collider->IsEnabled()),
                 " pos: ", Reading(object.Position(), 1), LayerOf(object),
                 " GO active: ", Reading(object.IsActiveInScene()), " ", Reading(object.WorldScale()));
    if (part->collider) bounds.Grow(part->collider->Bounds());
  }
  // Reads the centre once as it is and once after it has been set to the empty value, then puts
  // the first one back. Without that last call, writing the dump would leave the robot's physics
  // changed.
  const Vector3 centre = body.CentreOfMass();
  body.SetCentreOfMass({});
  const Vector3 fresh = body.CentreOfMass();
  body.SetCentreOfMass(centre);
  return Text(text, "\nBounds: Center: ", Reading(bounds.Middle()),
              ", Extents: ", Reading((bounds.high - bounds.low) / 2), "\n", Reading(centre),
              "\n new COM: ", Reading(fresh), "\n shooting: ", Reading(robot.shooting),
              " time since shot: ", Reading(Clock::Since(robot.ActiveCarGun()->timeLastShot)));
}

std::string NameAndParent(const SceneObject& object) {
  return Text(object.name, " ", object.Parent() ? object.Parent()->name : "");
}

// Whatever has left the map, or flies about, is the likely culprit.
std::string FarthestCollider() {
  std::string text;
  // Distance is measured from the world's origin. As the comparison is strict, a collider exactly
  // at the origin is never named, and a scene without colliders gives an empty text.
  float farthest = 0;
  for (const Collider* collider : Scenes::AllOf<Collider>())
    if (const Vector3 place = collider->Object().Position(); Length(place) > farthest) {
      farthest = Length(place);
      text = Text(NameAndParent(collider->Object()), " ", Reading(place));
    }
  return text;
}

std::string FastestBody() {
  std::string text;
  float fastest = 0;
  for (const RigidBody* body : Scenes::AllOf<RigidBody>())
    if (Length(body->Velocity()) > fastest) {
      fastest = Length(body->Velocity());
      text = Text(NameAndParent(body->Object()), " ", Reading(body->Velocity()));
    }
  return text;
}

// Called with the robot nearest to the line of sight, which need not be the one that the camera
// hovers over.
void LogMiss(const Player& nearest) {
  Log::Error("DIDNT HIT PLAYER ", nearest.profileName,
             " TIME SINCE CUS CHANG: ", Reading(Clock::Since(nearest.timeLastCustomizationChanged)),
             " HP: ", Reading(nearest.health));
  Log::Error(Dump(nearest));
  Log::Error("FARTHEST COLLIDER ", FarthestCollider());
  Log::Error("FASTEST RB: ", FastestBody());
}
}  // namespace

void AimingDescription::ToggleShow() {
  ToggleOverlay<AimingDescription>(Layout).autoViewer = false;
}

void AimingDescription::ToggleShowAutoViewer(float seconds) {
  ToggleOverlay<AimingDescription>(Layout).autoViewer = true;
  // Static, so the time outlives the overlay and holds until the next "/taim".
  switchViewTime = seconds;
}

void AimingDescription::Created() {
  Instance = *this;
  // The subscriber gets the pose by reference and may overwrite it, which is how the overlay takes
  // over the view.
  CarSmoothFollow::placingView.Subscribe(*this, &AimingDescription::HoverOverRobot);
}

// False as soon as the watched robot dies or its controller is switched off. HoverOverRobot then
// picks another without waiting for the time to run out, and LateUpdate reports no miss for it.
bool AimingDescription::IsViewing() const {
  return autoViewer && currentViewingPlayer && currentViewingPlayer->IsAlive() &&
         currentViewingPlayer->carController->IsEnabled();
}

void AimingDescription::HoverOverRobot(Pose& camera) {
  constexpr float Height = 20;
  if (!autoViewer || !Object().IsActiveInScene()) return;
  if (!IsViewing() || Clock::Since(timeLastSwitchedViews) >= switchViewTime) {
    timeLastSwitchedViews = Clock::Now();
    // The pick is random among living robots other than the player's own, so the same one may come
    // up twice running. If there is none, the last choice stays and the camera remains above it.
    std::vector<Player*> others;
    for (Player* robot : Players::All())
      if (!robot->isMine && robot->IsAlive()) others.push_back(robot);
    if (!others.empty()) currentViewingPlayer = OneOf(others);
  }
  if (currentViewingPlayer)
    camera = {currentViewingPlayer->Object().Position() + Up * Height, About(Right, 90)};
}

void AimingDescription::PhysicsStep() {
  // Begins the text anew, since DescribeHit adds to it with +=.
  desc->text.clear();
  if (const auto hit = CastRay(CrosshairRay(), NoLimit))
    desc->text = Text("\n<color=red>", hit->collider->Object().name, "</color>");
}

void AimingDescription::DescribeHit(const Ray& sight) {
  constexpr Color White{1, 1, 1, 1}, Red{1, 0, 0, 1}, Grey{0.5f, 0.5f, 0.5f, 1};
  const std::optional<Hit> hit = CastRay(sight, NoLimit);
  if (!hit) {
    img->color = Grey;
    // Nothing in sight also wipes the line that PhysicsStep wrote.
    return desc->text.clear();
  }
  const SceneObject& object = hit->collider->Object();
  const PlayerPartCollider* part = object.Find<PlayerPartCollider>();
  img->color = part ? Red : White;
  // A collider can belong to the scenery, or to a part without a player, so the name of a player
  // is added just where both are there.
  desc->text += Text("\nU:", object.name, part && part->player ? " " + part->player->profileName : "", "\n",
                     LayerOf(object));
}

// Describes the one that is nearest to the line of sight, too.
std::vector<AimingDescription::PlayerWithAngle> AimingDescription::ByAngle(const Pose& camera) {
  // Details are written just for a robot less than 40 degrees from the line of sight, and each
  // nearer one replaces the text. With angles of 35, 50 and 12 the first is described, the second
  // passed over, and the third takes the first one's place.
  float best = 40;
  std::vector<PlayerWithAngle> all;
  playerDesc->text.clear();
  for (Player* robot : Players::All()) {
    if (robot->isMine) continue;
    const float angle = Angle(robot->centerPosition - camera.position, camera.rotation * Forward);
    all.push_back({robot, angle});
    if (angle >= best) continue;
    best = angle;
    playerDesc->text = Details(*robot);
  }
  // Nearest first, as LateUpdate relies on; robots at equal angles keep the order of Players::All.
  std::ranges::stable_sort(all, {}, &PlayerWithAngle::angle);
  return all;
}

void AimingDescription::LateUpdate() {
  constexpr float Width = 2, Reach = 1000;
  constexpr size_t MostListed = 4;
  const Camera* camera = CameraManager::MainCamera();
  if (!camera || !Player::LocalPlayer) return;
  const Pose eye = camera->Object().World();
  Ray sight = CrosshairRay();
  // While hovering, the cast follows the camera's own forward direction, the same one from which
  // ByAngle measures. The ray's origin stays that of the crosshair.
  if (autoViewer) sight.direction = eye.rotation * Forward;
  DescribeHit(sight);

  // IsViewing comes first, so the sphere is cast just while a living robot is being watched. Its
  // radius forgives a slightly offset robot, and the mask keeps other layers from counting as a
  // hit.
  const bool isMissed =
      IsViewing() && !CastSphere(sight, Width, Reach, {.layers = CameraManager::OnlyPlayerRaycastMask()});
  if (isMissed) Log::Error("DIDNT HIT PLAYER!! ", Reading(Clock::Now()));
  // Must run before the loop below, because it clears playerDesc and writes the details to which
  // the loop adds its list.
  const std::vector<PlayerWithAngle> robots = ByAngle(eye);
  if (isMissed && robots[0].player->IsAlive()) LogMiss(*robots[0].player);
  // Taking the smaller number keeps the span within the vector: two robots give two lines, nine
  // give four.
  for (const auto& [robot, angle] : std::span(robots).first(std::min(robots.size(), MostListed)))
    playerDesc->text += Text("\n", robot->profileName, " ", Fixed(angle, 1));
}

// Leads its camera from robot to robot, and lets the visitor rebuild the one in view: ./play --scene showroom
#include "assembly/player_customization.h"
#include "assembly/thruster_part.h"
#include "base/clock.h"
#include "base/easing.h"
#include "catalogue/player_customizables.h"
#include "core/math_utils.h"
#include "device/input.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "objects/update_order.h"
#include "physics/rigid_body.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "widgets/label.h"

namespace {
// Ties one key to one slot of the robot. The last number tells apart slots of the same kind, so
// "4", "5" and "6" lead to weapons 0, 1 and 2.
struct SlotKey {
  Key key;
  const char* cap;
  CustomizationType kind;
  int slot = 0;
};

using Kind = CustomizationType;
constexpr SlotKey SlotKeys[] = {{Key::Alpha1, "1", Kind::Body},      {Key::Alpha2, "2", Kind::Movement},
                                {Key::Alpha3, "3", Kind::Turret},    {Key::Alpha4, "4", Kind::Weapon},
                                {Key::Alpha5, "5", Kind::Weapon, 1}, {Key::Alpha6, "6", Kind::Weapon, 2},
                                {Key::Alpha7, "7", Kind::Addon},     {Key::Alpha8, "8", Kind::Addon, 1},
                                {Key::Alpha9, "9", Kind::Camo},      {Key::E, "E", Kind::Effects},
                                {Key::R, "R", Kind::Trail},          {Key::F, "F", Kind::Thruster}};

// Passes over entries that only name a cause of damage.
void FitNextPart(CustomizedPart& slot, int step) {
  // The id doubles as the index into this list, here and in the loop below.
  const auto all = PlayerCustomizables::All(slot.customizationType);
  int id = slot.playerCustomizable->customizationID;
  // Steps at least once and then on past entries that aren't enabled. Entry 0 is taken whether
  // enabled or not, which also ends the loop when no other entry can be fitted.
  do id = WrapValue(id + step, 0, int(all.size()));
  while (id != 0 && !all[id]->enabledForUse);
  slot.SetCustomization(*all[id]);
}

// Only the first accessory slot is used. The range is one longer than the list, so ten accessories
// give the ids 0 to 10, and Describe writes "none" for an id that yields no accessory.
void FitNextAccessory(PlayerCustomization& parts, int step) {
  constexpr Vector3 OnTheBonnet{0, -0.15f, 1};
  AccessoryInfo& info = parts.accessoryInfos[0];
  // The old id is read before the whole entry is overwritten, so place, angles and scale start
  // afresh with each step.
  info = {.accessoryID = WrapValue(info.accessoryID + step, 0, int(RobotAccessory::All().size()) + 1),
          .position = parts.player->activeTurretDefaultPosition + OnTheBonnet,
          .eulerAngles = {},
          .scale = 1.5f,
          .parentCustomizationType = Kind::Body};
  parts.RefreshAccessories(true);
}

std::string Describe(const Player& robot) {
  const PlayerCustomization& parts = *robot.playerCustomization;
  std::string text;
  const auto addLine = [&](const char* cap, const std::string& name) {
    text += Text("<b>", cap, "</b>   ", name, "\n");
  };
  // Slots that aren't enabled get no line, so the list names just the keys that change something
  // on this robot.
  for (const SlotKey& key : SlotKeys)
    if (const CustomizedPart& slot = *parts.Slot(key.kind, key.slot); slot.enabledForUse)
      addLine(key.cap, Text(slot.partName, ": ", slot.playerCustomizable->name));
  const RobotAccessory* accessory = parts.accessoryInfos[0].Accessory();
  addLine("0", "Accessory: " + (accessory ? accessory->accessoryName : "none"));
  return Text(text, "\nWeight ", Fixed(robot.totalWeight, 0), "   Health ", Fixed(robot.maxHealthCached, 0),
              " + ", Fixed(robot.maxShieldCached, 0), "   ", Fixed(parts.TopSpeed(false), 1), " m/s");
}
}  // namespace

// Each frame takes the keys first, then moves the tour on, then lets the camera follow. GoOn and
// the keys change only what the camera should look at, and the springs in Update carry it there.
class Showroom : public Component {
  MEMBERS(Showroom);
  static constexpr int order = UpdateOrder::Bullets;  // once the robots have started
  FIELD(Ref<Label>, partList);
  FIELD(float, secondsAtEach) = 4;

 private:
  // Angles are in degrees and turns in degrees a second. With four seconds at each robot, the walk
  // goes from -35 to about -7 degrees.
  static constexpr float Distance = 8.5f, Pitch = 13, FirstAngle = -35, WalkingTurn = 7, KeyTurn = 90,
                         WalkTime = 0.45f;
  static constexpr float PushSpeed = 1.2f, PushHeight = 2;
  // Gathered once by Enter and not renewed later. Robot() may only be called once this has an
  // entry.
  std::vector<Ref<Player>> robots;
  int current = 0;
  bool isTouring = true;
  float arrivedAt = 0, angle = FirstAngle;
  // What the camera looks at now and how fast that moves. The springs need both from frame to
  // frame, as they do for the yaw below.
  Vector3 sight, sightSpeed;
  float yaw = 0, yawSpeed = 0;

  Player& Robot() const { return *robots[current]; }
  // Adding 180 makes the camera look against the robot's heading, and so at its front. For a robot
  // that heads for 90, the first angle of -35 gives 90 + 180 + 35 = 305.
  float WantedYaw() const { return EulerOf(Robot().Object().WorldRotation()).y + 180 - angle; }
  Vector3 WantedSight() const { return Robot().Object().ToWorld(Robot().localCenterPosCached) + Up * 0.3f; }

  void Update() override {
    // Tries again in each frame until the scene has a robot, since all that follows needs one.
    if (robots.empty() && !Enter()) return;
    TakeKeys();
    if (isTouring) angle += WalkingTurn * Clock::FrameTime();
    if (isTouring && Clock::Since(arrivedAt) > secondsAtEach) GoOn(1);
    // Run after the tour may have moved on, so that the robot now in view is the one that keeps
    // its detail.
    for (Player* robot : robots) robot->figure->keepsDetail = robot == &Robot();

    sight = Spring(sight, WantedSight(), sightSpeed, WalkTime, Clock::FrameTime());
    yaw = SpringAngle(yaw, WantedYaw(), yawSpeed, WalkTime, Clock::FrameTime());
    const Rotation view = Euler({Pitch, yaw, 0});
    // Steps back from the point in sight along the view, which keeps that point in the middle of
    // the picture.
    Object().MoveTo({sight - view * Forward * Distance, view});
  }

  bool Enter() {
    for (Player* robot : Scenes::AllOf<Player>()) robots.push_back(robot);
    if (robots.empty()) return false;
    // A step of 0 stays at the first robot but starts its time and fills the list. Sight and yaw
    // are then set outright, so the camera begins in place rather than gliding in.
    GoOn(0);
    sight = WantedSight();
    yaw = WantedYaw();
    return true;
  }

  void GoOn(int step) {
    // Has to come before the index changes, or the flame of the robot left behind would go on
    // burning.
    ShowFlame(false);
    current = WrapValue(current + step, 0, int(robots.size()));
    arrivedAt = Clock::Now();
    angle = FirstAngle;
    ShowList();
  }

  void TakeKeys() {
    PlayerCustomization& parts = *Robot().playerCustomization;
    const int step = Input::IsDown(Key::LeftShift) || Input::IsDown(Key::RightShift) ? -1 : 1;
    // Also ends the tour, so that the robot doesn't slip out of view while it is being rebuilt.
    // Return asks Input itself for that reason, as it starts the tour again.
    const auto pressed = [&](Key key) {
      if (Input::WasPressed(key)) isTouring = false;
      return Input::WasPressed(key);
    };
    for (const SlotKey& key : SlotKeys) {
      if (!pressed(key.key)) continue;
      FitNextPart(*parts.Slot(key.kind, key.slot), step);
      // Lights the flame when a thruster was just fitted, and puts it out after a change of any
      // other part.
      ShowFlame(key.kind == Kind::Thruster);
      ShowList();
    }
    if (pressed(Key::Alpha0)) {
      FitNextAccessory(parts, step);
      ShowList();
    }
    if (pressed(Key::Space)) Push();
    if (pressed(Key::RightArrow)) GoOn(1);
    if (pressed(Key::LeftArrow)) GoOn(-1);
    // The press is asked for first because it ends the tour, and the held key then goes on turning
    // the view.
    if (pressed(Key::A) || Input::IsDown(Key::A)) angle -= KeyTurn * Clock::FrameTime();
    if (pressed(Key::D) || Input::IsDown(Key::D)) angle += KeyTurn * Clock::FrameTime();
    // The time of arrival stays as it was, so a tour taken up again after a long stop moves on to
    // the next robot at once.
    if (Input::WasPressed(Key::Return)) isTouring = true;
  }

  void Push() {
    RigidBody& body = *Robot().rigidbody;
    // Pushes sideways at a point above the centre of mass, so the robot tips as well as slides.
    body.PushAt(Robot().Object().Aside() * PushSpeed, body.WorldCentreOfMass() + Up * PushHeight,
                PushKind::VelocityChange);
  }

  void ShowFlame(bool burning) { Robot().Object().FindBelow<ThrusterPart>()->SetBurning(burning); }

  void ShowList() {
    if (partList) partList->text = Describe(Robot());
  }
};
COMPONENT(Showroom);

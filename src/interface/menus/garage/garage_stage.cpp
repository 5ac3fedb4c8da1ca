/*
 * Shows the garage hall of the robot's team and keeps the robot on its stand with the active part
 * on display. Refresh picks the hall, puts the robot back on the stand if its body or movement
 * part changed, finishes the assembly and hands the active slot to the dust, outline and camera
 * helpers. Those helpers look through the robot's slots and objects, so they run last. Between
 * refreshes, Update decides whether the guns fire and PhysicsStep holds the robot in place.
 */
#include "menus/garage/garage_stage.h"

#include "assembly/player_customization.h"
#include "assembly/thruster_part.h"
#include "base/random.h"
#include "catalogue/body.h"
#include "catalogue/cosmetics.h"
#include "catalogue/movement.h"
#include "catalogue/saved_loadout.h"
#include "core/colors.h"
#include "core/screen_state.h"
#include "menus/garage/camera_pan.h"
#include "objects/component_entry.h"
#include "physics/collider.h"
#include "physics/collision_shape.h"
#include "physics/rigid_body.h"
#include "picture/quality.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "running_gear/wheel_skid.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"

COMPONENT(GarageStage);

using Kind = CustomizationType;

// Colours and effects have no object of their own, and point to a part that shows them.
static const CustomizedPart& ShownOn(const CustomizedPart& slot) {
  const PlayerCustomization& robot = *slot.playerCustomization;
  switch (slot.customizationType) {
    case Kind::Camo:
      return *robot.Slot(Kind::Turret);
    case Kind::TracerColor:
      return *robot.Slot(Kind::Weapon);
    case Kind::Effects:
      return *robot.Slot(Kind::Body);
    case Kind::Trail:
      return *robot.Slot(Kind::Thruster);
    case Kind::Dust:
      return *robot.Slot(Kind::Movement);
    default:
      return slot;
  }
}

// Many addons have their origin at the hull's, wherever they are seen.
Vector3 MiddleOf(const CustomizedPart& chosen) {
  const CustomizedPart& slot = ShownOn(chosen);
  // A slot with a selectablePartButtonTransform is located by its anchor alone, so its shape is
  // left out here. The anchor also serves a part without a shape or without a whole mesh, which
  // lets the last line dereference both.
  const Visual* shape = slot.selectablePartButtonTransform ? nullptr : slot.Shape();
  if (!shape || !shape->Whole()) return slot.ButtonAnchor().Position();
  return shape->Object().ToWorld(shape->Whole()->bounds.Middle());
}

// Only the body's distance depends on the robot: a dimensionsCached of length 5 gives 0.9 * 5 + 3
// = 7.5, and from a length of about 7.8 the limit of 10 holds. AimCamera cuts the result again at
// maxDistanceForCamera, so with its initial 8.5 a result of 10 becomes 8.5.
static float LookDistanceFor(Kind kind, const Player& robot) {
  constexpr float Farthest = 10;
  switch (kind) {
    case Kind::Weapon:
      return 3;
    case Kind::Turret:
      return 5.5f;
    case Kind::Addon:
      return 6;
    case Kind::Body:
      return std::min(0.9f * Length(robot.dimensionsCached) + 3, Farthest);
    case Kind::Camo:
    case Kind::Effects:
    case Kind::Trail:
    case Kind::Dust:
      return 8;
    default:
      return Farthest;
  }
}

// The halls stop nothing but the camera, and few players ever see both.
static void MakeSolid(SceneObject& hall) {
  // Refresh schedules this every time, so a hall that has colliders already is left alone. Without
  // the check each refresh would add another set of walls.
  if (!hall.AllBelow<ShapeCollider>().empty()) return;
  for (const Visual* visual : hall.AllBelow<Visual>())
    visual->Object().Add<ShapeCollider>([&](ShapeCollider& wall) {
      const ModelSkin skin = visual->shape->Skin(FarDetail);
      wall.shape = CollisionShape::FromTriangles(skin.corners, skin.indices);
      wall.isHitBox = wall.isFixed = true;
    });
}

void GarageStage::Refresh() {
  const CustomizedPart& slot = *Garage().activeCustomizedPart;
  const Kind kind = slot.customizationType;
  humanHall->SetActive(robot->team == HumanTeam);
  alienHall->SetActive(robot->team != HumanTeam);
  constexpr float Moment = 0.25f;  // the garage opens sooner for it, and no camera gets to a wall by then
  // The hall is picked when the timer fires, not now. If the team changes within that quarter of a
  // second, the hall that is then visible gets the walls.
  After(Moment, [this] { MakeSolid(humanHall->IsActive() ? *humanHall : *alienHall); });

  // Only another body or movement part changes how the robot stands, so for other parts it isn't
  // dropped again. Both remembered pointers begin as null, so the first refresh places it. The
  // speed is cleared so that no earlier fall carries over.
  if (standingBody != robot->body || standingMovement != robot->movement) {
    standingBody = robot->body;
    standingMovement = robot->movement;
    robot->rigidbody->Place(stand->World());
    robot->rigidbody->SetVelocity({});
  }
  robot->paintOutsideRooms = SavedLoadout::PaintOf(BodyType(robot->body->customizationID));
  robot->RefreshCamoEtc();
  robot->FinishAssembly();
  robot->health = robot->maxHealthCached;  // or a sturdier body would smoke

  // For every kind but a weapon this goes back to gun 0, also for a tracer colour, for which
  // Update keeps the robot shooting.
  robot->activeCarGunIndex = kind == Kind::Weapon ? slot.slotNumber : 0;
  // Called with false as well, so the flame goes out once another part is chosen. The cast relies
  // on the thruster slot holding a ThrusterPart.
  static_cast<ThrusterPart*>(robot->playerCustomization->Slot(Kind::Thruster))
      ->SetBurning(kind == Kind::Thruster);
  ShowDust(slot);
  OutlinePart(slot);
  AimCamera(slot);
}

void GarageStage::OutlinePart(const CustomizedPart& chosen) {
  const Color color =
      GameSettings::Graphics().outlineEffectColorsHangar[ScreenState::Current().garageTeam == AlienTeam];
  // When nothing may be outlined the loop still runs, because it also clears the outline of the
  // part chosen before. Slots are compared by address, so the chosen one has to be the robot's own
  // slot and not a copy.
  const bool isOutlined = Quality::current.level != QualityLevel::Low &&
                          chosen.customizationType != Kind::Body && chosen.customizationType != Kind::Camo;
  for (const CustomizedPart* slot : robot->playerCustomization->Slots())
    if (slot->spawnedObject)
      for (Visual* visual : slot->spawnedObject->AllBelow<Visual>())
        visual->outline = isOutlined && slot == &chosen ? std::optional(color) : std::nullopt;
}

void GarageStage::AimCamera(const CustomizedPart& slot) {
  constexpr float DistanceToAccessories = 8;
  if (Garage().IsEditingAccessories()) {
    robot->animateGunEulerAngles = false;  // what is under the pointer has to hold still
    // Returning here leaves the last LookFromBehind setting as it was.
    return cameraPan->LookAt(*robot->bodyCenter, DistanceToAccessories);
  }
  const Kind kind = slot.customizationType;
  const bool isEquipment = kind == Kind::Weapon || kind == Kind::Addon;
  const bool isOnSlot = isEquipment || kind == Kind::Thruster || kind == Kind::Turret;
  SceneObject& target = isOnSlot ? slot.ButtonAnchor() : *robot->bodyCenter;
  // MiddleOf answers in world space, so the point is brought into the target's own space. Kinds
  // that aren't on a slot of their own look straight at the body's centre, with no offset.
  cameraPan->LookAt(target, std::min(LookDistanceFor(kind, *robot), maxDistanceForCamera),
                    isOnSlot ? target.ToLocal(MiddleOf(slot)) : Vector3{});
  robot->animateGunEulerAngles = !isEquipment && kind != Kind::Turret;  // or the part would swing about
  // Set on every call, so the view comes round again when a part that is seen from behind is left.
  cameraPan->LookFromBehind(kind == Kind::Thruster || kind == Kind::Trail || kind == Kind::Dust);
}

void GarageStage::ShowDust(const CustomizedPart& slot) {
  // Stays empty for every kind but dust, and then the loop below stops the skids that an earlier
  // choice had started.
  std::optional<Color> color;
  if (slot.customizationType == Kind::Dust) {
    const auto& dust = static_cast<const DustColor&>(*slot.playerCustomizable);
    // A dust without colours counts as plain, as OneOf would have nothing to pick from. With
    // several colours each refresh picks anew.
    const bool isPlain = dust.isNone() || dust.dustColor.empty();
    color = isPlain ? Color{0.5f, 0.5f, 0.5f, 1} : OneOf(dust.dustColor);
  }
  for (WheelSkid* skid : robot->Object().AllBelow<WheelSkid>())
    color ? skid->ShowSkid(*color) : skid->StopShowSkid();
}

void GarageStage::Update() {
  // Both flags are set anew each frame from isTestFiring and the active slot. Test shots are
  // therefore heard, while those that only show a tracer colour are silent.
  robot->firesSilently = !isTestFiring;  // a tracer is chosen by its look
  robot->shooting = isTestFiring || Garage().activeCustomizedPart->customizationType == Kind::TracerColor;
}

// It may settle on its springs, but neither roll off nor be pushed away by its own guns.
void GarageStage::PhysicsStep() {
  RigidBody& body = *robot->rigidbody;
  // Rotation, x and z come from the stand in every step. Only the height and the vertical speed
  // are taken over from the simulation, which leaves the springs free to work.
  Pose held = stand->World();
  held.position.y = body.Exact().position.y;
  body.Place(held);
  body.SetVelocity(Up * body.Velocity().y);
  body.SetSpin({});
}

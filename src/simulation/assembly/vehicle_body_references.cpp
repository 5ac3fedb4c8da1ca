/*
 * Finds the named places of a body's shape, and builds on them its colliders, its antenna and what
 * carries the wheels. Created does this once; AddHitBoxes relies on the hullBox it leaves behind.
 * SuitMovement may be called again for each change of movement part, and swaps or hides arms,
 * legs, axle, mudguards and flanks to match. Everything goes through the hull's Visual, and
 * without one the places stay empty.
 */
#include "assembly/vehicle_body_references.h"

#include "assembly/antena_wobble.h"
#include "assembly/player_part_collider.h"
#include "assembly/whip_antenna.h"
#include "catalogue/movement.h"
#include "objects/component_entry.h"
#include "objects/layers.h"
#include "physics/collider.h"
#include "picture/visual.h"
#include "robot/player.h"

COMPONENT(VehicleBodyReferences);

namespace {
constexpr int ArmCount = 4;
constexpr float GroundClearance = 0.5f;
// No wheel shall sink into a wall, and no hull that overhangs its wheels catch at the foot of a ramp.
constexpr float LengthOverWheels = 3.6f;
constexpr float HullFriction = 0.15f;
constexpr float WidthOverWheels = 2.2f;
constexpr Vector3 EngineSize{0.9f, 0.5f, 0.3f};

// Tracks count as hanging on arms too; callers that want only wheels test for them separately.
bool HangsOnArms(const Movement& movement) {
  const bool bringsItsOwn = movement.TypeOfMovement == MovementType::LiftedWheels ||
                            movement.TypeOfMovement == MovementType::BotWheels;
  return movement.ByKind(!bringsItsOwn, false, false, false);
}
}  // namespace

void VehicleBodyReferences::Created() {
  // Must come first, since Node looks places up through it.
  hull = Object().Find<Visual>();
  bodyCenter = Node("bodyCenter");
  turboTrailPos = Node("turboTrailPos");
  engine = Node("fx_engine");
  if (SceneObject* foot = Node("whip")) {
    Visual& antenna = Visual::Place("body_antenna", *foot);
    antenna.Object().Add<WhipAntenna>();
    antenna.Object().Add<AntenaWobble>();
    antennaHalo = antenna.Node("antennaHalo");
  }
  // Missing anchors are stored as null, so that an index still names the same arm; SuitMovement
  // skips them.
  for (int i = 0; i < ArmCount; i++) wheelLegs.push_back(Node(Text("wheelLegs_", i)));
  AddWheelCarriers();
  if (bodyCenter) AddColliders();
}

void VehicleBodyReferences::AddWheelCarriers() {
  // The list's own length is the next number to look for, so the legs must be numbered from 0
  // without gaps.
  while (SceneObject* leg = Node(Text("wheelRotations_", wheelRotations.size()))) {
    Visual::Place("body_leg_alien", *leg);
    wheelRotations.push_back(leg);
    fakeWheelPositions.push_back(leg->AddChild("Hub"));
  }
  middleAxle = Node("middleAxle");
  if (!middleAxle) return;
  Visual::Place("body_axle", *middleAxle);
  // One hub for each end, after those of the legs: with two legs these are entries 2 and 3.
  for (int i = 0; i < 2; i++) fakeWheelPositions.push_back(middleAxle->AddChild("Hub"));
}

SceneObject* VehicleBodyReferences::Node(std::string_view anchor) const {
  return hull ? hull->Node(anchor) : nullptr;
}

void VehicleBodyReferences::AddColliders() {
  Box body = Box::Around(bodyCenter->local.position, bodyCenter->localScale);
  // Shots must not slip through between the hull and its turret.
  if (const SceneObject* turret = Node("turret"))
    body.high.y = std::max(body.high.y, turret->local.position.y);
  hullBox = body;
  PlayerPartCollider::AddHitBox(Object(), body, PartType::Body, HullPart);
  // Centred on the hull's rear face, so half of the engine's depth, 0.15, sticks out and can be
  // hit from behind.
  const Vector3 stern{0, body.Middle().y, body.low.z};
  PlayerPartCollider::AddHitBox(Object(), Box::Around(stern, EngineSize), PartType::Engine, EnginePart);

  Box solid = body;
  // The solid boxes start at this height whatever the hull's own underside is; the hit box above
  // keeps its full height.
  solid.low.y = GroundClearance;
  const Vector3 size = solid.Size();
  const float width = std::max(size.x, WidthOverWheels);
  // The box for ground and walls has a fixed length, the bumper the hull's own. Both are at least
  // 2.2 wide: a hull of 1.8 is widened, one of 2.5 stays.
  worldCollider = AddSolid(Box::Around(solid.Middle(), {width, size.y, LengthOverWheels}), "WheelCollider");
  bumper = AddSolid(Box::Around(solid.Middle(), {width, size.y, size.z}), "OnlyBotCollision");
}

BoxCollider& VehicleBodyReferences::AddSolid(const Box& box, std::string_view layer) {
  // Made like a hit box so that it also names the robot and the hull to whatever touches it, then
  // taken out of the hit boxes below.
  BoxCollider& solid = PlayerPartCollider::AddHitBox(Object(), box, PartType::Body, HullPart);
  solid.Object().name = layer;
  solid.Object().layer = Layers::Number(layer);
  solid.isHitBox = false;
  solid.friction = HullFriction;
  // The lower friction of the two surfaces counts, so a rough wall can't make the hull grip more
  // than HullFriction.
  solid.frictionMix = SurfaceMix::Minimum;
  return solid;
}

void VehicleBodyReferences::AddHitBoxes(const std::vector<ExtraHitBox>& boxes) {
  for (const ExtraHitBox& wanted : boxes) {
    const ModelAnchor* place = hull && hull->Whole() ? hull->Whole()->Anchor(wanted.place) : nullptr;
    if (!place) continue;
    // With `outwards` {0, 0, 1} and a hull reaching to z = 2, an anchor at 1.5 is 0.5 deep and the
    // box is centred at 2. An anchor at 2.3 has a depth of -0.3, which is cut to 0, so the box
    // stays there. `outwards` must have length 1 or be zero; zero leaves the box at its anchor.
    const Vector3 face = hullBox.Middle() + Scale(hullBox.Size() / 2, wanted.outwards);
    const float depth = Dot(face - place->place.pose.position, wanted.outwards);
    const Vector3 middle = place->place.pose.position + wanted.outwards * std::max(depth, 0.f);
    SceneObject& object = PlayerPartCollider::AddHitBox(Object(), Box::Around(middle, wanted.size),
                                                        wanted.partType, wanted.partIndex)
                              .Object();
    PlayerPartCollider& part = *object.Find<PlayerPartCollider>();
    part.totalDamageMultiplier = wanted.totalDamageMultiplier;
    // Both are set, because Created copies startHealth into health only once.
    part.startHealth = part.health = wanted.startHealth;
    if (wanted.partType == PartType::FallOff) part.piece = wanted.place;
  }
}

void VehicleBodyReferences::RefreshColliders(bool isLegs, const Player& player) {
  // Only the collider for ground and walls is switched; the bumper stays as it is.
  if (worldCollider) worldCollider->SetEnabled(!isLegs && (player.IsAlive() || player.isCustomizationPlayer));
}

void VehicleBodyReferences::SuitMovement(const Movement& movement, bool isAlienBody) {
  const char* wanted = !HangsOnArms(movement)           ? ""
                       : isAlienBody || !movement.human ? "body_arm_alien"
                                                        : "body_arm_human";
  ShowPieces("guard_", HangsOnArms(movement) && !movement.tracks &&
                           movement.TypeOfMovement != MovementType::HugeWheels);
  carriesWheels = HangsOnArms(movement) || movement.wings;
  for (SceneObject* leg : wheelRotations) leg->SetActive(carriesWheels);
  if (middleAxle) middleAxle->SetActive(HangsOnArms(movement));
  showsFlanks = movement.ByKind(!movement.tracks, false, true, true);
  ShowPieces("flank_", showsFlanks);
  // Only the arms may be skipped when unchanged. The steps above depend on more than their shape:
  // huge wheels can use the same arms as others, but hide the mudguards.
  if (arms == wanted) return;
  for (SceneObject* leg : wheelLegs) {
    if (!leg) continue;
    // `arms` still names the old shape here, which is how it is found; it may only change after
    // the loop.
    if (SceneObject* old = arms.empty() ? nullptr : leg->At(arms)) old->Discard();
    if (*wanted) Visual::Place(wanted, *leg);
  }
  arms = wanted;
}

Visual* VehicleBodyReferences::Piece(std::string_view anchor) const {
  return hull ? hull->Piece(anchor) : nullptr;
}

void VehicleBodyReferences::ShowPieces(std::string_view anchorStart, bool shown) {
  // A hull still in one piece shows everything already, so there is nothing to do for `shown`.
  // Once split, pieces must be switched on again one by one.
  const Model* whole = hull ? hull->Whole() : nullptr;
  // Pieces of their own cost a draw each, so they are only split off to be hidden.
  if (!whole || (shown && hull->shape.get() == whole)) return;
  // The unfolded pieces are in the order of the model's own, so one index serves both.
  for (size_t i = 0; i < whole->pieces.size(); i++)
    if (whole->pieces[i].anchor.starts_with(anchorStart)) hull->Unfold()[i]->Object().SetActive(shown);
}

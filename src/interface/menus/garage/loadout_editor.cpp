#include "menus/garage/loadout_editor.h"

#include "assembly/accessory_on_bot.h"
#include "assembly/customizable_body.h"
#include "assembly/customizable_turret.h"
#include "assembly/player_customization.h"
#include "backend/account/account_login.h"
#include "backend/account/account_manager.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/random.h"
#include "catalogue/body.h"
#include "catalogue/cosmetics.h"
#include "catalogue/customization.h"
#include "catalogue/ownership.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "menus/garage/robot_surface.h"
#include "robot/player.h"

using Kind = CustomizationType;

static void DropWithdrawnOptions(const PlayerCustomizable& part) {
  for (int kind = 0; kind < std::ssize(OptionKindsOf(part)); kind++)
    if (std::ranges::count(OptionsFor(part, kind), &SavedOption(part, kind)) == 0)
      SavedLoadout::SaveAsSelected(*PlayerCustomizables::GetCustomization(part.customizationType, kind, 0),
                                   part);
}

static PartList PartsThatComeWith(const PlayerCustomizable& part) {
  if (part.customizationType != Kind::Camo) return {};
  const auto& camo = static_cast<const Camo&>(part);
  return {&PlayerCustomizables::Get(camo.effectType), &PlayerCustomizables::Get(camo.trailType),
          &PlayerCustomizables::Get(camo.dustColorType)};
}

Fitting LoadoutEditor::FittingOf(const CustomizedPart& slot) const {
  Fitting fitting{slot.customizationType, slot.extraID, robot.body->TypeOfBody, robot.team};
  for (const CustomizedPart* other : robot.playerCustomization->Slots())
    if (other != &slot && other->enabledForUse) fitting.inOtherSlots.push_back(other->playerCustomizable);
  fitting.mustFly = SavedLoadout::MustFly();
  return fitting;
}

const PlayerCustomizable* LoadoutEditor::SavedIn(const CustomizedPart& slot) const {
  const Kind kind = slot.customizationType;
  return PlayerCustomizables::Find(
      kind, kind == Kind::Body ? int(SavedLoadout::GetSavedBodyTypeForTeam(robot.team))
                               : SavedLoadout::GetSavedCustomizable(kind, slot.slotNumber, robot.team,
                                                                    robot.body->TypeOfBody));
}

void LoadoutEditor::ResetToSaved() {
  robot.playerCustomization->ResetToSaved(robot.team);
  ValidateCustomizations();
  robot.FinishAssembly();
  SuitOrnaments();
}

constexpr float FromAbove = 1.5f, Touching = 0.05f;

// From the place to the first surface that is seen from so far above it.
static float GapBelow(const Player& robot, Vector3 place, Vector3 up, float seenFrom) {
  const std::optional<SurfacePoint> seen = SurfaceOn(robot, {place + up * seenFrom, -up});
  return seen ? Distance(seen->point, place) : INFINITY;
}

// Whichever way the ornament has been turned since it was put there.
static bool TouchesRobot(const Player& robot, const SceneObject& ornament) {
  const Vector3 up = ornament.Above(), ahead = ornament.Ahead(), aside = ornament.Aside();
  const Vector3 ways[]{up, ahead, -ahead, aside, -aside, -up};
  return std::ranges::any_of(
      ways, [&](Vector3 way) { return GapBelow(robot, ornament.Position(), way, Touching) <= Touching; });
}

// Seen from above the place, or else from as near beside it as can be. Another part may cover it, and
// wouldn't turn along.
static std::optional<Vector3> PlaceOn(const CustomizedPart& slot, Vector3 place, const SceneObject& upright) {
  constexpr float Reach = 1.5f, Step = 0.1f, Steepest = 0.7f;
  constexpr int Turn = 30;
  const Vector3 up = upright.Above();
  for (float aside = 0; aside < Reach; aside += Step)
    for (int turn = 0; turn < (aside > 0 ? 360 : 1); turn += Turn) {
      const Vector3 base = place + About(up, float(turn)) * upright.Ahead() * aside;
      const std::optional<SurfacePoint> surface = SurfaceOn(*slot.player, {base + up * FromAbove, -up});
      if (surface && surface->slot == &slot && Dot(surface->normal, up) > Steepest) return surface->point;
    }
  return std::nullopt;
}

// They keep their places, so a turret or gun that is flatter or narrower than the one before leaves them in
// the air, and a taller one swallows them. On one that they were put on by hand, they may also stand under
// something.
bool LoadoutEditor::PutOrnamentsDown(const CustomizedPart* changed) {
  bool areMoved = false;
  for (int place = 0; place < MaxAccessoriesPerRobot; place++) {
    const AccessoryOnBot* ornament = robot.playerCustomization->spawnedAccessories[place];
    AccessoryInfo info = RobotAccessory::GetSavedAccessoryInfo(robot.body->customizationID, place);
    const Kind kind = info.parentCustomizationType;
    if (!ornament || (kind != Kind::Turret && kind != Kind::Weapon)) continue;
    const CustomizedPart& slot = *robot.playerCustomization->Slot(kind, info.slotNumber);
    if (SavedIn(slot) != slot.playerCustomizable) continue;
    const SceneObject& object = ornament->Object();
    const Vector3 base = object.Position();
    if (&slot != changed && TouchesRobot(robot, object)) continue;
    // One that lies on its side has the part beside it.
    const float above = GapBelow(robot, base, object.Above(), FromAbove);
    const float aside = GapBelow(robot, base, slot.Object().Above(), FromAbove);
    if (std::min(above, aside) <= Touching) continue;
    const std::optional<Vector3> below = PlaceOn(slot, base, aside < above ? slot.Object() : object);
    if (!below) continue;
    info.position = slot.Object().ToLocal(*below);
    RobotAccessory::SaveAccessoryInfo(robot.body->customizationID, place, info);
    areMoved = true;
  }
  if (areMoved) robot.playerCustomization->RefreshAccessories(true);
  return areMoved;
}

// They are saved as a whole, which would undo what was done on another machine since the last record. So that
// comes first, and the garage then does this once more.
void LoadoutEditor::SuitOrnaments(const CustomizedPart* changed) {
  if (!PutOrnamentsDown(changed) || RobotAccessory::editedAccessories()) return;
  if (AccountManager::LoggedIn())
    AccountLogin::RedownloadAccountInfo();
  else
    RobotAccessory::SetEditedAccessories(true);
}

void LoadoutEditor::SetCustomization(CustomizedPart& slot, const PlayerCustomizable& part, bool isKept) {
  const Kind kind = slot.customizationType;
  if (kind == Kind::Weapon) robot.timeLastSwitchedWeapons = Clock::Now();
  if (kind == Kind::Body)
    robot.playerCustomization->ResetToSaved(robot.team, part.customizationID);
  else
    slot.SetCustomization(part);
  // A camo without an extra of its own leaves the player's on.
  for (const PlayerCustomizable* extra : PartsThatComeWith(part)) {
    CustomizedPart& place = *robot.playerCustomization->Slot(extra->customizationType);
    const PlayerCustomizable* own = extra->isNone() ? SavedIn(place) : nullptr;
    place.SetCustomization(own ? *own : *extra);
  }
  if (isKept) Keep(part, slot.slotNumber, robot.team, robot.body->TypeOfBody);
  DropWithdrawnOptions(part);
  if (kind == Kind::Body || kind == Kind::Turret) ValidateCustomizations();
  robot.FinishAssembly();
  if (isKept && (kind == Kind::Turret || kind == Kind::Weapon)) SuitOrnaments(&slot);
}

void LoadoutEditor::Keep(const PlayerCustomizable& part, int slot, int team, BodyType body) {
  if (!Fitting{.body = body}.MayKeep(part)) return;
  if (part.customizationType == Kind::Body)
    SavedLoadout::SaveBodyTypeForTeam(team, BodyType(part.customizationID));
  else
    SavedLoadout::SaveCustomizable(part, slot, team, body);
  for (const PlayerCustomizable* extra : PartsThatComeWith(part))
    if (!extra->isNone()) Keep(*extra, 0, team, body);
}

// One pass settles it, since the turret comes before the guns whose slots it decides about.
void LoadoutEditor::ValidateCustomizations() {
  CustomizedPart& turret = *robot.customizableTurret;
  const PlayerCustomizable* savedTurret = SavedIn(turret);
  const bool isTurretTried = savedTurret && savedTurret != turret.playerCustomizable;
  for (CustomizedPart* slot : robot.playerCustomization->Slots()) {
    const bool isSettled = slot->customizationType == Kind::Body || (slot == &turret && isTurretTried);
    if (!isSettled) Validate(*slot, !isTurretTried);
    DropWithdrawnOptions(*slot->playerCustomizable);
  }
  robot.CustomizationChanged(robot.body, robot.body);
}

void LoadoutEditor::Validate(CustomizedPart& slot, bool savesRepairs) {
  const Fitting fitting = FittingOf(slot);
  const PlayerCustomizable *saved = SavedIn(slot), *empty = PlayerCustomizables::Find(fitting.kind, 0);
  const PlayerCustomizable* part = saved;
  if (!slot.enabledForUse)
    part = empty;
  else if (!saved || !fitting.IsLegal(*saved)) {
    if (saved) ReportIllegal(slot, *saved);
    part = fitting.Replacement();
  }
  // Nothing is legal: an empty mount will do, but a robot can't go without turret or wheels.
  if (!part) part = empty->isNone() ? empty : slot.playerCustomizable;

  slot.SetCustomization(*part);
  if (part == saved || !savesRepairs) return;
  if (slot.enabledForUse)
    Log::Warning("Replacing ", saved ? saved->name : "an unknown part", " with ", part->name);
  SavedLoadout::SaveCustomizable(*part, slot.slotNumber, robot.team, fitting.body);
}

void LoadoutEditor::ReportIllegal(const CustomizedPart& slot, const PlayerCustomizable& saved) const {
  if (slot.extraID >= 0 && saved.extraID != slot.extraID)
    Log::Warning("NEED TO FIX: ", saved.name, " ON: ", slot.partName);
  const std::string part = Text("Part ", slot.partName, " with ", saved.name);
  Log::Warning(part, " is incompatible with ", NameOf(robot.body->TypeOfBody));
  if (!Ownership::Unlocked(saved)) Log::Warning(part, " is LOCKED");
}

void LoadoutEditor::Randomize() {
  for (CustomizedPart* slot : robot.playerCustomization->Slots()) {
    const bool isModule =
        slot->customizationType != Kind::Body && slot->customizationGroup != CustomizationGroup::Aesthetics;
    if (!isModule || !slot->enabledForUse) continue;
    const PartList parts = FittingOf(*slot).RandomCandidates();
    if (!parts.empty()) SetCustomization(*slot, *OneOf(parts));
  }
}

void LoadoutEditor::TryOption(const CustomizedPart& slot, const Customization* option) {
  SavedLoadout::TryOn(slot.customizationType, option);
  robot.CustomizationChanged(slot.playerCustomizable, slot.playerCustomizable);
}

void LoadoutEditor::ChooseOption(const CustomizedPart& slot, const Customization& option) {
  if (IsAvailable(option, *slot.playerCustomizable, robot.body->classType))
    SavedLoadout::SaveAsSelected(option, *slot.playerCustomizable);
  TryOption(slot, &option);
}

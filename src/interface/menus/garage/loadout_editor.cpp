/*
 * Changes the parts and options on the robot, and keeps the saved loadout in step with what may be
 * worn and kept. SetCustomization puts a part on together with the extras a camo brings, saves
 * them through Keep if asked to, and has the other slots checked after a new body or turret. That
 * check goes slot by slot through Validate, which starts from the saved part and looks for a
 * replacement where it isn't legal. Options take a separate path, where trying and saving are two
 * steps.
 */
#include "menus/garage/loadout_editor.h"

#include "assembly/customizable_body.h"
#include "assembly/customizable_turret.h"
#include "assembly/player_customization.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/random.h"
#include "catalogue/body.h"
#include "catalogue/cosmetics.h"
#include "catalogue/customization.h"
#include "catalogue/ownership.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "robot/player.h"

using Kind = CustomizationType;

// For each kind of option, a saved one that the part no longer offers is replaced by option 0. The
// options are compared by address, so both calls have to refer to the same catalogue entries.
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

// What the last camo has brought goes with it. Where the next brings nothing, the player's own choice stays.
static PartList ExtrasWith(const PlayerCustomizable& part, int team, BodyType body) {
  const auto saved = [&](Kind kind) {
    return PlayerCustomizables::Find(kind, SavedLoadout::GetSavedCustomizable(kind, 0, team, body));
  };
  PartList extras = PartsThatComeWith(part);
  for (const PlayerCustomizable*& extra : extras) {
    // Suppose the saved camo brought a trail and the new one brings none: the trail is found among
    // the old camo's extras and goes. A trail the player chose is not among them and stays. This
    // works only while the previous camo is still the saved one.
    const PlayerCustomizable *last = saved(Kind::Camo), *own = saved(extra->customizationType);
    const bool isOwn = own && !(last && std::ranges::count(PartsThatComeWith(*last), own) > 0);
    if (extra->isNone() && isOwn) extra = own;
  }
  return extras;
}

Fitting LoadoutEditor::FittingOf(const CustomizedPart& slot) const {
  Fitting fitting{slot.customizationType, slot.extraID, robot.body->TypeOfBody, robot.team};
  // The slot itself is left out, or its present part would count against its own replacement.
  // Disabled slots don't count either.
  for (const CustomizedPart* other : robot.playerCustomization->Slots())
    if (other != &slot && other->enabledForUse) fitting.inOtherSlots.push_back(other->playerCustomizable);
  fitting.mustFly = SavedLoadout::MustFly();
  return fitting;
}

const PlayerCustomizable* LoadoutEditor::SavedIn(const CustomizedPart& slot) const {
  const Kind kind = slot.customizationType;
  // A body is saved once per team, the other parts for each slot, team and body. The result may be
  // null, and callers check for it.
  return PlayerCustomizables::Find(
      kind, kind == Kind::Body ? int(SavedLoadout::GetSavedBodyTypeForTeam(robot.team))
                               : SavedLoadout::GetSavedCustomizable(kind, slot.slotNumber, robot.team,
                                                                    robot.body->TypeOfBody));
}

void LoadoutEditor::ResetToSaved() {
  robot.playerCustomization->ResetToSaved(robot.team);
  ValidateCustomizations();
  robot.FinishAssembly();
}

void LoadoutEditor::SetCustomization(CustomizedPart& slot, const PlayerCustomizable& part, bool isKept) {
  const Kind kind = slot.customizationType;
  if (kind == Kind::Weapon) robot.timeLastSwitchedWeapons = Clock::Now();
  // A body brings its own saved loadout, so the whole robot is loaded again instead of one slot.
  if (kind == Kind::Body)
    robot.playerCustomization->ResetToSaved(robot.team, part.customizationID);
  else
    slot.SetCustomization(part);
  // Has to come before Keep, which may overwrite the saved camo that ExtrasWith compares with.
  for (const PlayerCustomizable* extra : ExtrasWith(part, robot.team, robot.body->TypeOfBody))
    robot.playerCustomization->SetCustomization(*extra, 0);
  if (isKept) Keep(part, slot.slotNumber, robot.team, robot.body->TypeOfBody);
  DropWithdrawnOptions(part);
  if (kind == Kind::Body || kind == Kind::Turret) ValidateCustomizations();
  robot.FinishAssembly();
}

void LoadoutEditor::Keep(const PlayerCustomizable& part, int slot, int team, BodyType body) {
  // A part that may not be kept is still worn, but neither it nor its extras are saved.
  if (!Fitting{.body = body}.MayKeep(part)) return;
  const PartList extras = ExtrasWith(part, team, body);  // by the camo that is still saved
  if (part.customizationType == Kind::Body)
    SavedLoadout::SaveBodyTypeForTeam(team, BodyType(part.customizationID));
  else
    SavedLoadout::SaveCustomizable(part, slot, team, body);
  // This goes one level deep at most: only a camo has extras, and they are effects, trails and
  // dust, which bring nothing themselves.
  for (const PlayerCustomizable* extra : extras) Keep(*extra, 0, team, body);
}

// One pass settles it, since the turret comes before the guns whose slots it decides about.
void LoadoutEditor::ValidateCustomizations() {
  CustomizedPart& turret = *robot.customizableTurret;
  const PlayerCustomizable* savedTurret = SavedIn(turret);
  // A turret that differs from the saved one is only being tried. Validate would put the saved one
  // back, so that slot is skipped. Repairs the trial causes in other slots aren't saved, which
  // leaves the stored loadout as it was.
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
  // A disabled slot is emptied, a legal saved part is put back, and anything else gets a
  // replacement, which may be null.
  if (!slot.enabledForUse)
    part = empty;
  else if (!saved || !fitting.IsLegal(*saved)) {
    if (saved) ReportIllegal(slot, *saved);
    part = fitting.Replacement();
  }
  // Nothing is legal: an empty mount will do, but a robot can't go without turret or wheels.
  if (!part) part = empty->isNone() ? empty : slot.playerCustomizable;

  slot.SetCustomization(*part);
  // Only a real change is written, and never during a trial. Emptying a disabled slot is saved as
  // well, but without a warning.
  if (part == saved || !savesRepairs) return;
  if (slot.enabledForUse)
    Log::Warning("Replacing ", saved ? saved->name : "an unknown part", " with ", part->name);
  SavedLoadout::SaveCustomizable(*part, slot.slotNumber, robot.team, fitting.body);
}

void LoadoutEditor::ReportIllegal(const CustomizedPart& slot, const PlayerCustomizable& saved) const {
  // Slots with a negative extraID are exempt from this comparison.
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
    // Whether a slot is enabled is asked at its turn, as a turret drawn earlier in the loop can
    // change it. FittingOf likewise sees the parts already drawn for other slots.
    if (!isModule || !slot->enabledForUse) continue;
    const PartList parts = FittingOf(*slot).RandomCandidates();
    if (!parts.empty()) SetCustomization(*slot, *OneOf(parts));
  }
}

void LoadoutEditor::TryOption(const CustomizedPart& slot, const Customization* option) {
  SavedLoadout::TryOn(slot.customizationType, option);
  // The same part is passed as old and new, since only its option has changed.
  robot.CustomizationChanged(slot.playerCustomizable, slot.playerCustomizable);
}

void LoadoutEditor::ChooseOption(const CustomizedPart& slot, const Customization& option) {
  // An option that isn't available is still tried on, so the player can see it, but the saved
  // choice stays.
  if (IsAvailable(option, *slot.playerCustomizable, robot.body->classType))
    SavedLoadout::SaveAsSelected(option, *slot.playerCustomizable);
  TryOption(slot, &option);
}

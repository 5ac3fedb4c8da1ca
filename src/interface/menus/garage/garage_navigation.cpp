// From side to group, slot, part and sub-option, and back.
#include "assembly/customizable_body.h"
#include "assembly/player_customization.h"
#include "backend/account/outbox.h"
#include "base/random.h"
#include "catalogue/customization.h"
#include "catalogue/ownership.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "core/screen_state.h"
#include "menus/garage/customize_screen.h"
#include "menus/garage/garage_stage.h"
#include "robot/player.h"
#include "widgets/theme.h"

void CustomizeScreen::SelectTeam(int team) {
  const bool isAlien = team >= AlienTeam;
  Robot().team = ScreenState::Current().garageTeam = isAlien ? AlienTeam : HumanTeam;
  if (!IsInMatch()) SavedLoadout::ChooseTeam(team);  // a match gives the side, and the player chooses none
  Theme::UseAccents(isAlien ? "alien" : "human");
  Edit(*Robot().customizableBody, false);
}

void CustomizeScreen::SelectCustomizationGroup(int group) {
  KeepTriedOn();
  selectedCustomizationGroup = CustomizationGroup(group);
  Edit(*Robot().customizableBody, false);
}

void CustomizeScreen::SelectTopButton(CustomizedPart& slot) {
  KeepTriedOn();
  Edit(slot, true);
}

// Whatever was only tried on leaves the robot here.
void CustomizeScreen::Edit(CustomizedPart& slot, bool isOnPartPage) {
  CloseOptions();
  isOnlyTriedOn = false;
  Editor().ResetToSaved();
  activeCustomizedPart = slot;
  SelectedCategory = CategoryType::All;
  statsToCompareWith = StatsOf(slot);
  editingPartScreen->SetActive(isOnPartPage);
  editingBodyScreen->SetActive(!isOnPartPage);
  accessoriesScreen->SetActive(false);
  isStale = true;
}

void CustomizeScreen::EditAccessories() {
  KeepTriedOn();
  Edit(*Robot().customizableBody, false);
  editingBodyScreen->SetActive(false);
  accessoriesScreen->SetActive(true);
}

void CustomizeScreen::SelectCategory(CategoryType category) {
  SelectedCategory = category;
  isStale = true;
}

void CustomizeScreen::Back() {
  if (selectedCustomization)
    CloseOptions();
  else if (IsEditingPart() || IsEditingAccessories())
    Edit(*Robot().customizableBody, false);
  else
    SetVisible(false);
}

void CustomizeScreen::SetCustomization(const PlayerCustomizable& part) {
  Fit(part, true);
}

void CustomizeScreen::TryOn(const PlayerCustomizable& part) {
  Fit(part, false);
}

void CustomizeScreen::Fit(const PlayerCustomizable& part, bool isChosen) {
  const bool isWorn = &part == &ActivePart();
  if (isWorn && !(isChosen && isOnlyTriedOn)) return;
  if (!Editor().FittingOf(*activeCustomizedPart).HasRoomFor(part)) return;
  CloseOptions();
  isOnlyTriedOn = !isChosen && Ownership::Unlocked(part) && Editor().SavedIn(*activeCustomizedPart) != &part;
  Editor().SetCustomization(*activeCustomizedPart, part, isChosen);
  isStale = true;
}

// Whoever goes on with the robot on the stand wants that one.
void CustomizeScreen::KeepTriedOn() {
  if (isOnlyTriedOn) SetCustomization(ActivePart());
}

void CustomizeScreen::Randomize() {
  KeepTriedOn();
  Edit(*Robot().customizableBody, false);
  Editor().Randomize();
}

void CustomizeScreen::ShowSkins() {
  SetVisible(true);
  if (!Instance || !Instance->IsRunning()) return;
  Instance->SelectCustomizationGroup(int(CustomizationGroup::Aesthetics));
  for (CustomizedPart* slot : Instance->Robot().playerCustomization->Slots()) {
    if (slot->customizationType != CustomizationType::Camo) continue;
    Instance->SelectTopButton(*slot);
    const PartList camos = Instance->Editor().FittingOf(*slot).Listed(CategoryType::All);
    if (!camos.empty()) Instance->TryOn(*OneOf(camos));
    return;
  }
}

void CustomizeScreen::ToggleOptions(int optionKind) {
  if (selectedCustomization && selectedCustomization->customizationType == optionKind) return CloseOptions();
  const CustomizedPart& slot = *activeCustomizedPart;
  Editor().TryOption(slot, PlayerCustomizables::GetCustomization(slot.customizationType, optionKind, 0));
  statsToCompareWith = StatsOf(slot);
  SelectOption(SavedOption(ActivePart(), optionKind));
}

void CustomizeScreen::SelectOption(const Customization& option) {
  selectedCustomization = &option;
  Editor().ChooseOption(*activeCustomizedPart, option);
  isStale = true;
}

void CustomizeScreen::CloseOptions() {
  if (!std::exchange(selectedCustomization, nullptr)) return;
  Editor().TryOption(*activeCustomizedPart, nullptr);
  statsToCompareWith = StatsOf(*activeCustomizedPart);
  isStale = true;
}

// Says whether that is settled. The shop may have answered after another player came.
static bool KeepIfOwned(const CustomizeScreen::Purchase& purchase) {
  const auto& [part, option, slot, team, body, buyer] = purchase;
  if (buyer != Outbox::Player()) return true;
  if (!(option ? Ownership::Unlocked(*option, *part) : Ownership::Unlocked(*part))) return false;
  option ? SavedLoadout::SaveAsSelected(*option, *part) : LoadoutEditor::Keep(*part, slot, team, body);
  return true;
}

// By now the player may try on something else. A turret may bring a mount that needs a gun, or lack the one
// whose page is open. Once the garage is closed, it fits nothing: a hidden hull or leg is without its places.
void CustomizeScreen::KeepBought() {
  const PlayerCustomizable& shown = ActivePart();
  const auto isWorn = [&] { return Editor().SavedIn(*activeCustomizedPart) == &shown; };
  const bool wasWorn = isWorn();
  if (std::erase_if(purchases, KeepIfOwned) == 0 || !IsRunning()) return;
  const bool isTriedOn = !wasWorn && !isWorn();
  Editor().ResetToSaved();
  if (!activeCustomizedPart->enabledForUse)
    Edit(*Robot().customizableBody, false);
  else if (isTriedOn)
    Editor().SetCustomization(*activeCustomizedPart, shown, false);
  else if (&ActivePart() != &shown)
    CloseOptions();
}

// What was tried on may be owned by now, and is then saved.
void CustomizeScreen::AccountChanged() {
  KeepBought();
  if (!IsRunning()) return;
  Robot().refreshAccessories = true;
  LoadoutEditor editor = Editor();
  if (selectedCustomization)
    editor.ChooseOption(*activeCustomizedPart, *selectedCustomization);
  else if (!isOnlyTriedOn && editor.SavedIn(*activeCustomizedPart) != &ActivePart())
    editor.SetCustomization(*activeCustomizedPart, ActivePart());
  isStale = true;
}

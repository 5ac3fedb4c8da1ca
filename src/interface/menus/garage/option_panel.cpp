// Sights and perks: a button for each kind below the figures, and the choices of the kind that is open.
#include "base/text.h"
#include "catalogue/body.h"
#include "catalogue/customization.h"
#include "catalogue/ownership.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "language/language_manager.h"
#include "menus/garage/customize_screen.h"
#include "menus/garage/garage_card.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "robot/player.h"

static void ShowIconOf(const Customization& option, GarageCard& card) {
  card.icon->picture = option.icon.empty() ? "perk" : option.icon;
  card.icon->color = option.customizationID == 0 ? Tint("off") : Tint(option.iconColor);
}

class OptionKinds : public GarageSection {
  MEMBERS(OptionKinds);
  FIELD(Asset<Template>, cardLayout);
  FIELD(Ref<SceneObject>, content);

  void Refresh() override {
    const PlayerCustomizable& part = Garage().ActivePart();
    const Customization* open = Garage().selectedCustomization;
    const std::vector<std::string> kinds = OptionKindsOf(part);
    content->SetActive(!kinds.empty() && Ownership::Unlocked(part));
    DiscardChildren(*content);
    for (int kind = 0; kind < std::ssize(kinds); kind++) {
      GarageCard& card =
          GarageCard::Add(*cardLayout, *content, kinds[kind], [this, kind] { Garage().ToggleOptions(kind); });
      const Customization& saved = SavedOption(part, kind);
      card.nameText->Say(kinds[kind]);
      card.lowerText->Say(saved.name);
      ShowIconOf(saved, card);
      card.SetChosen(open && open->customizationType == kind);
    }
  }
};
COMPONENT(OptionKinds);

static std::string ZoomOf(const Customization& option, const PlayerCustomizable& part) {
  constexpr auto Sight = WeaponCustomizationType::Sight;
  const bool isSight =
      part.customizationType == CustomizationType::Weapon && option.customizationType == int(Sight);
  if (!isSight) return "";
  const int own = int(static_cast<const Weapon&>(part).scopeType);
  const int shown = option.customizationID == int(SightType::FromWeapon) ? own : option.customizationID;
  return PlayerCustomizables::GetCustomization(Sight, shown)->zoomAmountString;
}

class CustomizeCustomizableScreen : public GarageSection {
  MEMBERS(CustomizeCustomizableScreen);
  FIELD(Ref<SceneObject>, customizationOverlay);
  FIELD(Asset<Template>, cardLayout);
  FIELD(Ref<SceneObject>, customizationsParent);
  FIELD(Ref<Label>, title);
  FIELD(Ref<Label>, selectedCustomizationNameText);
  FIELD(Ref<Label>, description);

  void Refresh() override {
    const Customization* chosen = Garage().selectedCustomization;
    customizationOverlay->SetActive(chosen);
    if (!chosen) return;
    const PlayerCustomizable& part = Garage().ActivePart();
    const int kind = chosen->customizationType;
    title->Say(OptionKindsOf(part)[kind]);
    selectedCustomizationNameText->text =
        Trimmed(Text(Trimmed(Translate(chosen->name)), " ", ZoomOf(*chosen, part)));
    description->Say(chosen->description);

    DiscardChildren(*customizationsParent);
    for (const Customization* option : OptionsFor(part, kind)) {
      GarageCard& card = GarageCard::Add(*cardLayout, *customizationsParent, option->name,
                                         [this, option] { Garage().SelectOption(*option); });
      card.nameText->Say(option->name);
      ShowIconOf(*option, card);
      card.Mark(option == &SavedOption(part, kind),
                !IsAvailable(*option, part, Garage().Robot().body->classType));
      card.SetChosen(option == chosen);
    }
  }
};
COMPONENT(CustomizeCustomizableScreen);

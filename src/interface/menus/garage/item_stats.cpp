// The plate with the name, the description and the figures
// of the part that the robot wears in the active slot.
#include "base/easing.h"
#include "catalogue/body.h"
#include "language/language_manager.h"
#include "menus/garage/customize_screen.h"
#include "menus/garage/garage_texts.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "widgets/image.h"
#include "widgets/label.h"

// One row of the plate. Show touches only the widgets for the form of its figure, so a layout
// needs just the bars or just the texts, besides the title.
class ItemStat : public Component {
  MEMBERS(ItemStat);
  FIELD(Ref<Label>, title);
  FIELD(Ref<Label>, valueText);  // these two for a number
  FIELD(Ref<Label>, differenceText);
  FIELD(Ref<Image>, valueBar);  // and these for a bar
  FIELD(Ref<Image>, differenceBar);

  void Show(const PartStat& stat) {
    Object().name = stat.name;
    title->Say(stat.name);
    const Tint change = stat.IsGain() ? "gain" : "warning";
    if (stat.IsBar()) {
      // The difference lies behind the bar, and shows where it reaches farther.
      const float before = stat.value - stat.difference;
      // The front bar ends at the smaller of the old and new values, the one behind at the larger.
      // A rise from 0.4 to 0.6 shows 0.4 with a "gain" strip up to 0.6, and a fall from 0.6 to 0.4
      // has the same lengths with the strip in "warning".
      valueBar->share = Clamp01(std::min(stat.value, before));
      differenceBar->share = Clamp01(std::max(stat.value, before));
      differenceBar->color = change;
      return;
    }
    // The sign is dropped here and put back below as text. Testing the rounded text and not the
    // number means that a difference of 0.04 counts as none and is hidden, instead of reading
    // "+0".
    const std::string amount = StatNumber(std::abs(stat.difference));
    const std::string value = StatNumber(stat.value);
    valueText->text = stat.form == PartStat::Number ? value : Translate("[x] t", value);
    differenceText->text = amount == "0" ? "" : (stat.difference > 0 ? "+" : "-") + amount;
    differenceText->color = change;
    differenceText->Object().SetActive(amount != "0");
  }
};
COMPONENT(ItemStat);

// Rebuilds the whole plate on each refresh, because the number of figures and their layouts differ
// from part to part.
class ItemStats : public GarageSection {
  MEMBERS(ItemStats);
  FIELD(Ref<Label>, itemNameText);
  FIELD(Ref<Label>, descriptionText);
  FIELD(Ref<Label>, incompatibleClassText);
  FIELD(Ref<SceneObject>, rows);
  FIELD(Asset<Template>, barLayout);
  FIELD(Asset<Template>, numberLayout);

  void Refresh() override {
    const CustomizeScreen& garage = Garage();
    const PlayerCustomizable& part = garage.ActivePart();
    const Body& body = *garage.Robot().body;
    itemNameText->Say(part.name);
    descriptionText->Say(part.description);
    descriptionText->Object().SetActive(!part.description.empty());
    // "Scout, Tank" becomes two lines, "-Scout" and "-Tank", below the heading. The text is always
    // written, but shown only if the part doesn't suit the weight class of the current body.
    incompatibleClassText->text =
        Translate("Available on class:") + "\n-" + Replaced(ClassesOf(part), ", ", "\n-");
    incompatibleClassText->Object().SetActive(!part.InWeightClass(body.TypeOfBody));

    DiscardChildren(*rows);
    for (const PartStat& stat :
         ComparedWith(StatsOf(*garage.activeCustomizedPart), garage.statsToCompareWith)) {
      ItemStat& row = AddRow<ItemStat>(stat.IsBar() ? *barLayout : *numberLayout, *rows);
      row.Show(stat);
      // The gradient is read at the share by which the robot is over its best weight: 11 against
      // an optimal 10 gives 0.1, the optimum gives 0 and a lighter robot a negative value. This
      // row's layout must have a valueText.
      if (stat.name == BotWeight)
        row.valueText->color =
            GameSettings::General().botWeightGradient.At(stat.value / body.optimalWeight - 1);
    }
  }
};
COMPONENT(ItemStats);

// The player's settings as rows of controls, made from their descriptions.
#include "core/setting_description.h"
#include "core/ui_settings.h"
#include "objects/component_entry.h"
#include "objects/reference.h"
#include "widgets/controls/choice.h"
#include "widgets/controls/slider.h"
#include "widgets/controls/text_field.h"
#include "widgets/controls/toggle.h"
#include "widgets/label.h"

// Ties the control within its object to one setting, both ways.
class InteractableUISetting : public Component {
  MEMBERS(InteractableUISetting);
  FIELD(std::string, settingName);
  FIELD(Ref<Label>, caption);

 private:
  // Reads settingName once, so it must be set before this runs. An unknown name leaves the caption
  // and the control untouched.
  void Created() override {
    const SettingDescription* setting = SettingDescription::Named(settingName);
    if (!setting) return;
    caption->Say(setting->label);
    switch (setting->widget) {
      case SettingWidget::Toggle:
        return Tie(Within<Toggle>());
      case SettingWidget::Dropdown:
        // Options, like a slider's range below, come before Tie, which shows the stored value at
        // once.
        Within<Choice>().options = setting->options;
        return Tie(Within<Choice>());
      case SettingWidget::Slider:
        Graduate(Within<Slider>(), *setting);
        return Tie(Within<Slider>());
      case SettingWidget::Text:
        return Tie(Within<TextField>());
    }
  }

  template <class C>
  C& Within() const {
    return *Object().FindBelow<C>(Which::InactiveToo);
  }

  // Without showRawValue, a stored 0.5 reads as 50%. With it, 2.5 reads as 2.5, and whole numbers
  // have no decimals. Only whole numbers get a step of 1; others get 0.
  static void Graduate(Slider& slider, const SettingDescription& setting) {
    slider.lowest = setting.min;
    slider.highest = setting.max;
    slider.step = setting.wholeNumbers ? 1 : 0;
    slider.readoutFactor = setting.showRawValue ? 1 : 100;
    slider.readoutPlaces = setting.showRawValue && !setting.wholeNumbers ? 1 : 0;
    if (!setting.showRawValue) slider.unit = std::string("%");
  }

  // T follows from the control's base class, and the stored setting must be readable as that type,
  // because stored() dereferences the result without a check.
  template <class T>
  void Tie(Control<T>& control) {
    const auto stored = [this] { return *UISettings::Get(settingName).As<T>(); };
    // Shown before the subscription below, so this first value isn't written back as a change.
    control.Show(stored());
    control.changed.Subscribe(*this, [this](T value) { UISettings::Set(settingName, value); });
    const auto isOff = [needed = SettingDescription::Named(settingName)->needs] {
      // Only a stored false turns the control off. If there is no such bool to read, the
      // comparison fails and the control stays on.
      return UISettings::Get(needed).As<bool>() == false;
    };
    control.isOff = isOff();
    // Listens to changes of all settings, as the needed one may change too. Comparing first avoids
    // showing again a value that the control itself has just set.
    UISettings::changed.Subscribe(*this, [&control, stored, isOff](const std::string&) {
      if (control.Get() != stored()) control.Show(stored());
      control.isOff = isOff();
    });
  }
};
COMPONENT(InteractableUISetting);

// Fills its object with a row for each setting of one page.
class SettingRows : public Component {
  MEMBERS(SettingRows);
  FIELD(SettingPage, page){};
  FIELD(float, rowHeight) = 76;

 private:
  void Created() override {
    for (const SettingDescription& setting : SettingDescription::All()) {
      if (setting.page != page || !setting.CanBeChosen()) continue;
      const auto prepare = [&](SceneObject& row) {
        // The row's tie finds its setting by this name, so each template needs an
        // InteractableUISetting on its top object.
        row.name = row.Find<InteractableUISetting>()->settingName = setting.settingName;
        row.Find<Panel>()->size.y = rowHeight;
      };
      // The widget's name picks the template: one named Slider gives settings/SliderRow.
      Assets::Find<Template>(Text("settings/", NameOf(setting.widget), "Row"))->PlaceUnder(Object(), prepare);
    }
  }
};
COMPONENT(SettingRows);

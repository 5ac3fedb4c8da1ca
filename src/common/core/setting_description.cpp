/*
 * Turns defaults, stored values and typed text into values that a setting's widget can hold. Text
 * goes through Parsed, which hands switches and numbers to Fitted; an empty Value means that it
 * was refused.
 */
#include "core/setting_description.h"

#include <algorithm>

#include "base/text.h"
#include "device/device.h"

bool SettingDescription::CanBeChosen() const {
  // A setting marked for neither kind of device can be chosen on both.
  return !(Device::kind == DeviceKind::Phone ? isForDesktops : isForPhones);
}

Value SettingDescription::Default() const {
  const bool differs = Device::kind != DeviceKind::Phone && !defaultValue_PC.empty();
  return Parsed(differs ? defaultValue_PC : defaultValue);
}

Value SettingDescription::Fitted(const Value& value) const {
  const std::optional<int> whole = value.As<int>();
  const std::optional<double> number = value.As<double>();
  switch (widget) {
    case SettingWidget::Toggle:
      // Saved switches come back as 1 or 0; a whole number other than 1 counts as off.
      return whole ? Value(*whole == 1) : value.As<bool>() ? value : Value();
    case SettingWidget::Dropdown:
      // A place outside the options is refused, not moved to the nearest, whereas a slider's
      // number is held: 1.7 in 0 to 1 becomes 1.
      return whole && *whole >= 0 && *whole < std::ssize(options) ? value : Value();
    case SettingWidget::Slider: {
      if (!number || !std::isfinite(*number)) return {};
      const auto held = static_cast<float>(std::clamp<double>(*number, min, max));
      return wholeNumbers ? Round(held) : held;
    }
    case SettingWidget::Text:
      return value.As<std::string>() ? value : Value();
  }
  return {};
}

Value SettingDescription::Parsed(std::string_view text) const {
  if (widget == SettingWidget::Text) return std::string(text);
  const std::string word = Lower(text);
  if (word == "on" || word == "off") return Fitted(word == "on");
  // Options come before numbers: among 30, 60, 90 and 120, the text "60" gives place 1.
  for (int place = 0; place < std::ssize(options); place++)
    if (Lower(options[place]) == word) return place;
  if (const std::optional<int> whole = NumberIn<int>(text)) return Fitted(*whole);
  if (const std::optional<float> number = NumberIn<float>(text)) return Fitted(*number);
  return {};
}

const SettingDescription* SettingDescription::Named(std::string_view settingName) {
  // The name must match exactly, capitals included. The pointer leads into All() and is good as
  // long as that list.
  const auto found = std::ranges::find(All(), settingName, &SettingDescription::settingName);
  return found == All().end() ? nullptr : &*found;
}

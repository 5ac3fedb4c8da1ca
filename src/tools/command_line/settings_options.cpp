// --set NAME=VALUE: changes a setting from the command line, as its widget would.
#include "base/log.h"
#include "core/setting_description.h"
#include "core/ui_settings.h"
#include "objects/game.h"

namespace {
std::string NamesOfSettings() {
  std::vector<std::string> names;
  // TrySet refuses a setting that is not saved, so its name is not offered here either.
  for (const SettingDescription& setting : SettingDescription::All())
    if (setting.saveAndPersistValue) names.push_back(setting.settingName);
  return Join(names, " ");
}

std::string WhatFits(const SettingDescription& setting) {
  if (setting.widget == SettingWidget::Toggle) return "on or off";
  if (setting.widget == SettingWidget::Dropdown) return "one of " + Join(setting.options, "; ");
  return Text("a number from ", setting.min, " to ", setting.max);
}

// Says what is wrong with it, if anything.
std::string TrySet(std::string_view wish) {
  // Without an equals sign this is npos and the whole wish is looked up as a name. The check below
  // must reject that case, because npos + 1 wraps to 0 and the name would be taken as the value
  // too.
  const size_t equals = wish.find('=');
  const SettingDescription* setting = SettingDescription::Named(Upper(wish.substr(0, equals)));
  if (!setting || !setting->saveAndPersistValue || equals == wish.npos)
    return "wants NAME=VALUE, with one of these names: " + NamesOfSettings();
  // An empty answer means that the setting took the value; SetAll logs any other answer and ends
  // the game.
  if (UISettings::Set(setting->settingName, setting->Parsed(wish.substr(equals + 1)))) return "";
  return Text(setting->settingName, " wants ", WhatFits(*setting));
}

void SetAll() {
  for (const std::string& wish : Game::Options().All("--set"))
    if (const std::string fault = TrySet(wish); !fault.empty()) {
      Log::Error("--set ", fault);
      Game::Quit();
    }
}

const Trackable setter;
// The comma runs the subscription while this constant is initialized. The Trackable stands above
// it because objects in one file are initialized in order.
const bool settingsAreEntered =
    (Game::opening.Subscribe(setter, SetAll),
     StartOption::Enter({"--set", "NAME=VALUE", "changes a setting for good, such as GRAPHICS=low"}));
}  // namespace

/*
 * Keeps the setting descriptions and the chosen values together in one State for each game.
 * Building it reads the descriptions from content, then fills each field from the store or the
 * default. Later changes go through Set, which fits the value, puts it into its field, stores it
 * if it is to last, and then tells the listeners. Names lead to fields through one table, which
 * Get, Set and the content check share.
 */
#include "core/ui_settings.h"

#include "base/content.h"
#include "base/log.h"
#include "base/store.h"
#include "core/setting_description.h"
#include "objects/per_game.h"
#include "objects/scene.h"

namespace {
const std::string UISettingsFile = "tuning/UISettings";

using Field =
    std::variant<bool UISettings::*, int UISettings::*, float UISettings::*, std::string UISettings::*>;

// The table holds member names in capitals, and the underscores of the wanted name are dropped:
// "AIM_ASSIST" becomes "AIMASSIST", as does aimAssist. The wanted name isn't put into capitals, so
// "aimAssist" itself finds nothing.
std::optional<Field> FieldOf(std::string_view settingName) {
  static const std::map<std::string, Field> fields = [] {
    std::map<std::string, Field> all{{"30FPS", &UISettings::only30Fps}};  // no field's name can begin so
    MemberAccess::Walk<UISettings>([&](auto member) { all.emplace(Upper(member.name), member.pointer); });
    return all;
  }();
  const auto found = fields.find(Replaced(settingName, "_", ""));
  return found == fields.end() ? std::nullopt : std::optional(found->second);
}

bool Put(UISettings& settings, std::string_view settingName, const Value& value) {
  const auto put = [&]<class T>(T UISettings::*field) {
    // The type must match exactly: an int is refused by a float field, and an empty Value by every
    // field.
    const T* exact = std::get_if<T>(&value);
    if (exact) settings.*field = *exact;
    return exact != nullptr;
  };
  const std::optional<Field> field = FieldOf(settingName);
  return field && std::visit(put, *field);
}

// What was chosen on another device counts only where it can be taken back.
Value StoredOrDefault(const SettingDescription& setting) {
  const Value stored = PlainStore().Read(UISettings::GetPrefsKeyForSetting(setting.settingName), Value());
  const bool counts = setting.saveAndPersistValue && setting.CanBeChosen();
  if (!counts || stored.IsNothing()) return setting.Default();
  // Fitted again, because a stored value may lie outside the range that content gives now.
  const Value fitted = setting.Fitted(stored);
  if (!fitted.IsNothing()) return fitted;
  Log::Warning("the stored setting ", setting.settingName, " is skipped: it is of no use");
  return setting.Default();
}

struct State : Trackable {
  std::vector<SettingDescription> descriptions;
  UISettings values;

  State() {
    Content::Read(UISettingsFile, descriptions);
    // This uses Put, since Set would ask for the very State that is still being built, and would
    // also store the defaults as if they were chosen.
    for (const SettingDescription& setting : descriptions)
      Put(values, setting.settingName, StoredOrDefault(setting));
    Scenes::loaded.Subscribe(*this, &State::ResetPassingSettings);
  }

  void ResetPassingSettings(Scene&) {
    // Through Set, so that listeners hear of it; nothing is stored, as these settings don't
    // persist.
    for (const SettingDescription& setting : descriptions)
      if (!setting.saveAndPersistValue) UISettings::Set(setting.settingName, setting.Default());
  }
};

void Check(const Json& json, JsonNotes& notes) {
  std::vector<SettingDescription> descriptions;
  ReadJson(json, descriptions, notes);
  // Putting the defaults into a trial copy finds unknown names and wrong types without touching
  // the real values.
  UISettings trial;
  for (size_t place = 0; place < descriptions.size(); place++) {
    const SettingDescription& setting = descriptions[place];
    const JsonNotes::Within within(notes, place);
    const auto takes = [&](const std::string& text) {
      return Put(trial, setting.settingName, setting.Parsed(text));
    };
    if (setting.min > setting.max || !takes(setting.defaultValue) ||
        (!setting.defaultValue_PC.empty() && !takes(setting.defaultValue_PC)))
      notes.Add(Text(setting.settingName,
                     " wants a field of its kind in UISettings, a range, and defaults that fit"));
  }
}
// It is there for its initialisation, which enters the check. UISettingsFile must stay above it,
// since constants in one file are initialised from top to bottom.
const bool uiSettingsAreKnown = ContentKind::Enter(UISettingsFile, Check);
}  // namespace

const std::vector<SettingDescription>& SettingDescription::All() {
  return PerGame<State>().descriptions;
}

const UISettings& UISettings::Current() {
  return PerGame<State>().values;
}

Value UISettings::Get(std::string_view settingName) {
  const std::optional<Field> field = FieldOf(settingName);
  return field ? std::visit([](auto pointer) { return Value(Current().*pointer); }, *field) : Value();
}

bool UISettings::Set(std::string_view settingName, const Value& value) {
  const SettingDescription* setting = SettingDescription::Named(settingName);
  // The old value must be read before Put overwrites it. An unknown name leaves fitted empty, so
  // Put refuses it and setting is not null further down.
  const Value fitted = setting ? setting->Fitted(value) : Value(), before = Get(settingName);
  if (!Put(PerGame<State>().values, settingName, fitted)) return false;
  if (setting->saveAndPersistValue) {
    const std::optional<bool> toggle = fitted.As<bool>();
    // Switches are stored as 1 or 0, which Fitted turns back into a bool.
    PlainStore().Write(GetPrefsKeyForSetting(settingName), toggle ? Value(*toggle ? 1 : 0) : fitted);
  }
  // Last, so that a listener that reads the setting already finds the new value.
  if (fitted != before) changed.Raise(setting->settingName);
  return true;
}

std::string UISettings::GetPrefsKeyForSetting(std::string_view settingName) {
  // Saved choices lie under this key: with another prefix they would no longer be found.
  return Text("PrefsKey_", settingName);
}

#include <iomanip>
#include <set>
#include <sstream>

#include "backend/ads_manager.h"
#include "base/files.h"
#include "catalogue/body_class.h"
#include "catalogue/customization.h"
#include "catalogue/player_customizable.h"
#include "catalogue/player_customizables.h"
#include "core/setting_description.h"
#include "core/ui_settings.h"
#include "input/keybind_mapper.h"
#include "language/language_manager.h"
#include "support/full_menu.h"
#include "support/recorder.h"
#include "tuning/gamemodes.h"
#include "tuning/map_description.h"
#include "tutorial/lessons.h"
#include "widgets/controls/choice.h"
#include "widgets/controls/slider.h"
#include "widgets/label.h"

namespace {
struct InSettings : TestGame {
  InSettings() {
    OpenMainMenu(*this);
    Click("Safe/Settings");
  }
};
}  // namespace

TEST_CASE_FIXTURE(InSettings, "a control changes its setting, and follows it when something else does") {
  ClickAt(PixelOf("FOV/Control/Track", {1, 0.5f}));
  CHECK(UISettings::Current().fov == 85);
  Click("FPS_COUNTER/Control");
  CHECK(UISettings::Current().fpsCounter);

  UISettings::Set("GRAPHICS", 2);
  CHECK(TextAt("GRAPHICS/Control") == "Low");
  UISettings::Set("MOTION_BLUR", 0.125f);
  CHECK(TextAt("MOTION_BLUR/Control") == "12%");
  CHECK(!IsOnScreen("30_FPS"));

  Click("GRAPHICS/Control");
  Strike(Key::Escape);
  CHECK(IsOnScreen("GRAPHICS"));
  Strike(Key::Escape);
  CHECK(IsOnScreen("Ways/Play"));
}

TEST_CASE_FIXTURE(InSettings, "a setting is off while the switch that it needs is") {
  Click("Tabs/Camera");
  const Slider& distance = WidgetAt<Slider>("CAMERA_DISTANCE/Control");
  CHECK(distance.isOff);
  Click("CUSTOM_CAMERA_SETTINGS/Control");
  CHECK_FALSE(distance.isOff);
}

TEST_CASE_FIXTURE(InSettings, "a key is rebound by pressing it; Escape and the button keep the old one") {
  Click("Tabs/Keys");
  Click("Jump/Key");
  Strike(Key::Escape);
  Click("Jump/Key");
  Click("Window/Keep");
  CHECK(KeybindMapper::KeyOf(Controls::Jump) == Key::Space);

  Click("Jump/Key");
  Strike(Key::R);
  CHECK(KeybindMapper::KeyOf(Controls::Jump) == Key::R);
  CHECK(TextAt("Jump/Key") == "R");
  CHECK(IsOnScreen("ReloadWeapon/Shared"));
  Click("Turbo/Key");
  Strike(Key::Return);
  CHECK(KeybindMapper::KeyOf(Controls::Turbo) == Key::Return);
  CHECK_FALSE(IsOnScreen("Turbo/Shared"));
  for (const auto& [key, isTaken] :
       {std::pair{Key::W, true}, {Key::UpArrow, true}, {Key::Keypad1, true}, {Key::RightShift, false}}) {
    Click("Turbo/Key");
    Strike(key);
    CHECK(IsOnScreen("Turbo/Shared") == isTaken);
  }
  Click("Keys/Reset");
  CHECK(KeybindMapper::KeyOf(Controls::Jump) == Key::Space);
}

TEST_CASE_FIXTURE(InSettings, "a click is heard") {
  UISettings::Set("MUSIC_VOLUME", 0.f);
  Recorder recorder(*this);
  Run(1);
  const float before = recorder.Record(0.2f).Loudness();
  Click("Tabs/Sound");
  CHECK(recorder.Record(0.2f).Loudness() > before + 6);
}

TEST_CASE("choosing a language changes written and built texts at once") {
  TestGame game;
  OpenMainMenu(game);
  Click("Places/Language");
  Choice& choice = WidgetAt<Choice>("Places/Language");
  for (const std::string& file : LanguageManager::Languages())
    CHECK_MESSAGE(std::ranges::count(choice.options, file) == 0, file, " has no name of its own");
  choice.Set(int(std::ranges::find(choice.options, "Deutsch") - choice.options.begin()));
  CHECK(Upper(TextAt("Ways/Play")) == "SPIELEN");
  CHECK(TextAt("Who/Name") == "Gast");
}

TEST_CASE_FIXTURE(TestGame, "practice offers the modes that a new room does, in the order that starts them") {
  std::vector<std::string> names;
  for (const Gamemode mode : Gamemodes::Offered) names.push_back(Gamemodes::GetGamemode(mode)->name);
  CHECK(SettingDescription::Named("OFFLINE_GAMEMODE")->options == names);
}

// What the game's code has translated: the texts that stand in its calls.
static void AddTextsOfCode(std::set<std::string>& texts) {
  for (const std::string& file : FilesBelow(SourcePath("src"))) {
    if (!file.ends_with(".cpp")) continue;
    const std::string code = Replaced(*ReadFile(file), "\\n", "\n");
    for (const std::string_view call : {"Translate(", "TranslateWith(", "Say("})
      for (size_t at = code.find(call); at != code.npos; at = code.find(call, at + 1)) {
        std::istringstream rest(code.substr(at + call.size(), 1000));
        std::string text, piece;
        while ((rest >> std::ws).peek() == '"' && rest >> std::quoted(piece)) text += piece;
        texts.insert(text);
      }
  }
}

TEST_CASE("all that menus, garage, settings, parts, modes, maps and code say can be said in Arabic") {
  TestGame game;
  game.Load("GameScene");
  std::set<std::string> texts;
  for (const char* name : {"menus/MainMenu", "garage/Garage", "hud/Pause"})
    Assets::Find<Template>(name)->Place({}, [&](SceneObject& screen) {
      for (const Label* label : screen.AllBelow<Label>(Which::InactiveToo))
        if (label->translates) texts.insert(label->text);
    });
  for (const SettingDescription& setting : SettingDescription::All()) {
    if (setting.page == SettingPage::None) continue;
    texts.insert(setting.label);
    texts.insert(setting.options.begin(), setting.options.end());
  }
  for (const CustomizationType kind : Enumerators<CustomizationType>()) {
    for (const PlayerCustomizable* part : PlayerCustomizables::All(kind))
      texts.insert({part->name, part->description});
    for (const Customization* option : PlayerCustomizables::Options(kind))
      texts.insert({option->name, option->description});
  }
  for (const ClassType type : Enumerators<ClassType>()) {
    const BodyClass& robots = *PlayerCustomizables::GetBodyClassFromType(type);
    texts.insert(
        {std::string(NameOf(type)), robots.abilityName, robots.description, robots.statsDescription});
  }
  for (const Gamemode mode : Enumerators<Gamemode>())
    texts.insert({Gamemodes::GetGamemode(mode)->name, Gamemodes::GetGamemode(mode)->goal});
  for (const MapDescription& map : Gamemodes::Maps()) texts.insert(map.mapGeographicalSetting);
  for (const bool isTouch : {false, true})
    for (const Lesson& lesson : LessonsFor(isTouch)) texts.insert(lesson.text);
  AddTextsOfCode(texts);
  LanguageManager::Choose("arabic");
  for (const std::string& text : texts)
    if (Upper(text) != Lower(text)) CHECK(Translate(text) != text);
}

TEST_CASE("an ad covers the screen while it runs, and closing it early earns nothing") {
  TestGame game;
  OpenMainMenu(game);
  const Trackable viewer;
  std::string outcome;
  AdsManager::ShowRewardedAd(
      viewer, [&] { outcome = "paid"; }, [&](AdEvent) { outcome = "failed"; });
  game.Run(1);
  Click("Ways/Rooms");
  Click("Clip/Skip");
  game.Run(0.1f);
  CHECK(outcome == "failed");
  CHECK(!IsOnScreen("Ad/Clip"));
  CHECK(IsOnScreen("Ways/Play"));
}

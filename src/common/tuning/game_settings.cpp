/*
 * Holds the tuning records behind GameSettings and knows where in the content they are stored. The
 * list named Settings serves two ends: Enter makes the files known to the content system at
 * program start, and List hands the live records to tuning. An accessor goes through Live, whose
 * Shipped wrapper reads its file while it is constructed and is then kept by PerGame. Camera
 * recoils work alike but come from a folder and are found by name, whereas looks and colour cubes
 * are read again at each call.
 */
#include "tuning/game_settings.h"

#include "base/content.h"
#include "objects/per_game.h"
#include "tuning/camera_recoil.h"
#include "tuning/camera_settings.h"
#include "tuning/colour_cubes.h"
#include "tuning/conquest_stats.h"
#include "tuning/control_settings.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_text_settings.h"
#include "tuning/game_ui_settings.h"
#include "tuning/gamemode_settings.h"
#include "tuning/global_config.h"
#include "tuning/gun_settings.h"
#include "tuning/heli_settings.h"
#include "tuning/leg_settings.h"
#include "tuning/map_settings.h"
#include "tuning/tuning_object.h"
#include "tuning/wheel_settings.h"
#include "tuning/wing_settings.h"

namespace {
// These strings must stay above settingsAreKnown: globals of one file are initialised from top to
// bottom, and its initialiser uses them.
const std::string RecoilFolder = "tuning/recoil", LooksFolder = "tuning/looks";
const std::string CubesFile = "tuning/ColourCubes";

template <class T>
std::string FileOf() {
  // The class name is also the file name: a ClassName of GunSettings gives tuning/GunSettings.
  // Renaming a type therefore means renaming its file.
  return std::string("tuning/") + T::ClassName;
}

template <class T>
struct Shipped : T {
  // The starting values of T are in place before the file is read. The cast makes Read see the
  // record's own type instead of this wrapper.
  Shipped() { Content::Read(FileOf<T>(), static_cast<T&>(*this)); }
};

template <class T>
T& Live() {
  return PerGame<Shipped<T>>();
}

// A type in this list is both checked and tunable. GlobalConfig is entered separately below, so it
// is checked but not listed for tuning.
template <class... T>
struct RecordList {
  // The && stops at the first entry that returns false, and the later types are then not entered.
  static bool Enter() { return (ContentKind::Enter(FileOf<T>(), CheckContent<T>) && ...); }
  static void List(std::vector<TuningObject>& objects) {
    (objects.emplace_back(T::ClassName, Live<T>()), ...);
  }
};
using Settings =
    RecordList<GameGeneralSettings, GamemodeSettings, ConquestStats, MapSettings, WheelSettings, LegSettings,
               WingSettings, HeliSettings, GunSettings, CameraSettings, ControlSettings, GameGraphicsSettings,
               GameAudioSettings, GameUISettings, GameTextSettings>;

struct Recoils {
  // The comparison std::less<> lets Named search with a string_view without building a string. A
  // map also keeps its elements in place, so pointers to them survive later insertions.
  std::map<std::string, CameraRecoil, std::less<>> byName;
  Recoils() {
    // Cuts off the folder and the slash: RecoilFolder has 13 characters, so "tuning/recoil/Rifle"
    // is cut at 14 and filed as "Rifle". The entry is made before Read runs, so a recoil that
    // can't be read still exists.
    for (const std::string_view file : Content::All().NamesIn(RecoilFolder))
      Content::Read(std::string(file), byName[std::string(file.substr(RecoilFolder.size() + 1))]);
  }
};

// Initialising this constant is what performs the entries. Looks share the check of MapSettings,
// since they are records of the same type.
const bool settingsAreKnown = Settings::Enter() && ContentKind::Enter<GlobalConfig>(FileOf<GlobalConfig>()) &&
                              ContentKind::Enter<CameraRecoil>(RecoilFolder) &&
                              ContentKind::Enter(LooksFolder, CheckContent<MapSettings>) &&
                              ContentKind::Enter<std::vector<ColourCubeRecipe>>(CubesFile);
}  // namespace

GameGeneralSettings& GameSettings::General() {
  return Live<GameGeneralSettings>();
}
GamemodeSettings& GameSettings::Modes() {
  return Live<GamemodeSettings>();
}
ConquestStats& GameSettings::Conquest() {
  return Live<ConquestStats>();
}
MapSettings& GameSettings::Maps() {
  return Live<MapSettings>();
}
WheelSettings& GameSettings::Wheels() {
  return Live<WheelSettings>();
}
LegSettings& GameSettings::Legs() {
  return Live<LegSettings>();
}
WingSettings& GameSettings::Wings() {
  return Live<WingSettings>();
}
HeliSettings& GameSettings::Heli() {
  return Live<HeliSettings>();
}
GunSettings& GameSettings::Guns() {
  return Live<GunSettings>();
}
CameraSettings& GameSettings::Camera() {
  return Live<CameraSettings>();
}
ControlSettings& GameSettings::Controls() {
  return Live<ControlSettings>();
}
GameGraphicsSettings& GameSettings::Graphics() {
  return Live<GameGraphicsSettings>();
}
GameAudioSettings& GameSettings::Audio() {
  return Live<GameAudioSettings>();
}
GameUISettings& GameSettings::UI() {
  return Live<GameUISettings>();
}
GameTextSettings& GameSettings::Texts() {
  return Live<GameTextSettings>();
}
GlobalConfig& GlobalConfig::Current() {
  return Live<GlobalConfig>();
}

// Makes a separate record at each call, so changes to it don't reach GameSettings::Maps(). The
// result is null if the file can't be read.
Asset<MapSettings> MapSettings::Load(const std::string& name) {
  const auto settings = std::make_shared<MapSettings>();
  return Content::Read(Text(LooksFolder, "/", name), *settings) ? settings : nullptr;
}

// Null for an unknown name. Otherwise the pointer leads into the map of the current game and must
// not be kept beyond it.
const CameraRecoil* CameraRecoil::Named(std::string_view name) {
  const auto& byName = PerGame<Recoils>().byName;
  const auto found = byName.find(name);
  return found == byName.end() ? nullptr : &found->second;
}

std::vector<ColourCubeRecipe> ColourCubeRecipe::All() {
  std::vector<ColourCubeRecipe> all;
  Content::Read(CubesFile, all);
  return all;
}

// The fixed records come first, in the order of Settings, then the recoils sorted by name. The
// loop binds by reference to pass on the stored recoils, not copies.
void ListSettingsForTuning(std::vector<TuningObject>& objects) {
  Settings::List(objects);
  for (auto& [name, recoil] : PerGame<Recoils>().byName) objects.emplace_back(name, recoil);
}

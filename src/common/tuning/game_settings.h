// The way to every tuning record: GameSettings::General().gravity, with the header of that record.
// They are read from the content when first asked for, stay where they are, and are new in every game.
#pragma once

struct CameraSettings;
struct ConquestStats;
struct ControlSettings;
struct GameAudioSettings;
struct GameGeneralSettings;
struct GameGraphicsSettings;
struct GamemodeSettings;
struct GameTextSettings;
struct GameUISettings;
struct GunSettings;
struct HeliSettings;
struct LegSettings;
struct MapSettings;
struct WheelSettings;
struct WingSettings;

class GameSettings {
 public:
  static GameGeneralSettings& General();
  static GamemodeSettings& Modes();
  static ConquestStats& Conquest();
  static MapSettings& Maps();

  static WheelSettings& Wheels();
  static LegSettings& Legs();
  static WingSettings& Wings();
  static HeliSettings& Heli();
  static GunSettings& Guns();

  static CameraSettings& Camera();
  static ControlSettings& Controls();
  static GameGraphicsSettings& Graphics();
  static GameAudioSettings& Audio();
  static GameUISettings& UI();
  static GameTextSettings& Texts();
};

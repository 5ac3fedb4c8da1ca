// What the player has chosen: UISettings::Current().sensitivity. Widgets and saves know a setting by its name
// in capitals ("AIM_ASSIST" is aimAssist); defaults and ranges are in content/tuning/UISettings.json.
#pragma once
#include <string>

#include "base/event.h"
#include "base/members.h"

class Value;

struct UISettings {
  MEMBERS(UISettings);

  // Picture
  FIELD(int, graphics) = 0;                      // a GraphicsSetting
  FIELD(int, textureQuality) = 0;                // 0 full, 1 half, 2 quarter
  FIELD(bool, only30Fps) = false;                // "30_FPS"
  FIELD(int, targetFpsDropdown) = 0;             // 30, 60, 90, 120
  FIELD(float, screenResolutionPercentage) = 0;  // a share
  FIELD(float, motionBlur) = 0;
  FIELD(bool, bloom) = false;
  FIELD(bool, fpsCounter) = false;
  FIELD(float, fov) = 0;
  FIELD(bool, textureArrayOff) = false;

  // Display
  FIELD(bool, fpsMode) = false;  // first person
  FIELD(bool, hudDisabled) = false;
  FIELD(float, buttonOpacity) = 0;

  // Crosshair
  FIELD(float, crosshairRed) = 0;
  FIELD(float, crosshairGreen) = 0;
  FIELD(float, crosshairBlue) = 0;
  FIELD(float, crosshairOpacity) = 0;
  FIELD(float, crosshairThickness) = 0;
  FIELD(float, crosshairLength) = 0;
  FIELD(bool, crosshairDotOnly) = false;
  FIELD(bool, crosshairOutline) = false;
  FIELD(float, crosshairDotSize) = 0;
  FIELD(float, crosshairDynamic) = 0;
  FIELD(float, crosshairSeparation) = 0;
  FIELD(bool, directionArrow) = false;

  // Sound
  FIELD(float, soundVolume) = 0;
  FIELD(float, musicVolume) = 0;
  FIELD(float, voiceReceiveVolume) = 0;

  // Controls
  FIELD(float, sensitivity) = 0;
  FIELD(float, aimSensitivity) = 0;
  FIELD(float, acceleration) = 0;  // of looking around
  FIELD(bool, aimAssist) = false;
  FIELD(bool, useGyro) = false;
  FIELD(float, gyroSensitivity) = 0;
  FIELD(bool, staticJoystick) = false;
  FIELD(int, movementSetting) = 0;  // how the stick steers
  FIELD(bool, toggleAds) = false;

  // Camera
  FIELD(bool, customCameraSettings) = false;  // lets the next four count
  FIELD(float, cameraDistance) = 0;
  FIELD(float, cameraHeight) = 0;
  FIELD(float, attachCameraToBotPercentage) = 0;
  FIELD(float, sidewaysCamera) = 0;
  FIELD(int, cameraAttachPoint) = 0;  // 0 hull, 1 turret
  FIELD(bool, vehicleAlwaysTransparent) = false;
  FIELD(float, vehicleOpacity) = 0;

  // Rooms
  FIELD(bool, onlyMobileRoomsVisible) = false;

  // Practice
  FIELD(int, offlineGamemode) = 0;  // the place among its options, not a Gamemode
  FIELD(int, botDifficulty) = 0;
  FIELD(float, botCount) = 0;
  FIELD(bool, botsHeli0) = false;  // what the bots of side 0 may drive
  FIELD(bool, botsLegs0) = false;
  FIELD(bool, botsWings0) = false;
  FIELD(bool, botsWheels0) = false;
  FIELD(bool, botsHeli1) = false;
  FIELD(bool, botsLegs1) = false;
  FIELD(bool, botsWings1) = false;
  FIELD(bool, botsWheels1) = false;

  // New room
  FIELD(float, matchPlayerHealth) = 0;  // a factor
  FIELD(bool, roomAllowPcPlayers) = false;
  FIELD(bool, privateRoom) = false;
  FIELD(std::string, roomPassword);
  FIELD(float, createRoomMaxPlayers) = 0;
  FIELD(bool, allowMapVoting) = false;

  static const UISettings& Current();
  static Value Get(std::string_view settingName);  // nothing for an unknown name
  // Keeps the value, held to its range. False where the name is unknown or the value of no use for it.
  static bool Set(std::string_view settingName, const Value& value);
  static inline Event<const std::string&> changed;  // with the name, when the value differs

  static std::string GetPrefsKeyForSetting(std::string_view settingName);
};

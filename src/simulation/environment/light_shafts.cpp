#include "environment/light_shafts.h"

#include "base/clock.h"
#include "base/easing.h"
#include "base/log.h"
#include "camera/car_smooth_follow.h"
#include "camera/free_spectator.h"
#include "core/frame_context.h"
#include "core/screen_state.h"
#include "core/ui_settings.h"
#include "effects/reverb_calculator.h"
#include "environment/map_fog.h"
#include "environment/map_grading.h"
#include "environment/scene_lut.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "picture/camera.h"
#include "picture/ground.h"
#include "robot/player.h"
#include "sound/listener.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "tuning/map_settings.h"

COMPONENT(LightShafts);

// The own robot, while it is what the player looks at.
// Before its first life on a map it has no health, but isn't dead.
static const Player* RobotInView() {
  const auto& follow = CarSmoothFollow::Instance;
  const bool watchesOthers =
      FreeSpectator::Spectating() || (follow && (follow->spectatingPlayer || follow->isSpectator));
  if (watchesOthers || ScreenState::Current().garageVisible) return nullptr;
  return Player::LocalPlayer && Player::LocalPlayer->hasSpawned ? Player::LocalPlayer.Get() : nullptr;
}

static bool ShowsDeath() {
  const Player* robot = RobotInView();
  return robot && !robot->IsAlive();
}

static std::string_view StateName() {
  const ScreenState& screen = ScreenState::Current();
  if (screen.garageVisible) return screen.garageTeam == 0 ? "CustomizeScene_Human" : "CustomizeScene_Alien";
  if (ShowsDeath() && GameSettings::Graphics().useDeathLUT) return "Death";
  return Scenes::Active().name;
}

static void GradeSights(const Player& robot, Grading& grading) {
  const GameGraphicsSettings& tuning = GameSettings::Graphics();
  const auto& follow = CarSmoothFollow::Instance;
  if (!tuning.useADSLUT || !robot.aiming || !follow || !follow->cameraCloseEnoughToAim) return;
  const int side = std::clamp(robot.team, 0, 1);
  grading.cube = CubeNamed(tuning.adsLUTCubesForTeams[side], tuning.adsLUTCubesUseNormalGreenValue[side]);
  grading.cubeStrength = tuning.adsLUTCubesApplyFactor[side];
}

// What the map's scene adds; and colour drains from the picture while the own robot has little health left.
static void GradeScene(const Player* robot, Grading& grading) {
  constexpr float LowHealthPercentage = 30;
  const Ref<SceneLUT>& scene = SceneLUT::Instance;
  if (!scene || ScreenState::Current().garageVisible) return;
  const float loss = robot ? 1 - Clamp01(robot->HealthPercentage() / LowHealthPercentage) : 0;
  if (loss > 0) {
    scene->lutTexture = scene->grayscaleLUT;
    scene->lerpValue = loss;
  }
  scene->useLUT = loss > 0;
  scene->Grade(grading);
}

const MapSettings& LightShafts::Maps() const {
  return mapSettings ? *mapSettings : GameSettings::Maps();
}

static std::string_view PlaceInView() {
  return ScreenState::Current().garageVisible ? "CustomizeScene" : std::string_view(Scenes::Active().name);
}

const MapInfo& LightShafts::CurrentMapInfo() const {
  return Maps().MapInfoBySceneName(PlaceInView());
}

// What the air of a map is like can be changed while a match runs. Places without a row keep their own.
void LightShafts::SetFog() const {
  camera->lighting.reset();
  const MapInfo& row = CurrentMapInfo();
  const bool isInGarage = ScreenState::Current().garageVisible;
  const SceneLUT* scene = isInGarage ? nullptr : SceneLUT::Instance.Get();
  const MapSettings* ownSkies = scene ? scene->mapSettings.get() : nullptr;
  const Ground* ground = camera->SeenGround();
  const bool hasRow = isInGarage || mapSettings || (ground && ground->map->name == row.sceneName);
  if (!hasRow && !ownSkies) return;
  Lighting light = camera->Light();
  if (hasRow) SetAir(row, scene, light);
  light.cloudSurface = (ownSkies ? *ownSkies : Maps()).MapInfoDCBySceneName(PlaceInView()).skyTexture;
  camera->lighting = light;
}

void LightShafts::FirstFrame() {
  Log::Info("Do setup now");
  camera = Object().Find<Camera>();
  listener = Object().FindBelow<Listener>(Which::InactiveToo);
  timeOfCut = Clock::Unscaled();
  // Or the first picture would wait for the map's cube.
  if (camera && GameSettings::Graphics().useMapLUTs)
    GradeAs(Maps().MapInfoBySceneName(StateName()), camera->grading);
  Player::respawned.Subscribe(*this, [this](const Player& robot) {
    if (&robot == Player::LocalPlayer) PlayerSpawned();
  });
}

void LightShafts::PlayerSpawned() {
  hasSpawned = true;
}

void LightShafts::LateUpdate() {
  if (!camera) return;
  Grading& grading = camera->grading;
  SetFog();
  GradeAs(Maps().MapInfoBySceneName(StateName()), grading);
  const Player* robot = RobotInView();
  if (robot) GradeSights(*robot, grading);
  GradeScene(robot, grading);
  grading.bloom = UISettings::Current().bloom ? 1 : 0;
  grading.motionBlur = UISettings::Current().motionBlur;
  constexpr float FocusTime = 0.2f, BehindMenus = 0.4f;  // one still sees what stands there
  grading.blur = Toward(grading.blur, ScreenState::Current().menuPageVisible ? BehindMenus : 0,
                        Clock::UnscaledFrameTime() / FocusTime);
  NoteCuts();
  AdaptExposure();
  const ReverbRow& place = ReverbCalculator::CurrentReverbPreset();
  const MapInfo& row = CurrentMapInfo();
  if (listener)
    listener->echo = {place.echoDelay, place.echoDecay, std::max(row.audioEchoWetMix, 0.f),
                      row.audioEchoDryMix};
}

void LightShafts::NoteCuts() {
  const int map = FrameContext::Current().mapNumber;
  const bool isInGarage = ScreenState::Current().garageVisible;
  if (map != mapNumber || isInGarage != wasInGarage) timeOfCut = Clock::Unscaled();
  mapNumber = map;
  wasInGarage = isInGarage;
}

// After a cut the eye is used to the new place at once, instead of fading in from the old one.
void LightShafts::AdaptExposure() {
  constexpr float SettlingTime = 1, SettlingBoost = 1000;
  // At full strength the exposure would iron out the difference between noon and night.
  constexpr float Restraint = .4f;
  const GameGraphicsSettings& tuning = GameSettings::Graphics();
  const bool isSettling = Clock::Unscaled() - timeOfCut < SettlingTime;
  const float boost = isSettling ? SettlingBoost : 1;
  camera->grading.maxWhite = tuning.tonemapperMaxWhite;
  camera->grading.adaptation = {
      .strength = tuning.screenBrightnessLerpToMid * Restraint,
      .limits = tuning.screenBrightnessMinMax,
      .noticing = Vector2{tuning.autoExposureSmoothGetBrighter, tuning.autoExposureSmoothGetDarker} * boost,
      .spring = tuning.autoExposureSpring,
      .speeds = Vector2{tuning.autoExposureUpSpeed, tuning.autoExposureDownSpeed} * boost,
      .points = tuning.autoExposureScreenPointsToSample,
      .middlePoints = tuning.autoExposurePointsInMiddleOfScreenToSample,
      .middleRadius = tuning.autoExposureMiddleOfScreenRadius,
      .weight = tuning.autoExposureScreenWeight,
      .middleWeight = tuning.autoExposureMiddleOfScreenWeight,
      .interval = tuning.timeBetweenSampleScreenBrightness,
      .startsAnew = std::exchange(hasSpawned, false)};
}

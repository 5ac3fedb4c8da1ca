// Colours, sizes and timings of what is drawn. Lists "ForTeams" have an entry for each side.
#pragma once
#include <string>
#include <vector>

#include "base/curve.h"
#include "tuning/graphics_setting.h"
#include "tuning/updatable_scriptable.h"

// Plain data for how the game looks, with starting values that hold until the content or a tuning
// record replaces them. One GameGraphicsSettings exists per game: GameSettings::Graphics() hands
// it out, and the list in game_settings.cpp also offers it for tuning by name. It carries a list
// of GraphicsSettingsDetails, each of them tied to one picture quality, which callers reach
// through GetGraphicsSettingsDetails. Both declared methods are const, so asking or checking
// leaves the values as they are.
struct GraphicsSettingsDetails {
  MEMBERS(GraphicsSettingsDetails);
  // The empty braces start it at the zero value, so a row that names no level passes for the first
  // one in GraphicsSetting.
  FIELD(GraphicsSetting, graphicsSetting){};
  // A factor: 1 leaves the count as it is, 0.5 would halve it.
  FIELD(float, particleEmissionCountMultiplier) = 1;
};

// Downloaded tuning can overwrite this record while the game runs, so read a value where it is
// needed instead of keeping a copy from the start.
struct GameGraphicsSettings : UpdatableScriptable {
  MEMBERS(GameGraphicsSettings, UpdatableScriptable);

  // Hit markers
  FIELD(bool, showDeathHitmarker) = true;
  // No starting value is given here, unlike the palette further down, so without content it is
  // whatever Color starts with.
  FIELD(Color, hitmarkerColor);
  FIELD(float, hitmarkerFadeInSpeed) = 18;
  FIELD(float, hitmarkerFadeSpeed) = 18;
  FIELD(bool, hitmarkerScaleLerp) = false;
  FIELD(float, hitmarkerBaseScale) = 1;
  FIELD(float, hitmarkerLerpSpeed) = 20;
  FIELD(float, hitmarkerMoveTowardsSpeed) = 2000;
  // Has to stay below the times to show for the shrinking to be seen: by default 0.05 against 0.2,
  // and 0.4 for a death.
  FIELD(float, hitmarkerTimeToShowBeforeBeginScaleDown) = 0.05f;
  FIELD(float, deathHitmarkerSize) = 5.6f;
  FIELD(float, hitmarkerSize) = 3;
  FIELD(float, hitmarkerTimeToShow) = 0.2f;
  FIELD(float, deathHitmarkerTimeToShow) = 0.4f;
  FIELD(float, hitmarkerStartAlpha) = 1;

  // Name tags
  FIELD(float, nametagOpacityWhenAimingOn) = 0.7f;
  FIELD(float, nametagAngleToLowerOpacity) = 3.5f;
  FIELD(float, nameTagUpPerCamDistance) = 0.05f;
  FIELD(float, nametagUpHeight) = 1.8f;
  FIELD(float, angleFromCameraLowOpacity) = 0.4f;
  FIELD(float, angleFromCameraToLowerOpacity) = 40;
  // Curves have no points set here; their shape has to come from the content.
  FIELD(Curve, nametagAngleFromCameraToShowFull);
  // X is the shortest delay and Y the longest. Teammates have their own pair in
  // nametagUpdateDelayMinMaxTeam, so a change here doesn't carry over to them.
  FIELD(Vector2, nametagUpdateDelayMinMax);
  FIELD(float, nametagRandomRadius) = 0;
  FIELD(Vector2, nametagUpdateDelayMinMaxTeam);
  FIELD(float, nametagRandomRadiusTeam) = 0;

  // Exposure, fog and colour cubes
  FIELD(bool, useMapLUTs) = false;
  FIELD(Vector2, screenBrightnessMinMax);  // limits the automatic exposure
  FIELD(float, autoExposureSpring) = 25;
  FIELD(float, autoExposureSmoothGetBrighter) = 2;
  FIELD(float, autoExposureSmoothGetDarker) = 2;
  FIELD(float, autoExposureUpSpeed) = 1;
  FIELD(float, autoExposureDownSpeed) = 1;
  FIELD(float, autoExposureMiddleOfScreenRadius) = 0.07f;
  FIELD(int, autoExposureScreenPointsToSample) = 7;
  FIELD(int, autoExposurePointsInMiddleOfScreenToSample) = 4;
  // At the defaults this and the next weight add up to 1 and count equally. Change them as a pair
  // to keep that sum.
  FIELD(float, autoExposureScreenWeight) = 0.5f;
  FIELD(float, autoExposureMiddleOfScreenWeight) = 0.5f;
  FIELD(float, tonemapperMaxWhite) = 2.5f;
  // At 0.05 seconds the brightness is sampled 20 times a second, so a smaller value costs more
  // samples.
  FIELD(float, timeBetweenSampleScreenBrightness) = 0.05f;
  FIELD(float, screenBrightnessLerpToMid) = 0;
  FIELD(float, fogNormalMipDistance) = 1400;
  // Starts empty, like the two lists after it, so an index is valid only once the content has
  // filled them.
  FIELD(std::vector<std::string>, adsLUTCubesForTeams);
  FIELD(std::vector<float>, adsLUTCubesApplyFactor);
  FIELD(std::vector<bool>, adsLUTCubesUseNormalGreenValue);
  FIELD(bool, useADSLUT) = false;
  FIELD(bool, useDeathLUT) = true;

  // Sides and palette
  FIELD(bool, teamColorConstantForRace) = false;  // colours follow the sides instead of friend and foe
  // All zero, alpha included, so a side's colour is invisible until it is given one. MapInfo holds
  // a pair of the same names beside its useCustomColors.
  FIELD(Color, teamColor){0, 0, 0, 0};
  FIELD(Color, enemyColor){0, 0, 0, 0};
  FIELD(Color, teamShieldColor){0, 0, 0, 0};
  FIELD(Color, enemyShieldColor){0, 0, 0, 0};
  FIELD(Color, turboBeingUsedColor){0, 0, 0, 0};
  FIELD(Color, hudExtraColor){0, 0, 0, 0};
  FIELD(std::vector<Color>, uiElementColors);
  FIELD(std::vector<Color>, uiElementColorsPressed);
  FIELD(Color, alienHUDColor){0, 0, 0, 0};
  FIELD(Color, humanHUDColor){0, 0, 0, 0};
  FIELD(std::vector<Color>, humanHangarColors);
  FIELD(std::vector<Color>, alienHangarColors);
  FIELD(std::vector<Color>, mainMenuColors);
  FIELD(std::string, team0Name) = "Earth Defense";
  FIELD(std::string, team1Name) = "Zovoze Robots";

  // Textures and detail
  FIELD(bool, useHighResTextureLoader) = true;
  FIELD(bool, useTextureArrays) = true;
  FIELD(Curve, vtSizeVsDistance);  // metres of ground for each tile
  FIELD(Curve, vtSizeVsDistance256);
  // The place in the list is the level: High is 0, Medium 1 and Low 2. It needs three entries, and
  // a new order in the enumeration would shift their meaning.
  FIELD(std::vector<float>, terrainDetailsPerGraphicsSettings);  // by GraphicsSetting
  FIELD(bool, combinePlayerMeshes) = false;
  FIELD(float, spritesMipmapBias) = 1;
  // Each row carries its own level, unlike terrainDetailsPerGraphicsSettings, where the position
  // gives it.
  FIELD(std::vector<GraphicsSettingsDetails>, graphicsSettingsDetails);

  // Robots and their effects
  FIELD(float, chanceForVehicleToExplodeAgain) = 50;  // percent
  // Both ends are 1 by default, so the delay doesn't vary until the content spreads them.
  FIELD(Vector2, vehicleExplodeAgainDelay){1, 1};     // from, to
  FIELD(float, vehicleExplodeAgainScale) = 1;
  FIELD(float, thirdPersonPlayerExtraFresnel) = 1;
  FIELD(float, forcefieldIntensityNotMine) = 380;
  FIELD(float, forcefieldExponentNotMine) = 8;
  FIELD(Vector2, timeBetweenEnginePuffs);  // from, to
  FIELD(Curve, timeBetweenEnginePuffsMultiplier);
  FIELD(float, maxWindParticlesPerSecond) = 45;
  FIELD(float, lightspeedShakeFactor) = 10;
  FIELD(float, deadRagdollLifetime) = 15;
  FIELD(std::vector<std::string>, muzzleSmokeTrailMaterialsForTeams);
  FIELD(float, flinchAnglesSmoothSpeed) = 20;
  FIELD(float, flinchAnglesDampToZeroSpeed) = 25;
  FIELD(std::vector<Color>, outlineEffectColorsHangar);
  // Red at full alpha, so it shows even without content.
  FIELD(Color, outlineEffectColorDeath){1, 0, 0, 1};
  FIELD(Color, hitColorMix);
  FIELD(float, hitColorMixValue) = 0.5f;

  // Aiming and the camera
  FIELD(float, cameraCloseEnoughToAimDistance) = 2;
  FIELD(float, aimingOverlayAlphaSpeed) = 20;
  FIELD(float, adsBecomeInvisibleAtPercent) = 0.5f;
  FIELD(float, adsTransparencyValue) = 0.4f;
  FIELD(bool, fadeFromBlackOnSpawn) = false;

  // HUD and buttons
  FIELD(Gradient, healthColorable);  // by the share of health
  FIELD(float, buttonSizeDeltaScaleWhenPressed) = 1.2f;
  // This and the next two times add up to 0.44 at the defaults.
  FIELD(float, overheatAnimationTime) = 0.12f;
  FIELD(float, overheatAnimationFullOpacityTime) = 0.12f;
  FIELD(float, overheatAnimationFadeTime) = 0.2f;
  FIELD(bool, overheatAnimationInvert) = false;
  FIELD(float, healthAndShieldDefaultPixelsMultiplierLocalHUD) = 0.9f;
  FIELD(Curve, grungeHPCurve);
  FIELD(Curve, sCurve);
  FIELD(float, switchWeaponUIAnimationTime) = 0.25f;
  FIELD(float, buttonColorLerpSpeed) = 15;
  FIELD(float, buttonSizeLerpSpeed) = 20;
  FIELD(float, delayForButtonToGoBackToNormal) = 0;
  FIELD(Vector2, pointsFeedSizeMinMax);
  FIELD(float, pointsFeedSizePerCharacter) = 0;
  FIELD(std::string, mainGameFont);
  FIELD(Curve, smoothLerpZeroToOneOfSpeed);

  // Reports through notes and can't correct a value, since it is const.
  void Check(JsonNotes& notes) const;
  // Returns a pointer, so test it for null before use. Don't keep it either, since applying new
  // tuning may replace the rows.
  const GraphicsSettingsDetails* GetGraphicsSettingsDetails(GraphicsSetting level) const;
};

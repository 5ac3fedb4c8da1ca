// The light, fog and echo of each map.
#pragma once
#include <string>
#include <vector>

#include "base/space.h"
#include "objects/template.h"
#include "tuning/updatable_scriptable.h"

struct MapInfo {
  MEMBERS(MapInfo);

  // Scene
  FIELD(std::string, sceneName);
  FIELD(std::string, skyTexture);

  // Grading
  FIELD(std::string, lutName);          // the colour cube
  FIELD(float, brightnessMult) = 2.1f;  // 2.1 keeps the exposure of the map's recipe
  FIELD(float, applyLUTFactor) = 0;
  FIELD(float, contrast) = 0;    // added: 0 changes nothing
  FIELD(float, saturation) = 0;  // likewise
  FIELD(bool, useNormalGreenValue) = false;
  FIELD(int, fresnelMipIndex) = 2;

  // Fog
  FIELD(Vector2, fogMipMinMax);
  FIELD(float, fogYMult) = 1;
  FIELD(float, fogVerticalShift) = 0;
  FIELD(float, fogBecomeFlatWhenNegativeMultiplier) = 10;
  FIELD(float, fogFullFogLerp) = 1;
  FIELD(float, fogFakeColorDistance) = 65;
  FIELD(float, fogHeightFactor) = 0;
  FIELD(float, fogHeightAdd) = 0;
  FIELD(Color, heightFogColor);
  FIELD(float, heightFogColorMult) = 1;
  FIELD(float, heightFogDistanceFull) = 1000;

  // Wind and echo
  FIELD(Vector2, windParticlesStartEnd);
  FIELD(float, audioEchoDelay) = 550;  // read by nothing, like the next; stored tuning holds both
  FIELD(float, audioEchoDecay) = 0.1f;
  FIELD(float, audioEchoDryMix) = 1;
  FIELD(float, audioEchoWetMix) = 0.25f;  // 0 switches the echo off

  // Sides
  FIELD(float, distanceFromSpawnToNotShowNametag) = 100;
  FIELD(bool, useCustomColors) = false;
  FIELD(Color, teamColor){0, 0, 0, 0};
  FIELD(Color, enemyColor){0, 0, 0, 0};
};

struct MapInfoAll {
  MEMBERS(MapInfoAll);
  FIELD(std::vector<MapInfo>, mapInfo);
};

// Apart from the looks, since the backend may replace those but knows no textures.
struct MapSky {
  MEMBERS(MapSky);
  FIELD(std::string, sceneName);
  FIELD(std::string, skyTexture);
};

struct MapSettings : UpdatableScriptable {
  MEMBERS(MapSettings, UpdatableScriptable);
  FIELD(MapInfoAll, allMapInfo);
  FIELD(std::vector<MapInfo>, mapInfo);  // part of the stored form; allMapInfo is what counts
  FIELD(std::vector<MapSky>, mapInfoDC);

  // Another such record, for a camera that shows the maps in its own way: a file in content/tuning/looks/.
  static Asset<MapSettings> Load(const std::string& name);

  void Check(JsonNotes& notes) const;
  // The first row stands in for a scene that has none.
  const MapInfo& MapInfoBySceneName(std::string_view scene) const;
  const MapSky& MapInfoDCBySceneName(std::string_view scene) const;
};

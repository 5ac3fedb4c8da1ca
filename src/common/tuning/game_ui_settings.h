// Opacities and timings of the HUD.
#pragma once
#include "base/curve.h"
#include "tuning/updatable_scriptable.h"

struct GameUISettings : UpdatableScriptable {
  MEMBERS(GameUISettings, UpdatableScriptable);

  // Feeds, bars and chat
  FIELD(float, pointsFeedAlpha) = 0.75f;
  FIELD(float, killfeedAlpha) = 0.75f;
  FIELD(float, conquestPointAlpha) = 0.75f;
  FIELD(float, topBarAlpha) = 0.75f;
  FIELD(float, autoHideChatAfterSeconds) = 15;
  FIELD(float, chatAlphaLerpSpeed) = 8;
  FIELD(float, pointsFeedItemDuration) = 2.8f;

  // Name tags and markers
  FIELD(float, nametagAlpha) = 0.75f;
  FIELD(Curve, nametagHoverTimeVsDistance);
  FIELD(float, maxEnemyDistanceToSpotFromOthers) = 200;  // how far a spotted enemy shows to teammates
  FIELD(float, timeToShowDeathMarker) = 10;
  FIELD(bool, showDeathMarkerForTeammates) = false;
  FIELD(bool, showDeathMarkerForEnemies) = true;
  FIELD(int, minKillstreakToShowOnNametag) = 5;
  FIELD(float, teammateDistanceToShowNametagThruWalls) = 200;

  // Minimap
  FIELD(float, minimapRenderMapScreenBrightness) = 0.37f;
  FIELD(float, minimapRenderSunlightMult) = 0.5f;
};

// The parts that only change how a robot looks.
#pragma once
#include <string>
#include <vector>

#include "base/curve.h"
#include "catalogue/player_customizable.h"

ENUMERATION(PriorityInUI, Low, Medium, High, Top);

struct CamoObject {
  MEMBERS(CamoObject);
  FIELD(std::string, parentName);  // it hangs on every node of this name
  FIELD(std::string, prefab);
  FIELD(float, multiplyBySizeFactor) = 0;
  FIELD(int, limit) = -1;  // none
};

struct Camo : PlayerCustomizable {
  MEMBERS(Camo, PlayerCustomizable);

  // In the shop
  FIELD(CamoType, TypeOfCamo){};
  FIELD(PriorityInUI, priority) = PriorityInUI::Medium;

  // Pattern
  FIELD(std::string, camoTexture);
  FIELD(float, camoTextureYMult) = 1;  // squeezes it in height
  FIELD(float, camoTextureYAdd) = 0;
  FIELD(float, fresnelRampApplication) = 0;    // how far its edge colour reaches in from the silhouette
  FIELD(float, fresnelOverlayMultiplier) = 5;  // and how brightly it shines there
  FIELD(float, camoMovementSpeed) = 0;

  // What comes with it
  FIELD(std::vector<CamoObject>, camoObjects);
  FIELD(EffectType, effectType){};
  FIELD(TrailType, trailType){};
  FIELD(DustColorType, dustColorType){};
  FIELD(bool, colorizeDust) = false;  // of robots that have not chosen any
  FIELD(Color, dustColor);
};

struct Thruster : PlayerCustomizable {
  MEMBERS(Thruster, PlayerCustomizable);
  FIELD(ThrusterType, TypeOfThruster){};
  FIELD(Gradient, thrusterColor);
};

struct TracerColor : PlayerCustomizable {
  MEMBERS(TracerColor, PlayerCustomizable);
  FIELD(TracerColorType, TypeOfTracer){};
  FIELD(std::vector<Gradient>, tracerColorGradients);
  FIELD(std::vector<Color>, tracerColors);
};

// Owned by whoever owns one of the camos.
struct CamoReward : PlayerCustomizable {
  MEMBERS(CamoReward, PlayerCustomizable);
  FIELD(std::vector<CamoType>, camosThatCanUnlockThis);
};

struct Effect : CamoReward {
  MEMBERS(Effect, CamoReward);
  FIELD(EffectType, TypeOfEffect){};
  FIELD(std::vector<CamoObject>, objects);
};

struct Trail : CamoReward {
  MEMBERS(Trail, CamoReward);
  FIELD(TrailType, TypeOfTrail){};
  FIELD(std::vector<CamoObject>, objects);
};

struct DustColor : CamoReward {
  MEMBERS(DustColor, CamoReward);
  FIELD(DustColorType, TypeOfDustColor){};
  FIELD(std::vector<Color>, dustColor);
};

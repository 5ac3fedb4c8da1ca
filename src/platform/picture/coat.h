// What a shape wears.
#pragma once
#include "base/json.h"

struct Coat {
  MEMBERS(Coat);
  FIELD(std::string, paint) = "neutral";  // a `paint` of the recipes: four colours
  FIELD(std::optional<Color>, color);     // instead of the first of them
  FIELD(std::string, camo);               // a `camo` of the recipes, over the first two
  FIELD(float, camoSpeed) = 0.2f;         // turns a second, of one that moves
  FIELD(float, camoRamp) = 0.25f;         // up to 1: how far its edge colour reaches in from the silhouette
  FIELD(float, camoRampLight) = 5;        // and how brightly it shines there
  FIELD(float, camoYMult) = 1;            // its height is squeezed by this, and then moved up
  FIELD(float, camoYAdd) = 0;
  FIELD(float, burn) = 0;     // up to 1; wrecks are burnt anyway
  FIELD(float, opacity) = 1;  // below 1 one sees through it, but not its own insides
  FIELD(float, saturation) = 1;
  FIELD(float, flare) = 0;                  // up to 1: lights the materials that flare, such as brake lights
  FIELD(float, rim) = 0;                    // light along its silhouette, to stand out from afar
  FIELD(Color, eyes){0.04f, 0.95f, 0.82f};  // what its eyes shine in
  // Factors on how blurred and how bright it mirrors its surroundings, and on its own colours.
  FIELD(float, mirrorBlur) = 1;
  FIELD(float, mirrorLight) = 1;
  FIELD(float, albedo) = 1;
};

// The palette: Colors::Current().teamColor. Friend and foe follow the map, the tuning and the player's side.
#pragma once
#include <string>

#include "base/members.h"
#include "base/space.h"
#include "objects/template.h"

class Texture;

struct TextureSettings {
  MEMBERS(TextureSettings);
  FIELD(Asset<Texture>, texture);
  FIELD(float, mipmapBias) = 0;
};

struct Colors {
  MEMBERS(Colors);
  Color teamColor, enemyColor;
  FIELD(Color, teamGlowColor);
  FIELD(Color, enemyGlowColor);
  FIELD(Color, goldColor);
  FIELD(std::vector<TextureSettings>, textureSettings);  // which pictures are shown sharper or softer

  static const Colors& Current();
  static void SetLocalTeam(int team);  // the player's robot says so; 0 without one
  static Color OfSide(int team);

  // As seen on the screen, for tags in labels and for peers. What is no colour reads as white.
  static std::string RGBToHex(Color color, bool useAlpha = false);
  static Color HexToRGB(std::string_view hex);

  static void MakeGrayscale(Texture& texture);
  // Lays what lies below over the upper picture, at this share of the way from it.
  static void BlendColors(const Texture& bottom, Texture& top, float blendValue);
};

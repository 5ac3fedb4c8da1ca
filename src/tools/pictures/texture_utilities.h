// Textures made of others, and the two ways in which normal maps are stored: as colours, or with x in the
// alpha and y in the green.
#pragma once
#include <span>
#include <string_view>

#include "picture/texture.h"

class TextureUtilities {
 public:
  static constexpr int DefaultTextureAnisoLevel = 4;

  static std::shared_ptr<Texture> DuplicateTexture(const Texture& texture, bool useMips);
  static std::shared_ptr<Texture> TextureFromColor(int width, int height, Color fillColor, bool useMips);
  static std::shared_ptr<Texture> DTXnm2RGBA(const Texture& texture, bool useMips);
  static void DTXnm2RGBA(std::span<Color> colors);
  static void RGBA2DTXnm(std::span<Color> colors);
  static Color DefaultColorForTextureName(std::string_view name);  // that an empty slot stands for
};

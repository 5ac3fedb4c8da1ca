/*
 * Makes copies, plain fills and converted normal maps, with four bytes to a pixel in textures and
 * shares from 0 to 1 in Color.
 */
#include "pictures/texture_utilities.h"

// Clamps first, as a share outside 0 to 1 wouldn't fit a byte; 0.5 becomes 127.5 and is rounded to
// 128.
static std::uint8_t ToByte(float share) {
  return std::uint8_t(std::lround(std::clamp(share, 0.f, 1.f) * 255));
}

std::shared_ptr<Texture> TextureUtilities::DuplicateTexture(const Texture& texture, bool useMips) {
  const auto copy = std::make_shared<Texture>();
  copy->width = texture.width;
  copy->height = texture.height;
  copy->pixels = texture.pixels;
  copy->hasSmallerCopies = useMips;
  return copy;
}

std::shared_ptr<Texture> TextureUtilities::TextureFromColor(int width, int height, Color fillColor,
                                                            bool useMips) {
  const auto texture = std::make_shared<Texture>();
  texture->width = width;
  texture->height = height;
  texture->hasSmallerCopies = useMips;
  for (int pixel = 0; pixel < width * height; pixel++)
    for (const float part : {fillColor.r, fillColor.g, fillColor.b, fillColor.a})
      texture->pixels.push_back(ToByte(part));
  return texture;
}

// Works on a copy, so the given texture stays as it was. Red has to be taken from alpha before
// alpha is overwritten: (255, 90, 255, 200) becomes (200, 90, 255, 255). Blue is simply full, not
// worked out from x and y.
std::shared_ptr<Texture> TextureUtilities::DTXnm2RGBA(const Texture& texture, bool useMips) {
  const std::shared_ptr<Texture> normals = DuplicateTexture(texture, useMips);
  for (size_t pixel = 0; pixel + 3 < normals->pixels.size(); pixel += 4) {
    std::uint8_t* parts = &normals->pixels[pixel];
    parts[0] = parts[3];
    parts[2] = parts[3] = 255;
  }
  return normals;
}

void TextureUtilities::DTXnm2RGBA(std::span<Color> colors) {
  for (Color& color : colors) color = {color.a, color.g, 1, 1};
}

// The way back keeps only red and green; the blue that was there is lost.
void TextureUtilities::RGBA2DTXnm(std::span<Color> colors) {
  for (Color& color : colors) color = {1, color.g, 1, color.r};
}

Color TextureUtilities::DefaultColorForTextureName(std::string_view name) {
  // Half, half and one is the normal that points straight out, so the surface stays flat.
  if (name == "_BumpMap") return {0.5f, 0.5f, 1, 1};
  if (name == "_MetallicGlossMap") return {0, 0, 0, 1};
  return {1, 1, 1, 1};
}

/*
 * Makes textures and samplers, and moves the pixels of a Texture to the card when it is first
 * drawn with. Most makers set up a name in NewTexture, tell SoftwareHeap how large a block is
 * coming, and only then let GL take the storage. That order matters, since the hint is for the
 * next block of that size. OnCard goes through CardTexture, which keeps its result in the Texture
 * itself.
 */
#include "picture/gl/textures.h"

#include <bit>

#include "picture/finishes.h"
#include "picture/gl/context.h"
#include "picture/gl/software_heap.h"
#include "picture/texture.h"

namespace {
using Pixels = std::vector<std::uint8_t>;

GlTexture NewTexture(GLenum target, Sampling sampling) {
  GLuint name;
  glCreateTextures(target, 1, &name);
  // GL's default filter reads smaller copies, which many of these textures don't have, so a filter
  // is chosen for each.
  glTextureParameteri(name, GL_TEXTURE_MIN_FILTER,
                      sampling.hasSmallerCopies ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
  for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T, GL_TEXTURE_WRAP_R})
    glTextureParameteri(name, side, sampling.tiles ? GL_REPEAT : GL_CLAMP_TO_EDGE);
  return GlTexture(name);
}

// Counts halvings until the shorter side is one pixel. For 256 by 64 that is 7, and the last copy
// is 4 by 1.
int CopiesOf(int width, int height) {
  return std::bit_width(unsigned(std::min(width, height)));
}

// Call it right before the storage is taken. The first factor is widened to size_t, so that the
// product can't overflow an int. A 2048 by 2048 depth map of 16 bits comes to 8 MB.
void ExpectPixels(int width, int height, int layers = 1, GLenum format = GL_RGBA8) {
  SoftwareHeap::ExpectBlock(size_t(width) * height * layers * (format == GL_DEPTH_COMPONENT16 ? 2 : 4));
}

// Each copy has a quarter of the pixels of the one before, and 1/4 + 1/16 + ... comes to a third.
// So 1024 rows are counted as 1365.
void ExpectWithCopies(int width, int height, int layers = 1) {
  ExpectPixels(width, height + height / 3, layers);
}

// The mean of each four pixels. Much faster than to let the software renderer draw the smaller copies.
Pixels Halved(const std::uint8_t* pixels, int width, int height) {
  // An odd last row or column is dropped, here and by the loops below: a width of 5 gives 2.
  Pixels half(size_t(width / 2) * (height / 2) * 4);
  std::uint8_t* to = half.data();
  for (int y = 0; y + 1 < height; y += 2)
    for (int x = 0; x + 1 < width; x += 2) {
      const std::uint8_t* upper = pixels + (size_t(y) * width + x) * 4;
      const std::uint8_t* lower = upper + size_t(width) * 4;
      // Adding 2 before dividing by 4 rounds to the nearest: 1, 2, 2 and 2 give 2 instead of 1.
      for (int i = 0; i < 4; i++)
        *to++ = std::uint8_t((upper[i] + upper[i + 4] + lower[i] + lower[i + 4] + 2) / 4);
    }
  return half;
}
}  // namespace

GlTexture MakeBlankTexture(int width, int height, GLenum format) {
  GlTexture texture = NewTexture(GL_TEXTURE_2D, {});
  ExpectPixels(width, height, 1, format);
  glTextureStorage2D(texture, 1, format, width, height);
  return texture;
}

// Only the old way to make a texture can hint at the order, and that needs it bound.
GlTexture MakeFlatTexture(int width, int height) {
  GlTexture texture = NewTexture(GL_TEXTURE_2D, {});
  // There will be only this one level, as glTexImage2D below is called just for level 0.
  glTextureParameteri(texture, GL_TEXTURE_MAX_LEVEL, 0);
  GLint boundBefore = 0;
  glGetIntegerv(GL_TEXTURE_BINDING_2D, &boundBefore);
  glBindTexture(GL_TEXTURE_2D, texture);
  ExpectPixels(width, height);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_BGRA, GL_UNSIGNED_BYTE, nullptr);
  glBindTexture(GL_TEXTURE_2D, GLuint(boundBefore));
  return texture;
}

GlTexture MakeTexture(int width, int height, const std::uint8_t* pixels, Sampling sampling) {
  GlTexture texture = NewTexture(GL_TEXTURE_2D, sampling);
  const int copies = sampling.hasSmallerCopies ? CopiesOf(width, height) : 1;
  // Without smaller copies this is 0, whatever halvings says. At 1024 by 1024 with all 11 copies
  // and 2 halvings, the card gets 9 levels, the largest 256 by 256.
  const int first = std::clamp(sampling.halvings, 0, copies - 1);
  ExpectWithCopies(width >> first, height >> first);
  glTextureStorage2D(texture, copies - first, GL_RGBA8, width >> first, height >> first);
  Pixels smaller;
  for (int copy = 0; copy < copies; copy++) {
    if (copy > 0) {
      // Halved returns a finished new buffer before the assignment frees the old one, which
      // `pixels` still points into from the second halving on. Copies that stay off the card are
      // made too, because each is the source of the next.
      smaller = Halved(pixels, width >> (copy - 1), height >> (copy - 1));
      pixels = smaller.data();
    }
    if (copy >= first)
      glTextureSubImage2D(texture, copy - first, 0, 0, width >> copy, height >> copy, GL_RGBA,
                          GL_UNSIGNED_BYTE, pixels);
  }
  return texture;
}

GlTexture MakeTileLayers(int size, int layers) {
  GlTexture texture = NewTexture(GL_TEXTURE_2D_ARRAY, {.tiles = true, .hasSmallerCopies = true});
  // GL refuses storage with no layers, so the name is returned without any.
  if (layers == 0) return texture;
  ExpectWithCopies(size, size, layers);
  glTextureStorage3D(texture, CopiesOf(size, size), GL_RGBA8, size, size, layers);
  return texture;
}

// `layers` must have been made for picture.size >> halvings. With a size of 512 and one halving,
// copies[1] at 256 pixels goes to level 0.
void FillTileLayer(GLuint layers, int layer, const TilePicture& picture, int halvings) {
  for (int copy = halvings; copy < int(picture.copies.size()); copy++)
    glTextureSubImage3D(layers, copy - halvings, 0, 0, layer, picture.size >> copy, picture.size >> copy, 1,
                        GL_RGBA, GL_UNSIGNED_BYTE, picture.copies[copy].data());
}

GlTexture MakeLayers(std::span<const TilePicture> layers, int halvings) {
  // The first picture decides size and halvings for all, so the others must have the same size and
  // as many copies.
  const int first = layers.empty() ? 0 : std::clamp(halvings, 0, int(layers[0].copies.size()) - 1);
  GlTexture texture = MakeTileLayers(layers.empty() ? 0 : layers[0].size >> first, int(layers.size()));
  for (int layer = 0; layer < int(layers.size()); layer++)
    FillTileLayer(texture, layer, layers[layer], first);
  return texture;
}

GlTexture MakeBlankLayers(int size, int layers, bool hasSmallerCopies) {
  GlTexture texture = NewTexture(GL_TEXTURE_2D_ARRAY, {.hasSmallerCopies = hasSmallerCopies});
  hasSmallerCopies ? ExpectWithCopies(size, size, layers) : ExpectPixels(size, size, layers);
  glTextureStorage3D(texture, hasSmallerCopies ? CopiesOf(size, size) : 1, GL_RGBA8, size, size, layers);
  return texture;
}

// The driver's own way would make those of all layers anew.
void MakeSmallerCopies(GLuint layers, int layer) {
  // Two frames are needed because a blit reads from one and writes to the other, here neighbouring
  // levels of the same layer.
  const GlFrame larger = MakeLayerFrame(), smaller = MakeLayerFrame();
  GLint size = 0, copies = 0;
  glGetTextureLevelParameteriv(layers, 0, GL_TEXTURE_WIDTH, &size);
  glGetTextureParameteriv(layers, GL_TEXTURE_IMMUTABLE_LEVELS, &copies);
  // Runs from large to small, since each level is read from the one just written. Halving exactly
  // with GL_LINEAR takes the mean of four pixels. A texture with one level is left as it is.
  for (int copy = 1; copy < copies; copy++, size /= 2) {
    glNamedFramebufferTextureLayer(larger, GL_COLOR_ATTACHMENT0, layers, copy - 1, layer);
    glNamedFramebufferTextureLayer(smaller, GL_COLOR_ATTACHMENT0, layers, copy, layer);
    glBlitNamedFramebuffer(larger, smaller, 0, 0, size, size, 0, 0, size / 2, size / 2, GL_COLOR_BUFFER_BIT,
                           GL_LINEAR);
  }
}

// GL_NEAREST replaces the GL_LINEAR that NewTexture sets.
GlTexture MakeValueTexture(int width, int height, GLenum format) {
  GlTexture texture = NewTexture(GL_TEXTURE_2D, {});
  for (const GLenum way : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glTextureParameteri(texture, way, GL_NEAREST);
  glTextureStorage2D(texture, 1, format, width, height);
  return texture;
}

GlSampler MakeSharpSampler() {
  GLuint name;
  glCreateSamplers(1, &name);
  for (const GLenum way : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glSamplerParameteri(name, way, GL_NEAREST);
  for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
    glSamplerParameteri(name, side, GL_CLAMP_TO_EDGE);
  return GlSampler(name);
}

GlSampler MakeLargestCopySampler() {
  GLuint name;
  glCreateSamplers(1, &name);
  // A sampler's settings replace all of the texture's own. The rest stay at GL's defaults, among
  // them GL_REPEAT, which tiles need.
  glSamplerParameteri(name, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  return GlSampler(name);
}

GlTexture MakeShadowMap(int width, int height) {
  GlTexture map = MakeBlankTexture(width, height, GL_DEPTH_COMPONENT16);
  // Shaders then read the outcome of comparing a depth with the map, not the depth itself.
  glTextureParameteri(map, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
  return map;
}

// Expects three floats for each of steps³ colours, red running fastest, which is the order of
// ColorCube's table. Stored in 8 bits, values outside 0 to 1 are clamped.
GlTexture MakeColorTable(int steps, const float* colors) {
  GlTexture table = NewTexture(GL_TEXTURE_3D, {});
  glTextureStorage3D(table, 1, GL_RGBA8, steps, steps, steps);
  glTextureSubImage3D(table, 0, 0, 0, 0, steps, steps, steps, GL_RGB, GL_FLOAT, colors);
  return table;
}

GlTexture MakeSampledTexture(int width, int height, GLenum format, int samples) {
  GLuint name;
  // NewTexture won't do here: GL allows no filter or wrap settings on multisample textures. Each
  // sample takes memory like a layer of its own.
  glCreateTextures(GL_TEXTURE_2D_MULTISAMPLE, 1, &name);
  ExpectPixels(width, height, samples, format);
  glTextureStorage2DMultisample(name, samples, format, width, height, true);
  return GlTexture(name);
}

void MixSmallerCopies(GLuint texture, bool mixes) {
  glTextureParameteri(texture, GL_TEXTURE_MIN_FILTER,
                      mixes ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR_MIPMAP_NEAREST);
}

void SampleSlants(GLuint texture, int samples) {
  if (!GlContext::IsSoftware())  // for which each sample costs as much as the first
    glTextureParameteri(texture, GL_TEXTURE_MAX_ANISOTROPY, samples);
}

struct CardTexture {
  GlTexture name;

  static GLuint Of(const Texture& texture) {
    if (!texture.onCard) {
      texture.onCard = std::make_shared<CardTexture>(Upload(texture));
      glTextureParameterf(texture.onCard->name, GL_TEXTURE_LOD_BIAS, texture.mipmapBias);
    }
    // Assigning an empty vector gives the memory back, which clear() would not. After this, Upload
    // would find nothing to send, so whoever needs the pixels later must set keepsPixels.
    if (!texture.keepsPixels) texture.pixels = Pixels();
    return texture.onCard->name;
  }

  static GlTexture Upload(const Texture& texture) {
    // GL takes no storage without width or height, so an empty texture becomes a single clear
    // pixel.
    const int width = std::max(texture.width, 1), height = std::max(texture.height, 1);
    const bool isFilled = texture.pixels.size() == size_t(width) * height * 4;
    if (isFilled && !texture.isPremultiplied)
      return MakeTexture(width, height, texture.pixels.data(), {texture.tiles, texture.hasSmallerCopies});
    // Premultiplied pictures go this way and get neither tiling nor smaller copies.
    GlTexture flat = MakeFlatTexture(width, height);
    if (isFilled)
      glTextureSubImage2D(flat, 0, 0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, texture.pixels.data());
    else
      glClearTexImage(flat, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    return flat;
  }
};

// The name belongs to the texture's onCard, so callers must not delete it.
GLuint OnCard(const Texture& texture) {
  return CardTexture::Of(texture);
}

// Pictures on the graphics card.
#pragma once
#include <cstdint>

#include "picture/gl/objects.h"

class Texture;
struct TilePicture;

// What the card holds of a texture. It gets there at the first call, and again after each change.
GLuint OnCard(const Texture& texture);

struct Sampling {
  bool tiles = false;
  bool hasSmallerCopies = false;
  int halvings = 0;  // so many of the largest copies stay off the card
};

GlTexture MakeBlankTexture(int width, int height, GLenum format = GL_RGBA8);
// In the one order of colours for which software GL has a fast way: upright rectangles from one such texture
// into another, with no more than a colour to multiply by, cost a fifth.
GlTexture MakeFlatTexture(int width, int height);
// Pixels are red, green, blue and alpha.
GlTexture MakeTexture(int width, int height, const std::uint8_t* pixels, Sampling sampling = {});
// Squares that tile, with smaller copies.
GlTexture MakeLayers(std::span<const TilePicture> layers, int halvings = 0);
GlTexture MakeTileLayers(int size, int layers);  // to fill one by one
void FillTileLayer(GLuint layers, int layer, const TilePicture& picture, int halvings = 0);
// Pictures of one size, to draw into one by one: see AimAtLayer.
GlTexture MakeBlankLayers(int size, int layers, bool hasSmallerCopies = false);
void MakeSmallerCopies(GLuint layers, int layer);
// One value a pixel, read as it is: never mixed with its neighbours'.
GlTexture MakeValueTexture(int width, int height, GLenum format);
GlSampler MakeSharpSampler();        // reads single pixels, whatever the texture says
GlSampler MakeLargestCopySampler();  // for tiles; not to choose a copy halves what software GL spends
GlTexture MakeShadowMap(int width, int height);
GlTexture MakeColorTable(int steps, const float* colors);  // a cube of red, green and blue
GlTexture MakeSampledTexture(int width, int height, GLenum format,
                             int samples);  // a target with smooth edges
// To read one smaller copy instead of mixing two saves software GL a tenth of a frame, and is hardly seen.
void MixSmallerCopies(GLuint texture, bool mixes);
void SampleSlants(GLuint texture, int samples);  // see Quality

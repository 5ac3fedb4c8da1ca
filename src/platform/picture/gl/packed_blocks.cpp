/*
 * Unpacks compressed pictures into RGBA pixels and reads the measures at the head of an ASTC file.
 * UnpackBlocks finds the format by name, checks sides and byte count, and then goes one of two
 * ways: DXT1 is worked out here without OpenGL, while the other formats go through a texture and
 * are read back, which needs a current context. The blocks begin with the highest row and a
 * Snapshot with the lowest, so both ways turn the rows over.
 */
#include "picture/gl/packed_blocks.h"

#include <epoxy/gl.h>

#include <algorithm>

#include "base/log.h"
#include "picture/gl/objects.h"

namespace {
struct BlockFormat {
  std::string_view name;
  GLenum code;
  int blockWidth, blockHeight;
  size_t bytes;  // of a block
};
// UnpackBlocks compares these names to the letter. Block sides and bytes must fit the code, since
// SizeOf derives from them how many bytes a picture has to have.
constexpr BlockFormat Formats[] = {{"DXT1", GL_COMPRESSED_RGB_S3TC_DXT1_EXT, 4, 4, 8},
                                   {"DXT5", GL_COMPRESSED_RGBA_S3TC_DXT5_EXT, 4, 4, 16},
                                   {"ETC2_RGB", GL_COMPRESSED_RGB8_ETC2, 4, 4, 8},
                                   {"ASTC_4x4", GL_COMPRESSED_RGBA_ASTC_4x4_KHR, 4, 4, 16},
                                   {"ASTC_5x5", GL_COMPRESSED_RGBA_ASTC_5x5_KHR, 5, 5, 16},
                                   {"ASTC_6x6", GL_COMPRESSED_RGBA_ASTC_6x6_KHR, 6, 6, 16},
                                   {"ASTC_8x8", GL_COMPRESSED_RGBA_ASTC_8x8_KHR, 8, 8, 16},
                                   {"ASTC_10x10", GL_COMPRESSED_RGBA_ASTC_10x10_KHR, 10, 10, 16},
                                   {"ASTC_12x12", GL_COMPRESSED_RGBA_ASTC_12x12_KHR, 12, 12, 16}};

bool IsKnownToCard(GLenum code) {
  // Stays false if the query fails and writes nothing, so such a format counts as unknown.
  GLint isSupported = GL_FALSE;
  glGetInternalformativ(GL_TEXTURE_2D, code, GL_INTERNALFORMAT_SUPPORTED, 1, &isSupported);
  return isSupported == GL_TRUE;
}

size_t SizeOf(const BlockFormat& format, int width, int height) {
  // Rounds up, because a block that the edge cuts is still stored whole: 10 by 10 pixels in
  // ASTC_8x8 take 2 by 2 blocks, 64 bytes.
  const auto blocks = [](int size, int block) { return size_t((size + block - 1) / block); };
  return blocks(width, format.blockWidth) * blocks(height, format.blockHeight) * format.bytes;
}

using Pixel = Snapshot::Pixel;

Pixel OfFiveSixFiveBits(unsigned packed) {
  const auto channel = [&](unsigned shift, unsigned most) {
    // Stretches the channel to 0 to 255, and adding half of the divisor rounds to the nearest: 16
    // of 31 gives (4080 + 15) / 31 = 132, and 31 gives 255.
    return std::uint8_t(((packed >> shift & most) * 255 + most / 2) / most);
  };
  return {channel(11, 31), channel(5, 63), channel(0, 31), 255};
}

Pixel Mixed(Pixel a, int shareOfA, Pixel b, int shareOfB) {
  const auto channel = [&](std::uint8_t Pixel::*one) {
    // Calculated in int, so the products don't overflow a byte, and rounded down: 255 and 0 at two
    // to one give 170.
    return std::uint8_t((a.*one * shareOfA + b.*one * shareOfB) / (shareOfA + shareOfB));
  };
  return {channel(&Pixel::r), channel(&Pixel::g), channel(&Pixel::b), 255};
}

// The software renderer compiles a shader to unpack one, which holds up a frame.
Snapshot UnpackDxt1(int width, int height, std::string_view bytes) {
  constexpr int Side = 4;
  Snapshot shot{width, height, std::vector<Pixel>(size_t(width) * height)};
  // By way of unsigned char, since a plain char may be signed and a byte above 127 would then set
  // all the higher bits too.
  const auto byte = [&](size_t place) { return unsigned(static_cast<unsigned char>(bytes[place])); };
  size_t block = 0;
  for (int top = 0; top < height; top += Side)
    for (int left = 0; left < width; left += Side, block += 8) {
      const unsigned first = byte(block) | byte(block + 1) << 8;
      const unsigned second = byte(block + 2) | byte(block + 3) << 8;
      const Pixel a = OfFiveSixFiveBits(first), b = OfFiveSixFiveBits(second);
      // The order of the two packed numbers chooses the block's palette, so they are compared
      // before unpacking. If the first is greater, the other two colors lie at a third and two
      // thirds between them; otherwise, also when they are equal, there is one halfway and black.
      const bool hasBlack = first <= second;
      const Pixel colors[] = {a, b, hasBlack ? Mixed(a, 1, b, 1) : Mixed(a, 2, b, 1),
                              hasBlack ? Pixel{0, 0, 0, 255} : Mixed(a, 1, b, 2)};
      // Each row of a block is one byte with two bits per pixel, the leftmost pixel in the lowest:
      // 0xE4 picks colors 0, 1, 2, 3 from left to right. At the edges the surplus is skipped: with
      // a width of 6, the second block fills only columns 4 and 5, yet still takes its 8 bytes.
      for (int y = top; y < std::min(top + Side, height); y++)
        for (int x = left; x < std::min(left + Side, width); x++)
          shot.pixels[size_t(height - 1 - y) * width + x] =
              colors[byte(block + 4 + y - top) >> 2 * (x - left) & 3];
    }
  return shot;
}
}  // namespace

std::optional<Snapshot> UnpackBlocks(std::string_view name, int width, int height, std::string_view bytes) {
  constexpr int LongestSide = 4096;
  const auto* format = std::ranges::find(Formats, name, &BlockFormat::name);
  // The search result has to be tested first, as SizeOf reads through it. The limits on the sides
  // also keep the sizes calculated below small.
  if (format == std::end(Formats) || std::min(width, height) < 1 || std::max(width, height) > LongestSide ||
      bytes.size() != SizeOf(*format, width, height))
    return std::nullopt;
  if (format->code == GL_COMPRESSED_RGB_S3TC_DXT1_EXT) return UnpackDxt1(width, height, bytes);
  if (!IsKnownToCard(format->code)) return std::nullopt;
  GLuint texture;
  glCreateTextures(GL_TEXTURE_2D, 1, &texture);
  const GlTexture blocks(texture);
  glTextureStorage2D(blocks, 1, format->code, width, height);
  glCompressedTextureSubImage2D(blocks, 0, 0, 0, width, height, format->code, GLsizei(bytes.size()),
                                bytes.data());
  Snapshot shot{width, height, std::vector<Snapshot::Pixel>(size_t(width) * height)};
  // OpenGL writes four bytes for each pixel straight into the vector, so Pixel has to be exactly
  // r, g, b, a. Rows of four-byte pixels need no padding at the default alignment.
  glGetTextureImage(blocks, 0, GL_RGBA, GL_UNSIGNED_BYTE, GLsizei(shot.pixels.size() * 4),
                    shot.pixels.data());
  // Swaps rows from both ends towards the middle. With 5 rows, 0 changes with 4 and 1 with 3, and
  // row 2 stays.
  for (int y = 0; y < height / 2; y++)
    std::swap_ranges(&shot.pixels[size_t(y) * width], &shot.pixels[size_t(y) * width] + width,
                     &shot.pixels[size_t(height - 1 - y) * width]);
  return shot;
}

std::optional<AstcDimensions> GetAstcDimensions(std::string_view file) {
  constexpr std::string_view Magic = "\x13\xAB\xA1\x5C";
  if (file.size() < AstcHeaderSize || !file.starts_with(Magic)) {
    Log::Warning("Invalid ASTC magic number. This is not a valid ASTC file.");
    return std::nullopt;
  }
  const auto byte = [&](size_t place) { return int(static_cast<unsigned char>(file[place])); };
  // Three bytes, the lowest first: 0, 1, 0 make 256. The sizes are returned as they stand, even 0;
  // it is UnpackBlocks that checks sides.
  const auto size = [&](size_t place) { return byte(place) | byte(place + 1) << 8 | byte(place + 2) << 16; };
  return AstcDimensions{byte(4), byte(5), size(7), size(10)};
}

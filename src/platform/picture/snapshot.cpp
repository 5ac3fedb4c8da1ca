/*
 * Carries pictures from the graphics card and from PNG or JPEG bytes into memory, and from there
 * into files or JPEG bytes. Memory holds the lowest row first, as OpenGL does, while picture files
 * begin with the highest, so rows are turned over on each way between memory and a file format.
 * Loading a file goes through the same decoding as loose bytes, only without a limit on size.
 */
#include "picture/snapshot.h"

#include <stb_image.h>
#include <stb_image_write.h>

#include <filesystem>

#include "base/files.h"
#include "picture/gl/context.h"
#include "picture/gl/textures.h"
#include "picture/texture.h"

// A pixel is four single bytes, so its size is also the number of channels, and rows can go to stb
// as they are.
constexpr int Channels = sizeof(Snapshot::Pixel), JpegQuality = 90;

static std::vector<Snapshot::Pixel> UpsideDown(const Snapshot::Pixel* pixels, int width, int height) {
  std::vector<Snapshot::Pixel> turned;
  turned.reserve(size_t(width) * height);
  for (int y = height - 1; y >= 0; y--)
    turned.insert(turned.end(), pixels + y * width, pixels + (y + 1) * width);
  return turned;
}

Snapshot Snapshot::Of(const Texture& texture) {
  if (!GlContext::IsThere()) return {};
  Snapshot made{texture.width, texture.height, std::vector<Pixel>(size_t(texture.width) * texture.height)};
  // The third last argument is the room in bytes that OpenGL may fill. Rows arrive lowest first,
  // so nothing is turned here.
  glGetTextureImage(OnCard(texture), 0, GL_RGBA, GL_UNSIGNED_BYTE, GLsizei(made.pixels.size() * Channels),
                    made.pixels.data());
  return made;
}

std::optional<Snapshot> Snapshot::Load(const std::string& file) {
  // A file that cannot be read becomes empty bytes, which fail the check for a known beginning.
  return Decode(ReadFile(file).value_or(""), INT32_MAX);
}

std::optional<Snapshot> Snapshot::Decode(std::string_view bytes, int longestSide) {
  if (!bytes.starts_with("\x89PNG") && !bytes.starts_with("\xff\xd8")) return std::nullopt;
  const auto* packed = reinterpret_cast<const stbi_uc*>(bytes.data());
  const int size = static_cast<int>(bytes.size());
  Snapshot made;
  int channels;
  // Reads the header alone, so that a huge picture is turned down before memory is taken for its
  // pixels.
  if (!stbi_info_from_memory(packed, size, &made.width, &made.height, &channels)) return std::nullopt;
  if (std::max(made.width, made.height) > longestSide) return std::nullopt;
  // Asks for four channels whatever the file has; the cast to pixels below relies on it.
  stbi_uc* unpacked = stbi_load_from_memory(packed, size, &made.width, &made.height, &channels, Channels);
  if (!unpacked) return std::nullopt;
  // This copies, so stb's own memory can be freed right after.
  made.pixels = UpsideDown(reinterpret_cast<const Pixel*>(unpacked), made.width, made.height);
  stbi_image_free(unpacked);
  return made;
}

bool Snapshot::Save(const std::string& file) const {
  if (pixels.empty()) return false;
  std::error_code ignored;  // the writing fails then, too
  std::filesystem::create_directories(std::filesystem::path(file).parent_path(), ignored);
  const std::vector<Pixel> rows = UpsideDown(pixels.data(), width, height);
  if (file.ends_with(".jpg"))
    return stbi_write_jpg(file.c_str(), width, height, Channels, rows.data(), JpegQuality);
  return stbi_write_png(file.c_str(), width, height, Channels, rows.data(), width * Channels);
}

std::string Snapshot::AsJpeg() const {
  std::string bytes;
  // The writer hands over its output in pieces. The lambda captures nothing, since stb takes a
  // plain function pointer, and gets the string through the first argument.
  const auto append = [](void* to, void* some, int size) {
    static_cast<std::string*>(to)->append(static_cast<const char*>(some), size_t(size));
  };
  const std::vector<Pixel> rows = UpsideDown(pixels.data(), width, height);
  stbi_write_jpg_to_func(append, &bytes, width, height, Channels, rows.data(), JpegQuality);
  return bytes;
}

Snapshot Snapshot::Halved() const {
  // An odd last row or column is dropped: 5 pixels become 2. A side of 1 leaves an empty picture.
  Snapshot half{width / 2, height / 2, {}};
  for (int y = 0; y < half.height; y++)
    for (int x = 0; x < half.width; x++) {
      const Pixel four[] = {At(2 * x, 2 * y), At(2 * x + 1, 2 * y), At(2 * x, 2 * y + 1),
                            At(2 * x + 1, 2 * y + 1)};
      const auto mean = [&](std::uint8_t Pixel::*channel) {
        // Half the divisor, since whole division cuts off: 1, 2, 2, 2 add up to 7, and 9 / 4 gives
        // 2 where 7 / 4 would give 1.
        int sum = 2;  // rounds
        for (const Pixel& pixel : four) sum += pixel.*channel;
        return std::uint8_t(sum / 4);
      };
      half.pixels.push_back({mean(&Pixel::r), mean(&Pixel::g), mean(&Pixel::b), mean(&Pixel::a)});
    }
  return half;
}

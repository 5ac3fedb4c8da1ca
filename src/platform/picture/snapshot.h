// What was drawn, back in memory: for picture files and for tests.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

class Texture;

struct Snapshot {
  struct Pixel {
    std::uint8_t r, g, b, a;  // as seen on the screen
    bool operator==(const Pixel&) const = default;
  };
  int width = 0, height = 0;
  std::vector<Pixel> pixels;  // the lowest row first

  Pixel At(int x, int y) const { return pixels[size_t(y) * width + x]; }  // from the lower left
  static Snapshot Of(const Texture& texture);                             // empty where nothing is ever drawn
  static std::optional<Snapshot> Load(const std::string& file);
  // For bytes from outside: PNG and JPEG only, and measured before they are unpacked.
  static std::optional<Snapshot> Decode(std::string_view bytes, int longestSide);
  bool Save(const std::string& file) const;  // PNG, or JPEG for a name that ends in .jpg
  std::string AsJpeg() const;
  Snapshot Halved() const;
};

#include "menus/loading/map_picture.h"

#include <map>

#include "base/bake.h"
#include "base/content.h"
#include "picture/snapshot.h"
#include "picture/texture.h"

[[maybe_unused]] static const bool picturesAreEntered = Baker::EnterVerbatim({".jpg"});

static Asset<Texture> Unpacked(const std::string& map) {
  constexpr int LongestSide = 4096;
  const auto bytes = Content::All().Find(Text("map_pictures/", map, ".jpg"));
  const std::optional<Snapshot> shot = bytes ? Snapshot::Decode(*bytes, LongestSide) : std::nullopt;
  return shot ? TextureOf(*shot) : nullptr;
}

// Not among the assets, which stay until the next scene: each takes 8 MB.
Asset<Texture> PictureOfMap(const std::string& map) {
  static std::map<std::string, std::weak_ptr<const Texture>> shown;
  Asset<Texture> picture = shown[map].lock();
  if (!picture) shown[map] = picture = Unpacked(map);
  return picture;
}

Asset<Texture> TextureOf(const Snapshot& shot) {
  const auto texture = Texture::Blank(shot.width, shot.height);
  const auto* bytes = reinterpret_cast<const std::uint8_t*>(shot.pixels.data());
  texture->pixels.assign(bytes, bytes + shot.pixels.size() * sizeof(Snapshot::Pixel));
  texture->hasSmallerCopies = true;
  texture->keepsPixels = false;
  return texture;
}

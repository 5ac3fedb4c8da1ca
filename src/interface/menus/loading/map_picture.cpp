#include "menus/loading/map_picture.h"

#include <cstring>

#include "base/bake.h"
#include "base/content.h"
#include "picture/snapshot.h"
#include "picture/texture.h"

[[maybe_unused]] static const bool isEntered = Baker::EnterVerbatim({".jpg"});

namespace {
struct MapPicture : Texture {
  static Asset<MapPicture> Load(const std::string& map) {
    constexpr int LongestSide = 4096;
    const auto bytes = Content::All().Find(Text("map_pictures/", map, ".jpg"));
    const std::optional<Snapshot> shot = bytes ? Snapshot::Decode(*bytes, LongestSide) : std::nullopt;
    if (!shot) return nullptr;
    const auto picture = std::make_shared<MapPicture>();
    FillTexture(*picture, *shot);
    return picture;
  }
};
}  // namespace

Asset<Texture> PictureOfMap(const std::string& map) {
  return Assets::Find<MapPicture>(map);
}

void FillTexture(Texture& texture, const Snapshot& shot) {
  texture.width = shot.width;
  texture.height = shot.height;
  texture.hasSmallerCopies = true;
  texture.pixels.resize(shot.pixels.size() * sizeof(Snapshot::Pixel));
  std::memcpy(texture.pixels.data(), shot.pixels.data(), texture.pixels.size());
}

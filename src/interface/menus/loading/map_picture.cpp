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
    picture->width = shot->width;
    picture->height = shot->height;
    picture->hasSmallerCopies = true;
    picture->pixels.resize(shot->pixels.size() * sizeof(Snapshot::Pixel));
    std::memcpy(picture->pixels.data(), shot->pixels.data(), picture->pixels.size());
    return picture;
  }
};
}  // namespace

Asset<Texture> PictureOfMap(const std::string& map) {
  return Assets::Find<MapPicture>(map);
}

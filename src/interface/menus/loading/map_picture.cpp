/*
 * Packs map pictures during the bake and unpacks them on demand in the game. Plan stores each
 * source as it is and adds a half-size copy for those under map_pictures/, with a suffix that
 * SmallPictureOfMap later appends to the map's name. Both sizes then take the same way through
 * PictureOfMap, whose cache shares a texture for as long as somebody holds it.
 */
#include "menus/loading/map_picture.h"

#include <map>

#include "base/bake.h"
#include "base/content.h"
#include "picture/snapshot.h"
#include "picture/texture.h"

constexpr int LongestSide = 4096;
constexpr const char* Small = "_small";

static std::vector<BakeJob> Plan(const std::vector<BakeSource>& sources) {
  std::vector<BakeJob> jobs;
  for (const BakeSource& source : sources)
    jobs.push_back({source.name + source.text,
                    {"interface/menus/loading/map_picture.cpp", "platform/picture/snapshot.cpp"},
                    [source](Pack& result) {
                      // The original bytes go in unchanged; only the small copy is encoded anew.
                      result.Add(source.name + ".jpg", source.text);
                      if (!source.name.starts_with("map_pictures/")) return;
                      const std::optional<Snapshot> shot = Snapshot::Decode(source.text, LongestSide);
                      if (!shot) throw BakeError{source.file, 1, "is no picture"};
                      result.Add(Text(source.name, Small, ".jpg"), shot->Halved().AsJpeg());
                    }});
  return jobs;
}
// Never read: its initialisation enters Plan for .jpg sources at program start.
[[maybe_unused]] static const bool picturesAreEntered = Baker::Enter({{".jpg"}, Plan});

static Asset<Texture> Unpacked(const std::string& name) {
  const auto bytes = Content::All().Find(Text("map_pictures/", name, ".jpg"));
  const std::optional<Snapshot> shot = bytes ? Snapshot::Decode(*bytes, LongestSide) : std::nullopt;
  return shot ? TextureOf(*shot) : nullptr;
}

// Not among the assets, which stay until the next scene: a large one takes 8 MB.
Asset<Texture> PictureOfMap(const std::string& map) {
  // The weak pointers keep nothing alive. A map without a picture leaves an empty one, so the next
  // call looks for it again.
  static std::map<std::string, std::weak_ptr<const Texture>> shown;
  Asset<Texture> picture = shown[map].lock();
  if (!picture) shown[map] = picture = Unpacked(map);
  return picture;
}

Asset<Texture> SmallPictureOfMap(const std::string& map) {
  return PictureOfMap(map + Small);
}

Asset<Texture> TextureOf(const Snapshot& shot) {
  const auto texture = Texture::Blank(shot.width, shot.height);
  const auto* bytes = reinterpret_cast<const std::uint8_t*>(shot.pixels.data());
  // The size is counted in bytes, not in pixels, because the texture stores plain bytes.
  texture->pixels.assign(bytes, bytes + shot.pixels.size() * sizeof(Snapshot::Pixel));
  texture->hasSmallerCopies = true;
  texture->keepsPixels = false;
  return texture;
}

// A baked map: Assets::Find<Landscape>("NEWMARS"). Its ground, what stands on it, its places and its light.
#pragma once
#include "objects/template.h"
#include "picture/map_places.h"
#include "picture/maps/baked_ground.h"
#include "picture/terrain/terrain_extra_data.h"

class Texture;

struct MapLook {
  Vector3 towardsSun;
  Vector3 sky[3];    // above, middle, horizon
  Vector3 shade[2];  // light from below and from above
  Vector3 halo, sunLight, dust, lava;
  float haze, hazeThinning, exposure, clouds, planet, stars;
};

class Landscape {
 public:
  static Asset<Landscape> Load(const std::string& name);
  static std::vector<std::string> Names();

  // Only x and z of a place count. Beyond the edge, the edge goes on.
  bool Holds(Vector3 place) const;
  float HeightAt(Vector3 place) const;
  Vector3 NormalAt(Vector3 place) const;
  const std::string& KindAt(Vector3 place) const;  // a `ground` of the effects, such as "sand"
  Color ColorAt(Vector3 place) const;

  // For drawing, made when asked for; the mesh comes from MakeGroundMesh.
  // Darkened round the things, and lit by their glow. Of another basemap, it takes the colours.
  GroundPicture Picture(const Texture* basemap = nullptr) const;
  size_t PictureBytes() const { return 3 * colors.size(); }
  FarLand Surrounding(bool fine) const;
  SplatView Splats() const;
  std::vector<GroundDecal> Decals() const;

  std::string name;
  HeightGrid grid;
  std::vector<MapThing> things;
  MapPlaces places;
  MapLook look;
  std::vector<std::string> kinds;  // for each GroundCover
  TerrainExtraData extraData;

 private:
  std::string groundEntry;  // maps that stand on the same ground share it
  int pictureSize = 0;
  std::span<const std::uint8_t> colors;
};

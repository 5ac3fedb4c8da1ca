// The map that is played on, as the rules and the HUD see it: MapScene::Current()->Places().points.
#pragma once
#include <memory>

#include "objects/component.h"
#include "picture/map_places.h"

class Landscape;
class Texture;

bool IsOver(const MapPlaces::Area& area, Vector3 place);  // at any height
bool IsSafe(const MapPlaces& places, Vector3 place);      // neither deadly nor always closed to everybody

// On an object that would only cover the ground in the picture from above, such as a roof or a cloud.
class MinimapObject : public Component {
  MEMBERS(MinimapObject);
  FIELD(bool, HideInMinimap) = true;
};

// Stands beside the Ground. Once it is created, the Paths lead over its map, within the limits.
class MapScene : public Component {
  MEMBERS(MapScene);
  static constexpr bool takesLong = true;
  FIELD(Ref<SceneObject>, overview);  // is put above the first base

  static MapScene* Current();  // none outside a map

  const MapPlaces& Places() const;
  // On the ground, facing the way out; a campaign level has none for team 1. Group 0 is the main base.
  std::vector<Pose> TeamSpawns(int team, int group = 0) const;
  std::vector<Pose> FreeSpawns() const;  // facing the middle of the map
  Box Limits() const;                    // of the field, up to the ceiling where there is one
  // Anywhere within that share of a battle royale's border that is no roof, rock or closed yard.
  std::optional<Vector3> DropPlace(float share) const;

  // The square that the picture from above shows, with +x to the right and +z up.
  Box PictureCorners() const;
  Vector2 InPicture(Vector3 place) const;  // 0 to 1 from the lower left
  // Ground and things, without haze or robots. Drawn when first asked for; blank where nothing is drawn.
  std::shared_ptr<const Texture> PictureFromAbove();
  std::shared_ptr<const Texture> BlurredFromAbove();

 private:
  std::shared_ptr<const Landscape> map;
  std::shared_ptr<Texture> picture, blurred;
  bool isPictureDrawn = false;  // it stays black for as long as there is no display

  void Created() override;
  void BuildPaths() const;
  void PlaceOverview() const;
};

// The sphere that closes in on a battle royale, and wears down whoever is outside.
#pragma once
#include "objects/component.h"
#include "picture/map_places.h"

class MapBorder : public Component {
  MEMBERS(MapBorder);
  static inline Ref<MapBorder> Instance;  // none in other modes
  FIELD(float, startSize) = 500;          // all sizes are diameters
  FIELD(float, minSize) = 100;
  FIELD(float, secondsUntilMinSize) = 300;
  float currentSize = 0;

  static void Place(const MapPlaces::Border& border, SceneObject& parent);
  bool InsideBorder(Vector3 place) const;
  float ShareClosed() const;  // 1 once it stands still

 private:
  Ref<SceneObject> hum;  // heard from where the border is nearest

  void Created() override;
  void Update() override;
  void HurtThoseOutside();
};

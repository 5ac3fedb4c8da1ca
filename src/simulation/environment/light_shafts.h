// Makes the picture of the camera beside it fit the moment:
// the map, the garage, the sights, wounds and death.
#pragma once
#include "objects/component.h"
#include "objects/template.h"
#include "objects/update_order.h"

class Camera;
class Listener;
struct MapInfo;
struct MapSettings;

// It looks at the game in every frame, so nobody needs to tell it of a change. The blur is left to the menus.
class LightShafts : public Component {
  MEMBERS(LightShafts);
  static constexpr int order = UpdateOrder::Effects;  // once the camera knows whom it watches

  FIELD(Asset<MapSettings>, mapSettings);  // for this camera alone; with none, those of the game

  const MapInfo& CurrentMapInfo() const;  // for air, wind and echo: that of the map, or of the garage
  void PlayerSpawned();                   // the eye opens at a new place

 private:
  Ref<Camera> camera;
  Ref<Listener> listener;  // on its object or below, if any
  int mapNumber = 0;
  bool wasInGarage = false, hasSpawned = false;
  double timeOfCut = 0;

  void FirstFrame() override;
  void LateUpdate() override;
  const MapSettings& Maps() const;
  void SetFog() const;
  void NoteCuts();
  void AdaptExposure();
};

// What the backend adds to a map without a new game: a list of templates and plain meshes with their places.
// It is fetched when the master orders it, and goes with the map.
#pragma once
#include "base/json.h"
#include "objects/component.h"
#include "objects/routine.h"

// Marks what came from there.
class ObjectInScene : public Component {
  MEMBERS(ObjectInScene);
  std::string templateLocation;  // empty for a plain mesh

  struct JSONVector {
    MEMBERS(JSONVector);
    FIELD(float, x) = 0;
    FIELD(float, y) = 0;
    FIELD(float, z) = 0;
    operator Vector3() const { return {x, y, z}; }
  };
  struct ObjectJSON {
    MEMBERS(ObjectJSON);
    FIELD(std::string, name);
    FIELD(JSONVector, pos);
    FIELD(JSONVector, rot);
    FIELD(JSONVector, localScale){1, 1, 1};
    FIELD(std::string, prefab);
    FIELD(std::vector<std::string>, mats);  // worn over each other; with none, nothing is seen or touched
    FIELD(std::string, meshName);           // a template that shows the mesh, or a shape
    FIELD(bool, meshCollider) = false;
    FIELD(JSONVector, boxCollider);  // its size
    FIELD(JSONVector, boxColliderCenter);
  };
};

class SceneObjectUpdater : public Component {
  MEMBERS(SceneObjectUpdater);
  static inline Ref<SceneObjectUpdater> Instance;  // of the map

  bool wasOrdered = false;  // on this map
  void DownloadAndUpdateScene();
  void UpdateScene(const std::string& jsonOfScene);  // leaves all as it is where that is damaged

 private:
  void Created() override { Instance = *this; }
  Routine PlaceTemplate(ObjectInScene::ObjectJSON record, int place);  // in the list
  Routine PlaceMesh(ObjectInScene::ObjectJSON record);
  Routine RepaintGround();
};

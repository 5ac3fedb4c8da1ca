#include "environment/scene_object_updater.h"

#include "backend/backend_client.h"
#include "base/log.h"
#include "core/notices.h"
#include "environment/destructible_object.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "physics/collider.h"
#include "physics/collision_shape.h"
#include "picture/visual.h"

COMPONENT(ObjectInScene);
COMPONENT(SceneObjectUpdater);

namespace {
struct SceneObjectList {
  MEMBERS(SceneObjectList);
  FIELD(std::vector<ObjectInScene::ObjectJSON>, objects);
};

void Adjust(SceneObject& object, const ObjectInScene::ObjectJSON& record) {
  object.local = {record.pos, Euler(record.rot)};
  object.localScale = record.localScale;
  object.name = record.name;
  object.Add<ObjectInScene>().templateLocation = record.prefab;
}

Asset<Mesh> MeshIn(const Template& source) {
  Asset<Mesh> mesh;
  JsonNotes ignored;
  for (const ComponentRecipe& component : source.recipe.components)
    if (component.type == &ComponentType::Of<MeshVisual>()) ReadJson(component.fields["mesh"], mesh, ignored);
  return mesh;
}

CollisionShape::Shared SolidForm(const Mesh& mesh) {
  std::vector<Vector3> corners;
  for (const Mesh::Corner& corner : mesh.corners) corners.push_back(corner.position);
  return CollisionShape::FromTriangles(corners, mesh.triangles);
}
}  // namespace

void SceneObjectUpdater::DownloadAndUpdateScene() {
  BackendClient::Post(*this, "get_scene_objects.php", {{"map", Object().InScene()->name}},
                      [this](const WebAnswer& answer) {
                        if (answer.Failed()) return Notices::statusLine.Raise(answer.error);
                        Log::Info("Form upload complete! ", answer.body.size(), " bytes of scene objects");
                        UpdateScene(answer.body);
                      });
}

void SceneObjectUpdater::UpdateScene(const std::string& jsonOfScene) {
  const std::optional<Json> json = Json::Parse(jsonOfScene);
  if (!json || !(*json)["objects"].IsList()) return Log::Warning("the scene's objects can't be understood");
  SceneObjectList list;
  JsonNotes ignored;
  ReadJson(*json, list, ignored);
  for (ObjectInScene* old : Scenes::AllOf<ObjectInScene>()) old->Object().Destroy();
  for (size_t place = 0; place < list.objects.size(); place++) {
    const ObjectInScene::ObjectJSON& record = list.objects[place];
    record.prefab.empty() ? PlaceMesh(record) : PlaceTemplate(record, int(place));
  }
}

// Everybody gets the same list, so a place in it tells breakable things apart, as the map's own list does.
Routine SceneObjectUpdater::PlaceTemplate(ObjectInScene::ObjectJSON record, int place) {
  constexpr int FirstID = 1'000'000;  // beyond the things of any map
  const auto request = Assets::FindLater<Template>(record.prefab);
  while (!request->isDone) co_await NextFrame();
  if (!request->asset) co_return;
  SceneObject& object = request->asset->Place(Origin, [&](SceneObject& made) {
    if (auto* prop = made.Find<DestructibleObject>()) prop->objectID = FirstID + place;
  });
  Adjust(object, record);
}

Routine SceneObjectUpdater::PlaceMesh(ObjectInScene::ObjectJSON record) {
  constexpr float LeastBox = 0.01f;
  SceneObject& placed = Object().InScene()->Add(record.name);
  Adjust(placed, record);
  if (record.mats.empty()) co_return;
  const Ref<SceneObject> object = placed;
  const auto source = Assets::FindLater<Template>(record.meshName);
  const auto material = Assets::FindLater<Material>(record.mats[0]);
  while (!source->isDone || !material->isDone) co_await NextFrame();
  const Asset<Mesh> mesh = source->asset ? MeshIn(*source->asset) : nullptr;
  if (!object || !mesh) co_return;

  object->Add<MeshVisual>([&](MeshVisual& visual) {
    visual.mesh = mesh;
    visual.material = material->asset;
  });
  if (record.meshCollider)
    object->Add<ShapeCollider>([&](ShapeCollider& collider) { collider.shape = SolidForm(*mesh); });
  if (Length(record.boxCollider) > LeastBox)
    object->Add<BoxCollider>([&](BoxCollider& collider) {
      collider.size = record.boxCollider;
      collider.middle = record.boxColliderCenter;
    });
}

/*
 * Replaces the objects that the backend has put into a scene with those of a newly fetched list.
 * The answer is parsed and checked as a whole before anything old is destroyed; then each record
 * starts a routine that loads its template, or its mesh and materials, and places it. The
 * ObjectInScene on every placed object is how the next update finds it again. Where ground marks
 * are involved, the ground is repainted at the end of the frame.
 */
#include "environment/scene_object_updater.h"

#include "backend/backend_client.h"
#include "base/log.h"
#include "core/notices.h"
#include "environment/destructible_object.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "physics/collider.h"
#include "physics/collision_shape.h"
#include "picture/ground.h"
#include "picture/terrain/terrain_decal.h"
#include "picture/visual.h"
#include "tuning/tuning_object.h"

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
  // This also marks the object as one from the list, so that the next update removes it.
  object.Add<ObjectInScene>().templateLocation = record.prefab;
}

// Marks are painted into the ground but once, so it must hear of those that come and go.
bool LiesOnGround(SceneObject& object) {
  return object.FindBelow<TerrainDecal>() != nullptr;
}

// Whoever answers for the backend must not bring the game down.
bool IsBearable(const ObjectInScene::ObjectJSON& record) {
  constexpr float Farthest = 10'000, Largest = 1'000;
  constexpr size_t MostMaterials = 16;
  return Length(record.pos) <= Farthest && Length(record.localScale) <= Largest &&
         Length(record.boxCollider) <= Largest && Length(record.boxColliderCenter) <= Farthest &&
         record.mats.size() <= MostMaterials;
}

// One fault rejects the whole list: the result is empty if the text can't be parsed, a field is
// wrong or a record goes beyond the bounds.
std::optional<SceneObjectList> Understood(const std::string& jsonOfScene) {
  constexpr size_t MostObjects = 1000;
  const std::optional<Json> json = Json::Parse(jsonOfScene);
  if (!json || !(*json)["objects"].IsList()) return {};
  // The count is tested before any record is read, so an overlong list costs no more than its
  // parsing. 1000 objects pass, 1001 don't.
  if ((*json)["objects"].Size() > MostObjects) return {};
  SceneObjectList list;
  JsonNotes notes;
  ReadJson(*json, list, notes);
  if (const JsonNotes::Note* fault = TuningObject::FirstFault(notes)) {
    Log::Warning("objects of the scene: ", fault->place, " ", fault->text);
    return {};
  }
  if (!std::ranges::all_of(list.objects, IsBearable)) return {};
  return list;
}

// Reads the mesh from the template's recipe, so nothing has to be placed to get it. A mesh named
// by a MeshVisual goes before the shape of a Visual; with neither, the result is null.
Asset<Mesh> MeshIn(const Template& source) {
  Asset<Mesh> mesh;
  Asset<Model> shape;
  JsonNotes ignored;
  for (const ComponentRecipe& component : source.recipe.components) {
    if (component.type == &ComponentType::Of<MeshVisual>()) ReadJson(component.fields["mesh"], mesh, ignored);
    if (component.type == &ComponentType::Of<Visual>()) ReadJson(component.fields["shape"], shape, ignored);
  }
  return mesh || !shape ? mesh : shape->AsMesh();
}

CollisionShape::Shared SolidForm(const Mesh& mesh) {
  std::vector<Vector3> corners;
  // Each corner is kept, in order, because the triangles refer to corners by their number.
  for (const Mesh::Corner& corner : mesh.corners) corners.push_back(corner.position);
  return CollisionShape::FromTriangles(corners, mesh.triangles);
}
}  // namespace

void SceneObjectUpdater::DownloadAndUpdateScene() {
  wasOrdered = true;
  BackendClient::Post(*this, "get_scene_objects.php", {{"map", Object().InScene()->name}},
                      [this](const WebAnswer& answer) {
                        // A failed request leaves the scene as it is and shows the error in the
                        // status line.
                        if (answer.Failed()) return Notices::statusLine.Raise(answer.error);
                        Log::Info("Form upload complete! ", answer.body, " Error: ", answer.error);
                        UpdateScene(answer.body);
                      });
}

void SceneObjectUpdater::UpdateScene(const std::string& jsonOfScene) {
  const std::optional<SceneObjectList> list = Understood(jsonOfScene);
  if (!list) return Log::Warning("the list of the scene's objects is damaged, and changes nothing");
  // What is broken is only hidden, and would keep its number from its successor.
  const std::vector<ObjectInScene*> before = Scenes::AllOf<ObjectInScene>(Which::InactiveToo);
  // This must be asked before the old objects are destroyed. RepaintGround waits for the end of
  // the frame, so one call here also comes after their removal.
  if (std::ranges::any_of(before, [](ObjectInScene* old) { return LiesOnGround(old->Object()); }))
    RepaintGround();
  for (ObjectInScene* old : before) old->Object().Destroy();
  for (size_t place = 0; place < list->objects.size(); place++) {
    const ObjectInScene::ObjectJSON& record = list->objects[place];
    // Both routines take the record by value, as they may still be waiting when this list is gone.
    record.prefab.empty() ? PlaceMesh(record) : PlaceTemplate(record, int(place));
  }
}

// Everybody gets the same list, so a place in it tells breakable things apart, as the map's own list does.
Routine SceneObjectUpdater::PlaceTemplate(ObjectInScene::ObjectJSON record, int place) {
  constexpr int FirstID = 1'000'000;  // beyond the things of any map
  const auto request = Assets::FindLater<Template>(record.prefab);
  while (!request->isDone) co_await NextFrame();
  if (!request->asset) co_return Log::Warning("objects of the scene: there is no template ", record.prefab);
  SceneObject& object = request->asset->Place(Origin, [&](SceneObject& made) {
    // The eighth record, at place 7, gets 1000007. Records with a bare mesh count too, so numbers
    // may be skipped but stay the same for everybody.
    if (auto* prop = made.Find<DestructibleObject>()) prop->objectID = FirstID + place;
  });
  // The template is placed at the origin and takes the record's pose, scale and name here.
  Adjust(object, record);
  if (LiesOnGround(object)) RepaintGround();
}

Routine SceneObjectUpdater::RepaintGround() {
  co_await FrameEnd();  // until then, what goes is still there
  if (Ground* ground = Object().Find<Ground>()) ground->Refresh();
}

// The object itself appears at once, still empty, so that an update during loading finds and
// removes it. What makes it visible and solid follows when the assets are there.
Routine SceneObjectUpdater::PlaceMesh(ObjectInScene::ObjectJSON record) {
  constexpr float LeastBox = 0.01f;
  SceneObject& placed = Object().InScene()->Add(record.name);
  Adjust(placed, record);
  // Without materials it stays empty, with no colliders either. This also ensures that the list
  // awaited below has a last entry.
  if (record.mats.empty()) co_return;
  const Ref<SceneObject> object = placed;
  // The template is requested before the materials, so once the last of those is done, its own
  // request is done as well.
  const auto source = Assets::FindLater<Template>(record.meshName);
  std::vector<std::shared_ptr<const AssetRequest<Material>>> materials;
  for (const std::string& name : record.mats) materials.push_back(Assets::FindLater<Material>(name));
  while (!materials.back()->isDone) co_await NextFrame();  // they are loaded in the order of the requests
  const Asset<Mesh> mesh = source->asset ? MeshIn(*source->asset) : nullptr;
  if (!mesh) co_return Log::Warning("objects of the scene: there is no mesh ", record.meshName);
  // A newer list may have destroyed the object during the wait.
  if (!object) co_return;

  // Every material gets its own MeshVisual, and they all share the one mesh.
  for (const auto& material : materials)
    object->Add<MeshVisual>([&](MeshVisual& visual) {
      visual.mesh = mesh;
      visual.material = material->asset;
    });
  if (record.meshCollider)
    object->Add<ShapeCollider>([&](ShapeCollider& collider) { collider.shape = SolidForm(*mesh); });
  // A box of almost no size means that none is wanted. It can stand beside the mesh collider, as
  // the two are tested separately.
  if (Length(record.boxCollider) > LeastBox)
    object->Add<BoxCollider>([&](BoxCollider& collider) {
      collider.size = record.boxCollider;
      collider.middle = record.boxColliderCenter;
    });
}

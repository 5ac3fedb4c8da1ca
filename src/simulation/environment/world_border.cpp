// Walls of light where the field ends. Each shows itself to who comes near, and sooner to who comes fast.
#include "camera/camera_manager.h"
#include "environment/map_scene.h"
#include "match/place_looks.h"
#include "objects/component_entry.h"
#include "physics/collider.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "picture/visual.h"
#include "robot/player.h"

class WorldBorder : public Component {
  MEMBERS(WorldBorder);
  FIELD(float, fadeDistance) = 20;

 private:
  Ref<BoxCollider> boxCollider;
  Ref<MeshVisual> meshRenderer;

  void FirstFrame() override {
    boxCollider = Object().Find<BoxCollider>();
    meshRenderer = Object().Find<MeshVisual>();
  }

  void Update() override {
    if (!boxCollider || !meshRenderer) return;
    const Camera* camera = CameraManager::MainCamera();
    if (!camera || !Player::LocalPlayer) return meshRenderer->SetEnabled(false);
    const Vector3 eye = camera->Object().Position(), way = OnPlane(boxCollider->Nearest(eye) - eye, Up);
    const float approach = Dot(Player::LocalPlayer->Velocity(), Unit(way));
    const float shown = 1 - Length(way) / (fadeDistance + std::max(approach, 0.f));
    meshRenderer->SetEnabled(shown > 0);
    if (shown <= 0) return;
    meshRenderer->values["color"] = Color{shown / 2, 0, 0, shown / 2};
    // It rises with who flies, or would stand below the picture.
    const Box wall = meshRenderer->mesh->Bounds();
    Object().local.position.y = std::max(0.f, eye.y - wall.Middle().y);
  }
};
COMPONENT(WorldBorder);

// Puts them up round the field of the map beside it.
class WorldBorders : public Component {
  MEMBERS(WorldBorders);
  FIELD(float, height) = 14;

 private:
  void Created() override {
    constexpr float Thickness = 0.5f;
    const MapScene* map = Object().Find<MapScene>();
    if (!Display::IsOpen() || !map) return;
    const Box field = map->Limits();
    for (MeshVisual* wall : AddFences(field, height, {}, Object())) {
      const Box box = wall->mesh->Bounds();
      wall->Object().Add<BoxCollider>([&](BoxCollider& collider) {
        collider.middle = box.Middle();
        collider.size = box.Size() + Vector3{Thickness, field.Size().y, Thickness};
        collider.isTrigger = collider.isFixed = true;
      });
      wall->Object().Add<WorldBorder>();
    }
  }
};
COMPONENT(WorldBorders);

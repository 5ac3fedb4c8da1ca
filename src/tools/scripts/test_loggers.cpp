// What writes a line in each frame, for test scenes.
#include "base/clock.h"
#include "base/log.h"
#include "objects/component_entry.h"
#include "overlays/readings.h"
#include "picture/camera.h"
#include "picture/effects/quads.h"
#include "picture/ground.h"
#include "picture/particles.h"

// RaycastCamTest looks this class up by its name as a string, so a new name must be changed there
// too.
class rigidbodylogscript : public Component {
  MEMBERS(rigidbodylogscript);

 private:
  void Update() override { Log::Info("POSITION ", Reading(Object().Position()), " ", Clock::FrameNumber()); }
};
COMPONENT(rigidbodylogscript);

// Where its camera draws to: nothing for the screen.
class testthinglight : public Component {
  MEMBERS(testthinglight);

 private:
  void LateUpdate() override {
    const Camera* camera = Object().Find<Camera>();
    // Without a camera the line is empty, just as it is for a camera that draws to the screen.
    const Texture* target = camera ? camera->target.get() : nullptr;
    Log::Info("rendTEST: ", target ? Text(target->width, "x", target->height) : "");
  }
};
COMPONENT(testthinglight);

// How the first particle of the effect beside it stands, as its camera sees it.
class particlelog : public Component {
  MEMBERS(particlelog);
  static constexpr int order = UpdateOrder::Last;

 private:
  EffectQuads quads;
  // The size when a particle was first seen. It is forgotten once the effect has none, so the next
  // burst is measured against its own start.
  std::optional<Vector3> startSize;

  void LateUpdate() override {
    const Camera* camera = Camera::Main();
    if (!camera) return;
    // Begin comes first because it sets the view whose right and up axes the turn below is
    // measured by.
    quads.Begin(camera->View(), AllLayers);
    Object().Find<Particles>()->AddQuads(quads);
    if (quads.All().empty()) return startSize.reset();
    const EffectQuads::Corners& corners = quads.All().front().corners;
    // Corners 1 and 3 are both neighbours of corner 0, so these are the two edges, and their
    // lengths are width and height.
    const vec3 across = corners[1].place - corners[0].place, up = corners[3].place - corners[0].place;
    const Vector3 size{length(across), length(up), 0};
    if (!startSize) startSize = size;
    // The angle of the lower edge in the picture: 0 when it lies along the camera's right, 90 when
    // it points up.
    const float turn = std::atan2(dot(across, quads.up), dot(across, quads.right)) * DegreesPerRadian;
    // Stands at right angles to both edges, and so shows which way the quad faces.
    const vec3 axis = normalize(cross(up, across));
    Log::Info("PART: ", Reading(size), " ", Reading(*startSize), " ", Reading(Vector3{0, 0, turn}), " ",
              Reading(Vector3{axis.x, axis.y, axis.z}));
  }
};
COMPONENT(particlelog);

// Which cover of the ground its object stands on.
class TerrainSplatTester : public Component {
  MEMBERS(TerrainSplatTester);

 private:
  void Update() override {
    // Writes nothing in a scene without ground.
    if (const Ground* ground = Ground::Current())
      Log::Info("terrain splat tester splat index : ",
                static_cast<int>(ground->map->extraData.GetTextureAtPos(Object().Position())));
  }
};
COMPONENT(TerrainSplatTester);

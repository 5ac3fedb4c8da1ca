// What writes a line in each frame, for test scenes.
#include "base/clock.h"
#include "base/log.h"
#include "objects/component_entry.h"
#include "overlays/readings.h"
#include "picture/camera.h"
#include "picture/ground.h"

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
    const Texture* target = camera ? camera->target.get() : nullptr;
    Log::Info("rendTEST: ", target ? Text(target->width, "x", target->height) : "");
  }
};
COMPONENT(testthinglight);

// Which cover of the ground its object stands on.
class TerrainSplatTester : public Component {
  MEMBERS(TerrainSplatTester);

 private:
  void Update() override {
    if (const Ground* ground = Ground::Current())
      Log::Info("terrain splat tester splat index : ",
                static_cast<int>(ground->map->extraData.GetTextureAtPos(Object().Position())));
  }
};
COMPONENT(TerrainSplatTester);

// Steps the world by hand for as long as a scene holds it: by the time of each frame, once its components
// have had their turn, instead of before.
#include "base/clock.h"
#include "objects/component_entry.h"
#include "physics/world.h"

class PhysicsManager : public Component {
  MEMBERS(PhysicsManager);

 private:
  float timer = 0;  // not yet stepped through

  void Enabled() override { World::stepsByItself = false; }
  void Disabled() override { World::stepsByItself = true; }
  void Update() override {
    for (timer += Clock::FrameTime(); timer >= Clock::StepTime(); timer -= Clock::StepTime())
      World::Step(Clock::StepTime());
  }
};
COMPONENT(PhysicsManager);

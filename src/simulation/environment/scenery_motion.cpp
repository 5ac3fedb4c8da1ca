// Small motions of what stands on maps and in their skies. Nothing in the game depends on them.
#include "base/clock.h"
#include "core/math_utils.h"
#include "environment/play_mode_helper.h"
#include "motion/animator.h"
#include "objects/component_entry.h"
#include "picture/camera.h"
#include "picture/visual.h"

// How fast the animator beside it plays.
class ChangeAnimationSpeed : public Component {
  MEMBERS(ChangeAnimationSpeed);
  FIELD(float, animSpeed) = 1;

 private:
  void FirstFrame() override {
    for (Animator* animator : Object().AllBelow<Animator>())
      if (&animator->Object() == &Object()) animator->speed = animSpeed;
  }
};
COMPONENT(ChangeAnimationSpeed);

// Circles round another object, wherever that goes.
class Orbit : public Component {
  MEMBERS(Orbit);
  FIELD(Ref<SceneObject>, target);
  FIELD(Ref<SceneObject>, orbitAxis);  // its up; else the target's
  FIELD(float, orbitSpeed) = 0.1f;     // degrees a physics step
  FIELD(float, orbitDistance) = 1;

 private:
  void PhysicsStep() override {
    constexpr float Least = 0.00001f;
    if (!target) return;
    const SceneObject& axis = orbitAxis ? *orbitAxis : *target;
    const Vector3 middle = target->Position(), way = Object().Position() - middle;
    const Vector3 outwards = Length(way) > Least ? Unit(way) : axis.Ahead();
    const Rotation turn = About(axis.Above(), orbitSpeed);
    Object().MoveTo({middle + turn * outwards * orbitDistance, turn * Object().WorldRotation()});
  }
};
COMPONENT(Orbit);

// Circles round its parent, leaning as its axis does.
class PlanetOrbit : public Component {
  MEMBERS(PlanetOrbit);
  FIELD(float, orbitRadius) = 0;
  FIELD(float, orbitSpeed) = 10;  // degrees a second
  FIELD(Vector3, orbitAngle);     // where it begins, as a direction
  FIELD(Vector3, orbitAxis){1, 1, 1};
  FIELD(float, currentAngle) = 0;

 private:
  void Update() override {
    currentAngle += orbitSpeed * Clock::FrameTime();
    Object().local.position = About(Unit(orbitAxis), currentAngle) * Unit(orbitAngle) * orbitRadius;
  }
};
COMPONENT(PlanetOrbit);

// Keeps its face towards the target, or towards the first camera that it meets.
class SunStarGlowLookAt : public Component {
  MEMBERS(SunStarGlowLookAt);
  FIELD(Ref<SceneObject>, target);

 private:
  void FirstFrame() override { Update(); }
  void Update() override {
    if (!target)
      if (Camera* camera = Camera::Main()) target = camera->Object();
    if (target) Object().TurnTo(Along(target->Position() - Object().Position()));
  }
};
COMPONENT(SunStarGlowLookAt);

// Lets the picture on a mesh flow. Its shader reads the way as "flow".
class animateOffset : public Component {
  MEMBERS(animateOffset);
  FIELD(float, scrollSpeed) = 0.5f;
  FIELD(Vector2, axis){1, 0};

 private:
  Ref<MeshVisual> rend;

  void FirstFrame() override { rend = Object().Find<MeshVisual>(); }
  void Update() override {
    constexpr double Longest = 1000;  // a larger offset would be too coarse a number
    const float way = WrapDouble(double(Clock::Now()) * scrollSpeed, 0, Longest);
    if (rend && PlayModeHelper::isPlaying) rend->values["flow"] = Vector3{way * axis.x, way * axis.y, 0};
  }
};
COMPONENT(animateOffset);

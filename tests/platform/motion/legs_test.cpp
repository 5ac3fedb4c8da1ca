#include "motion/legs.h"

#include <doctest/doctest.h>

#include "base/easing.h"
#include "objects/scene.h"
#include "support/test_game.h"

namespace {
SceneObject& Bone(SceneObject& parent, Vector3 place) {
  SceneObject& bone = parent.AddChild("bone");
  bone.local.position = place;
  return bone;
}

// Knees backwards, ankles 0.1 over the floor.
struct Biped : TestGame {
  SceneObject& root = Scenes::Active().Add("biped");
  SceneObject& pelvis = Bone(root, Up * 1.5f);
  SceneObject& hip = Bone(pelvis, -Right);
  SceneObject& knee = Bone(hip, {0, -0.7f, -0.3f});
  SceneObject& foot = Bone(knee, {0, -0.7f, 0.3f});
};
}  // namespace

TEST_CASE_FIXTURE(Biped, "A leg reaches what it can, points at what it can't, and keeps its knee's side") {
  root.local.rotation = About(Up, 40);
  root.localScale = {2, 2, 2};
  for (const Vector3 wish : {Vector3{-1, 0.6f, 0.2f}, {-1.4f, 0.3f, -0.3f}, {-1, 0.1f, 0}}) {
    ReachWithLeg(hip, knee, foot, root.ToWorld(wish), root.Ahead());
    CHECK(Distance(root.ToLocal(foot.Position()), wish) < 0.001f);
    CHECK(root.ToLocal(knee.Position()).z < -0.2f);
  }
  ReachWithLeg(hip, knee, foot, root.ToWorld({-1, -9, 0}), root.Ahead());
  CHECK(Distance(root.ToLocal(foot.Position()), {-1, 1.5f - 2 * std::hypot(0.7f, 0.3f), 0}) < 0.001f);
}

TEST_CASE_FIXTURE(Biped, "A hinge keeps to its axis and its limits") {
  struct Case {
    float lowest, highest, wish, result;
  };
  const Rotation rest = pelvis.local.rotation = About(Up, 90);
  HingeLimit& hinge = pelvis.Add<HingeLimit>();
  for (const Case one : {Case{-10, 60, 30, 30},
                         {-10, 60, 100, 60},
                         {-10, 60, -90, -10},
                         {-350, -350, 90, 10},
                         {150, 210, -170, 190}}) {
    hinge.lowest = one.lowest;
    hinge.highest = one.highest;
    pelvis.local.rotation = rest * About(Up, 15) * About(Right, one.wish);
    Run(frameTime);
    CHECK_MESSAGE(Angle(pelvis.local.rotation, rest * About(Right, one.result)) < 0.2f, one.wish);
  }
}

TEST_CASE_FIXTURE(Biped,
                  "toes stay level while their foot tilts, and a mapped bone moves as its model does") {
  SceneObject &toes = Bone(foot, Forward * 0.3f), &copy = Bone(pelvis, {});
  HingeLimit& hinge = toes.Add<HingeLimit>();
  foot.Add<RotateLastBone>([&](RotateLastBone& bone) {
    bone.root = root;
    bone.limits.push_back({hinge, Right});
  });
  copy.Add<MapToBone>([&](MapToBone& bone) { bone.otherBone = foot; });
  for (const float pitch : {30.f, -20.f}) {
    foot.local.rotation = About(Right, pitch);
    Run(2 * frameTime);
    CHECK(toes.Ahead().y == doctest::Approx(0).epsilon(0.01));
    CHECK(copy.local == foot.local);
  }
}

#include "motion/legs.h"

#include <doctest/doctest.h>

#include "base/easing.h"
#include "objects/scene.h"
#include "physics/collider.h"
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
  PlacedLeg left = Leg(-1), right = Leg(1);

  PlacedLeg Leg(float side) {
    SceneObject &hip = Bone(pelvis, Right * side), &knee = Bone(hip, {0, -0.7f, -0.3f});
    return {hip, knee, Bone(knee, {0, -0.7f, 0.3f})};
  }
  static void Ground(Vector3 top, float slope) {
    SceneObject& slab = Scenes::Active().Add("slab");
    slab.local.rotation = About(Forward, slope);
    slab.local.position = top - slab.Above() * 0.5f;
    slab.Add<BoxCollider>();
  }
};
}  // namespace

TEST_CASE_FIXTURE(Biped, "A leg reaches what it can, points at what it can't, and keeps its knee's side") {
  root.local.rotation = About(Up, 40);
  root.localScale = {2, 2, 2};
  for (const Vector3 wish : {Vector3{-1, 0.6f, 0.2f}, {-1.4f, 0.3f, -0.3f}, {-1, 0.1f, 0}}) {
    ReachWithLeg(*left.hip, *left.knee, *left.foot, root.ToWorld(wish), root.Ahead());
    CHECK(Distance(root.ToLocal(left.foot->Position()), wish) < 0.001f);
    CHECK(root.ToLocal(left.knee->Position()).z < -0.2f);
  }
  ReachWithLeg(*left.hip, *left.knee, *left.foot, root.ToWorld({-1, -9, 0}), root.Ahead());
  CHECK(Distance(root.ToLocal(left.foot->Position()), {-1, 1.5f - 2 * std::hypot(0.7f, 0.3f), 0}) < 0.001f);
}

TEST_CASE_FIXTURE(Biped, "Feet find a step and a slope, stay there, and let go again") {
  Ground({-1, 0.3f, 0}, 0);
  Ground({1, -0.4f, 0}, 20);
  FootPlacement& placement = root.Add<FootPlacement>();
  placement.legs = {left, right};
  placement.pelvis = pelvis;
  for (const float weight : {1.f, 0.5f}) {
    placement.weight = weight;
    Run(2);
    CHECK(Distance(left.foot->Position(), {-1, 0.1f + 0.3f * weight, 0}) < 0.01f);
    CHECK(Distance(right.foot->Position(), {1, 0.1f - 0.4f * weight, 0}) < 0.01f);
    CHECK(Angle(right.foot->Above(), About(Forward, 20 * weight) * Up) < 1);
  }
  placement.maxStep = 0.35f;
  Run(2);
  CHECK(Distance(right.foot->Position(), {1, 0.1f, 0}) < 0.01f);
  placement.SetEnabled(false);
  CHECK(Distance(left.foot->Position(), {-1, 0.1f, 0}) < 0.001f);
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
  SceneObject &foot = *left.foot, &toes = Bone(foot, Forward * 0.3f), &copy = Bone(pelvis, {});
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

/*
 * Places visuals in a test scene and asks them about view, bounds and anchors. One case moves a
 * robot about before a camera, one compares the bounds of each model before and after Unfold, and
 * one turns a limb to see whether a hung part follows. Each case makes its TestGame before it
 * touches the active scene.
 */
#include "picture/visual.h"

#include <doctest/doctest.h>

#include "objects/scene.h"
#include "picture/camera.h"
#include "support/test_game.h"

TEST_CASE("with nothing drawn, a robot still knows whether a camera has it in view") {
  TestGame game;
  Camera& camera = Scenes::Active().Add("Camera").Add<Camera>();
  SceneObject& robot = Scenes::Active().Add("Robot");
  Visual& body = Visual::Place("body_standard", robot);
  const Figure& figure = robot.Add<Figure>();
  CHECK(body.InFigure() == &figure);
  // Runs the game for a frame's time after the move, so that the answer belongs to the new place,
  // and checks at each place that figure and visual agree.
  const auto isSeenAt = [&](Vector3 place) {
    robot.MoveTo(place);
    game.Run(game.frameTime);
    CHECK(figure.IsSeen() == body.IsSeen());
    return body.IsSeen();
  };
  CHECK(isSeenAt({0, 0, 20}));
  CHECK(isSeenAt({21, 0, 20}));  // its origin is outside, its flank is not
  CHECK_FALSE(isSeenAt({30, 0, 20}));
  CHECK_FALSE(isSeenAt({0, 0, -20}));
  // The robot is back where it was seen at first, so only the camera's choice of layers can hide
  // it now.
  camera.layers = {"Effect"};
  CHECK_FALSE(isSeenAt({0, 0, 20}));
  camera.layers.clear();
  robot.SetActive(false);
  CHECK_FALSE(isSeenAt({0, 0, 20}));

  robot.SetActive(true);
  // Once it hangs below the camera, the body has no Figure above it any more, though the robot
  // still has one.
  body.Object().AttachTo(camera.Object());
  CHECK_FALSE(body.InFigure());
}

TEST_CASE("every shape with pieces looks the same unfolded") {
  TestGame game;
  const auto boundsOf = [](SceneObject& root) {
    Box all;
    for (const Visual* visual : root.AllBelow<Visual>())
      for (const MeshVertex& vertex : visual->shape->levels[NearDetail].vertices)
        all.Grow(visual->Object().ToWorld(vertex.place));
    return all;
  };
  for (const std::string& name : Model::Names()) {
    if (Assets::Find<Model>(name)->pieces.empty()) continue;
    INFO(name);
    Visual& visual = Visual::Place(name, Scenes::Active().Add("Holder"));
    // Taken before Unfold, since the pieces get visuals of their own and are then measured vertex
    // by vertex in the world.
    const Box whole = visual.shape->bounds;
    visual.Unfold();
    const Box unfolded = boundsOf(visual.Object());
    CHECK(Distance(whole.low, unfolded.low) + Distance(whole.high, unfolded.high) < 0.02f);
  }
}

TEST_CASE("what hangs on a limb's anchor moves with the limb") {
  TestGame game;
  Visual& legs = Visual::Place("movement_legs", Scenes::Active().Add("Robot"));
  // Keeps the whole model at hand, because ankle refers into it and is still read after Unfold.
  const Asset<Model> whole = legs.shape;
  const ModelAnchor& ankle = *whole->Anchor("ankle");
  SceneObject& thigh = legs.Unfold()[whole->pieces[ankle.piece].parent]->Object();
  CHECK_FALSE(legs.Hang("addon_radar", "no such anchor"));
  const SceneObject& hung = legs.Hang("addon_radar", "ankle")->Object();
  CHECK(Distance(hung.Position(), ankle.place.pose.position) < 0.001f);

  const Vector3 hip = thigh.Position();
  thigh.TurnTo(About(Right, 90) * thigh.WorldRotation());
  // The radar must swing about the hip: its offset from there is turned by the same 90 degrees and
  // added to the hip again.
  CHECK(Distance(hung.Position(), hip + About(Right, 90) * (ankle.place.pose.position - hip)) < 0.001f);
  CHECK(Visual::Place("no such shape", thigh).Bounds().IsEmpty());
}

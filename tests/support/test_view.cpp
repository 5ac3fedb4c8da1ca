/*
 * Measures what the game camera shows of a driven robot: where the eye is, how much of the screen
 * a robot fills, how hard the view kicks and how long a zoom takes. The measures that take time
 * run the game one frame at a time and read the camera after each. The free functions build narrow
 * places and drive through them, counting the frames in which the eye is too near a wall.
 */
#include "support/test_view.h"

#include "assembly/player_part_collider.h"
#include "base/clock.h"
#include "camera/aim_ray.h"
#include "camera/camera_manager.h"
#include "camera/car_smooth_follow.h"
#include "core/frame_context.h"
#include "device/input.h"
#include "input/pilot.h"
#include "physics/cast.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "support/physics_yard.h"
#include "weapons/guns/car_gun.h"

CarSmoothFollow& TestView::Follow() const {
  return *CarSmoothFollow::Instance;
}

Pose TestView::Eye() const {
  return FrameContext::Current().cameraPose;
}

float TestView::FieldOfView() const {
  return FrameContext::Current().fieldOfView;
}

TestView::OnScreen TestView::Seen(const Player& seen) const {
  float low = INFINITY, high = -INFINITY;
  for (const BoxCollider* box : seen.Object().AllBelow<BoxCollider>()) {
    if (!box->isHitBox) continue;
    for (int corner = 0; corner < 8; corner++) {
      // The three bits of the number choose the sides: corner 5 is right, low and in front.
      const Vector3 side{corner & 1 ? 0.5f : -0.5f, corner & 2 ? 0.5f : -0.5f, corner & 4 ? 0.5f : -0.5f};
      const float y = Camera::Main()->ToScreen(box->Object().ToWorld(box->middle + Scale(box->size, side))).y;
      low = std::min(low, y / Display::Size().y);
      high = std::max(high, y / Display::Size().y);
    }
  }
  // Screen heights count from the bottom here: a robot from 0.4 to 0.7 has its top at 0.3 and a
  // height of 0.3.
  return {1 - high, high - low};
}

float TestView::DegreesOffCrosshair(Vector3 point) const {
  const Ray ray = CrosshairRay();
  const Vector3 way = point - ray.start;
  // By sine and cosine together, which stays exact for tiny angles and tells a point behind from
  // one ahead. The length of the way cancels out.
  return std::atan2(Length(Cross(ray.direction, way)), Dot(ray.direction, way)) * DegreesPerRadian;
}

bool TestView::IsEyeInOpen() const {
  constexpr float NearPlaneReach = 0.12f;
  return Overlap(Eye().position, NearPlaneReach, {CameraManager::GeometryRaycastMask()}).empty();
}

void TestView::MoveMouse(Vector2 counts, float seconds) {
  // At least one frame, so that a move in 0 s still arrives in full.
  const int frames = std::max(1, int(Round(seconds / frameTime)));
  for (int frame = 0; frame < frames; frame++) {
    Input::Feed({{.kind = InputEvent::MouseMove, .moved = counts * (1.f / frames)}});
    Run(frameTime);
  }
}

float TestView::KickOf(const std::function<void()>& event, float seconds) {
  const Rotation calm = Eye().rotation;
  float most = 0;
  event();
  for (float time = 0; time < seconds; time += frameTime) {
    Run(frameTime);
    const Rotation turn = Inverse(calm) * Eye().rotation;
    // The vector part is the sine of half the angle, and twice that comes close to the angle while
    // it is small: a turn of 10 degrees reads 9.99, one of 90 only 81.
    most = std::max(most, 2 * Length(Vector3{turn.x, turn.y, turn.z}) * DegreesPerRadian);
  }
  return most;
}

float TestView::EnterSights() {
  Pilot::Current().SetActiveControlType(ActiveControlType::Gun);
  return SecondsOfZoom();
}

float TestView::LeaveSights() {
  Pilot::Current().SetActiveControlType(ActiveControlType::Vehicle);
  return SecondsOfZoom();
}

float TestView::SecondsOfZoom() {
  for (float seconds = 0; seconds < 2; seconds += frameTime) {
    const float before = FieldOfView();
    Run(frameTime);
    // The zoom stands once a frame leaves the field of view exactly as it was. If the first frame
    // already does, that is 0 s.
    if (FieldOfView() == before) return seconds;
  }
  return 2;
}

void TestView::BeKilledBy(Player* killer) {
  // The robot's own state comes first, so that whoever hears of the death finds it dead.
  robot->health = 0;
  robot->timeLastKilled = Clock::Now();
  Player::died.Raise({*robot, killer, {}, Place(), false});
}

void PlaceLane() {
  for (const float side : {-3.5f, 3.5f}) PlaceBlock({{side, 5, 80}, {}}, {1, 10, 140});
}

void PlacePillars() {
  // Fifteen pairs, from z = 15 to z = 141.
  for (float z = 15; z < 150; z += 9)
    for (const float side : {-4.f, 4.f}) PlaceBlock({{side, 5, z}, {}}, {1.5f, 10, 1.5f});
}

void PlaceRoof(float height) {
  // The block is 1 m thick, so half a metre more puts its underside at the height asked for.
  PlaceBlock({{0, height + 0.5f, 50}, {}}, {30, 1, 40});
}

WallFigures MeasureAmongWalls(TestView& view, float degreesASecond) {
  constexpr float Duration = 5;
  WallFigures figures;
  float distance = Distance(view.Eye().position, view.robot->centerPosition);
  for (float time = 0; time < Duration; time += view.frameTime) {
    view.Look(5, time * degreesASecond);
    view.Hold({0, 1}, view.frameTime);
    // Keeps the new distance and hands back the old: from 6 m to 5.8 m is an approach of 0.2. An
    // eye that draws away gives a negative number, which never beats the 0 at the start.
    const float before = std::exchange(distance, Distance(view.Eye().position, view.robot->centerPosition));
    figures.fastestApproach = std::max(figures.fastestApproach, before - distance);
    figures.framesInside += !view.IsEyeInOpen();
  }
  return figures;
}

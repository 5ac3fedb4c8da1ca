/*
 * Keeps the garage's camera on a target and turns drags, taps and scrolling into movements of the
 * view or events for others. Input and the Look methods only set the wanted angles, distance and
 * target; Update glides towards them each frame and places the camera. When a drag begins,
 * takesHold decides whether it turns the view or is passed on as pulls.
 */
#include "menus/garage/camera_pan.h"

#include "base/clock.h"
#include "base/easing.h"
#include "camera/camera_manager.h"
#include "objects/component_entry.h"
#include "physics/cast.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "widgets/canvas.h"

COMPONENT(CameraPan);

namespace {
constexpr float SteepestPitch = 89;
constexpr float TurnRate = 15, GlideTime = 0.2f, MetresPerNotch = 0.7f;

// Fingers don't hold quite still.
bool IsTap(const PointerMove& move) {
  // On a screen 1920 pixels wide this allows about 13 pixels.
  constexpr float ShareOfScreen = 0.007f;
  return Length(move.place - move.start) < ShareOfScreen * Display::Size().x;
}
}  // namespace

void CameraPan::Enabled() {
  CameraManager::SetGarageViewpoint(camera->Object());  // the ears are on the game's camera
  lookAngles = defaultAngles;
  // No distance given to LookAt equals 0 in practice, so the first one after enabling sets the
  // zoom anew.
  givenDistance = 0;
  wasDragged = isBehind = false;
}

void CameraPan::LookAt(SceneObject& target, float distance, Vector3 localPos) {
  targetTransform = target;
  targetLocalPos = localPos;
  if (std::exchange(givenDistance, distance) != distance) Zoom(distance);
  // Before the first Update the view is placed at once, without a glide.
  if (isCut) Update();
}

void CameraPan::LookFromBehind(bool isWanted) {
  if (std::exchange(isBehind, isWanted) != isWanted) lookAngles = isWanted ? rearAngles : defaultAngles;
}

void CameraPan::Zoom(float distance) {
  lookDistance = Clamp(distance, Nearest, Farthest);
}

Vector2 CameraPan::DegreesOf(const PointerMove& move) {
  constexpr float DegreesAcrossScreen = 768;
  return move.moved * (DegreesAcrossScreen / Display::Size().x);
}

void CameraPan::Dragged(const PointerMove& move) {
  if (!isPulling) {
    // The view turns from the first pixel, but listeners hear of a drag only once it is too long
    // for a tap. The pitch stays between level and 89 degrees, short of straight down.
    const Vector2 degrees = DegreesOf(move);
    lookAngles = {Clamp(lookAngles.x - degrees.y, 0, SteepestPitch), lookAngles.y + degrees.x, 0};
  }
  if (IsTap(move)) return;
  wasDragged = true;
  isPulling ? pulled.Raise(move.place) : dragged.Raise();
}

void CameraPan::Released(const PointerMove& move) {
  // Once a drag has been reported it ends with letGo, even if the pointer came back to its start,
  // and is never also a tap.
  if (std::exchange(wasDragged, false))
    letGo.Raise();
  else if (IsTap(move))
    tapped.Raise(move.place);
}

bool CameraPan::Scrolled(float notches) {
  Zoom(lookDistance - notches * MetresPerNotch);
  return true;
}

Vector2 CameraPan::MiddleOfView() const {
  return OwnPanel().OnScreen().At({middle.x, middle.y});
}

// The camera is moved aside, not turned, so that the view keeps its angles.
Pose CameraPan::StandFor(Rotation way, float distance) const {
  Viewpoint view = camera->View();
  view.pose = {lookAtWorldPosLerped - way * Forward * distance, way};
  const Ray ray = view.Through(Scale({middle.x, middle.y}, view.size));
  // Dividing by the cosine finds the point on the slanted ray that lies at the full depth: with
  // 0.8 and a distance of 10 it is 12.5 along. Shifting the camera by the difference puts the
  // target there.
  const Vector3 seen = ray.At(distance / Dot(ray.direction, way * Forward));
  return {view.pose.position + lookAtWorldPosLerped - seen, way};
}

// From the robot outwards: beyond the first wall there may be others.
float CameraPan::DistanceBeforeWall() const {
  constexpr float Gap = 0.2f;
  const Vector3 way = StandFor(Euler(lookAngles), lookDistance).position - lookAtWorldPosLerped;
  const std::optional<Hit> wall =
      CastRay({lookAtWorldPosLerped, Unit(way)}, Length(way) + Gap, {.layers = raycastMaskForViewBounds});
  // Without a wall the room is infinite, so the test in Update never shortens the distance.
  return wall ? wall->distance - Gap : INFINITY;
}

void CameraPan::Update() {
  if (!targetTransform) return;
  const Vector3 target = targetTransform->ToWorld(targetLocalPos);
  constexpr float FarthestGlide = 5;
  // A target more than 5 metres away is jumped to rather than flown to.
  if (Distance(target, lookAtWorldPosLerped) > FarthestGlide) lookAtWorldPosLerped = target;
  // The marker's place is read next and must be laid out by then, as the first view takes it over
  // without a glide.
  if (isCut) Canvas::LayOutAll();
  const Vector2 place = anchorPos->OnScreen().Middle(), screen = OwnPanel().OnScreen().Size();
  const Vector3 marker{place.x / screen.x, place.y / screen.y, 0};
  if (std::exchange(isCut, false)) {
    lookAnglesLerped = Euler(lookAngles);
    lookDistanceLerped = lookDistance;
    lookAtWorldPosLerped = target;
    middle = marker;
  }
  const float seconds = Clock::UnscaledFrameTime();
  lookAnglesLerped = Damp(lookAnglesLerped, Euler(lookAngles), TurnRate, seconds);
  lookDistanceLerped = Spring(lookDistanceLerped, lookDistance, currentDistSpeed, GlideTime, seconds);
  if (const float room = DistanceBeforeWall(); lookDistanceLerped > room) {
    lookDistanceLerped = room;  // and from there it glides back once the view is clear
    // Speed left from the glide would otherwise go on pushing the camera at the wall.
    currentDistSpeed = 0;
  }
  lookAtWorldPosLerped = Spring(lookAtWorldPosLerped, target, currentCamSpeed, GlideTime, seconds);
  middle = Spring(middle, marker, middleSpeed, GlideTime, seconds);
  camera->Object().MoveTo(StandFor(lookAnglesLerped, lookDistanceLerped));
}

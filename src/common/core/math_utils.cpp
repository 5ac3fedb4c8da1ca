/*
 * Helpers for angles, directions, rectangles, wrapping, bits and segments, each called on its own
 * and in no set order. Results are returned, except that SetGlobalScale writes to the transform
 * and the reload to its two counts. What is random is drawn from Chance(). LineIntersectsRect
 * rests on LineIntersectsLine, and the two bit functions share one bit order.
 */
#include "core/math_utils.h"

#include "base/easing.h"
#include "base/random.h"
#include "objects/transform.h"
#include "picture/display.h"
#include "widgets/panel.h"

// The axis must have length 1: then right and flatForward are equally long and atan2 gets a true
// ratio, while the part of v along the axis drops out. With y as the axis, z as forward and v
// along x it gives 90, or -90 if clockwise.
float AngleOffAroundAxis(Vector3 v, Vector3 forward, Vector3 axis, bool clockwise) {
  const Vector3 right = Cross(axis, forward), flatForward = Cross(right, axis);
  return std::atan2(Dot(v, clockwise ? -right : right), Dot(v, flatForward)) * DegreesPerRadian;
}

Rotation ClampQuaternion(Rotation rotation, Vector3 low, Vector3 high) {
  const Vector3 angles = EulerOf(rotation);
  return Euler({Clamp(NormalizeAngle(angles.x), low.x, high.x),
                Clamp(NormalizeAngle(angles.y), low.y, high.y),
                Clamp(NormalizeAngle(angles.z), low.z, high.z)});
}

Vector3 GetDirectionFromSpread(Rotation rotation, float spreadDegrees) {
  // The offsets fill a square, not a cone: for 30 degrees reach is 0.5, so a corner lies about 35
  // degrees off.
  const float reach = std::sin(spreadDegrees / DegreesPerRadian);
  return rotation * Vector3{Chance().Real(-reach, reach), Chance().Real(-reach, reach), 1};
}

Color GetColorFromRGB255(int red, int green, int blue) {
  return {red / 255.f, green / 255.f, blue / 255.f, 1};
}

void SetGlobalScale(Transform& transform, Vector3 worldScale) {
  // At a local scale of 1, WorldScale() tells what the parents contribute: if that is 2, a wanted
  // 3 becomes 1.5. An axis they flatten to 0 gets 1, as nothing can be divided by it.
  transform.localScale = {1, 1, 1};
  const Vector3 outer = transform.WorldScale();
  const auto within = [](float wanted, float own) { return own == 0 ? 1 : wanted / own; };
  transform.localScale = {within(worldScale.x, outer.x), within(worldScale.y, outer.y),
                          within(worldScale.z, outer.z)};
}

Rectangle RectTransformToScreenSpace(const Panel& panel) {
  const Rectangle box = panel.OnScreen();
  const float height = Display::Size().y;
  // Flipping y swaps the ends, so that low stays the smaller: at height 1080, 100 to 300 becomes
  // 780 to 980.
  return {{box.low.x, height - box.high.y}, {box.high.x, height - box.low.y}};
}

Vector2 RotatePointAroundOrigin(Vector2 point, Vector2 origin, float radians) {
  const Vector2 arm = point - origin;
  return origin + arm * std::cos(radians) + Vector2{-arm.y, arm.x} * std::sin(radians);
}

bool GetUpdatedAmmoFromReload(int& inMagazine, int& inReserve, int perMagazine) {
  // With 10 of 30 loaded and 15 in reserve, min(20, 15) moves 15. A full magazine or an empty
  // reserve moves nothing.
  const int moved = std::min(perMagazine - inMagazine, inReserve);
  if (moved < 1) return false;
  inMagazine += moved;
  inReserve -= moved;
  return true;
}

int WrapValue(int value, int low, int below) {
  const int range = below - low;
  // The remainder takes the sign of its left side, hence the second round: -1 in [0, 5) gives -1,
  // then 4. An empty range gives low.
  return range > 0 ? low + ((value - low) % range + range) % range : low;
}

float WrapDouble(double value, double low, double below) {
  const double range = below - low;
  return static_cast<float>(range > 0 ? low + std::fmod(range + std::fmod(value - low, range), range) : low);
}

int RandomNegPos() {
  return Chance().Whole(0, 2) * 2 - 1;
}

std::uint8_t ConvertBoolArrayToByte(std::span<const bool> bits) {
  std::uint8_t byte = 0;
  // Fewer than eight bits end up at the low end: {true, false} gives 2.
  for (const bool bit : bits) byte = static_cast<std::uint8_t>(byte << 1 | bit);
  return byte;
}

std::array<bool, 8> ConvertByteToBoolArray(std::uint8_t byte) {
  std::array<bool, 8> bits;
  for (size_t i = 0; i < bits.size(); i++) bits[i] = byte & (0x80 >> i);
  return bits;
}

bool LineIntersectsLine(Vector2 aFrom, Vector2 aTo, Vector2 bFrom, Vector2 bTo) {
  const auto cross = [](Vector2 u, Vector2 v) { return u.x * v.y - u.y * v.x; };
  const Vector2 a = aTo - aFrom, b = bTo - bFrom, between = aFrom - bFrom;
  const float area = cross(a, b);
  // Also 0 when either segment is a single point.
  if (area == 0) return false;
  const float alongB = cross(a, between) / area, alongA = cross(b, between) / area;
  return alongA >= 0 && alongA <= 1 && alongB >= 0 && alongB <= 1;
}

bool LineIntersectsRect(Vector2 from, Vector2 to, Vector2 corner, Vector2 size) {
  const Vector2 far = corner + size;
  const Vector2 corners[] = {corner, {far.x, corner.y}, far, {corner.x, far.y}};
  for (int i = 0; i < 4; i++)
    if (LineIntersectsLine(from, to, corners[i], corners[(i + 1) % 4])) return true;
  // It meets no edge, so both ends are on the same side.
  return from.x > corner.x && from.x < far.x && from.y > corner.y && from.y < far.y;
}

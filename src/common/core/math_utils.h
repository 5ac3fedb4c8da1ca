// Small sums that several parts of the game share. Wrapping angles and damping are in base/easing.h.
#pragma once
#include <cstdint>
#include <span>

#include "base/space.h"
#include "widgets/geometry.h"

class Panel;
class Transform;

// Of v around the axis, in degrees from forward.
float AngleOffAroundAxis(Vector3 v, Vector3 forward, Vector3 axis, bool clockwise = false);
// Holds each Euler angle, read in (-180, 180], between its two limits.
Rotation ClampQuaternion(Rotation rotation, Vector3 low, Vector3 high);
// By chance, and different on each machine; not of length 1.
Vector3 GetDirectionFromSpread(Rotation rotation, float spreadDegrees);
Color GetColorFromRGB255(int red, int green, int blue);
void SetGlobalScale(Transform& transform, Vector3 worldScale);
Rectangle RectTransformToScreenSpace(const Panel& panel);  // in pixels from the upper left
Vector2 RotatePointAroundOrigin(Vector2 point, Vector2 origin, float radians);  // counter-clockwise

// Fills the magazine from the reserve; says whether anything moved.
bool GetUpdatedAmmoFromReload(int& inMagazine, int& inReserve, int perMagazine);

// Into [low, below).
int WrapValue(int value, int low, int below);
float WrapDouble(double value, double low, double below);
int RandomNegPos();  // -1 or 1

// The first is the highest bit.
std::uint8_t ConvertBoolArrayToByte(std::span<const bool> bits);
std::array<bool, 8> ConvertByteToBoolArray(std::uint8_t byte);

// Segments with their ends. Parallel ones never meet.
bool LineIntersectsLine(Vector2 aFrom, Vector2 aTo, Vector2 bFrom, Vector2 bTo);
bool LineIntersectsRect(Vector2 from, Vector2 to, Vector2 corner, Vector2 size);

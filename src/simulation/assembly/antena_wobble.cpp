#include "assembly/antena_wobble.h"

#include "base/clock.h"
#include "objects/component_entry.h"
#include "picture/display.h"
#include "picture/visual.h"

COMPONENT(AntenaWobble);

void AntenaWobble::FirstFrame() {
  Visual* shape = Object().Find<Visual>();
  if (!shape || !Display::IsOpen()) return;
  for (const Visual* piece : shape->Unfold()) antenna = piece->Object();
  target = Rest();
}

void AntenaWobble::Update() {
  constexpr float LongestStep = .02f, LongestLeap = 3;
  if (!antenna) return;
  if (Distance(target, Rest()) > LongestLeap) target = Rest(), speed = {};
  for (float left = Clock::FrameTime(); left > 0; left -= LongestStep) {
    const float seconds = std::min(left, LongestStep);
    speed += ((Rest() - target) * SpringForce - speed * Drag) * seconds;
    target += speed * seconds;
  }
  const Vector3 way = Unit(Object().ToLocal(target));
  const float bend = std::min(Angle(Up, way), mostBend);
  const Vector3 axis = Cross(Up, way);
  antenna->local.rotation = Length(axis) > 1e-4f ? About(Unit(axis), bend) : Rotation{};
}

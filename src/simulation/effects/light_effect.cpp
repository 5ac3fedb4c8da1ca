/*
 * Lights a blast briefly with one of three lamps that are used in turn. Flash sets the lamp up and
 * switches its object on; Update dims it and switches it off, ready for the next.
 */
#include "effects/light_effect.h"

#include "base/clock.h"
#include "effects/distant_sound.h"
#include "objects/component_entry.h"
#include "objects/per_game.h"
#include "objects/scene.h"
#include "picture/display.h"
#include "picture/quality.h"
#include "picture/surroundings.h"

COMPONENT(LightEffect);

namespace {
constexpr float FlashSeconds = .5f, Brightness = 1.5f;
constexpr float SeenWithinRanges = 10;

struct Flashes {
  std::array<Ref<LightEffect>, 3> ring;
  size_t next = 0;
};
}  // namespace

void LightEffect::Flash(Vector3 place, float range, Color color) {
  if (!Display::IsOpen() || Quality::current.level == QualityLevel::Low) return;
  if (DistanceFromCamera(place) > range * SeenWithinRanges) return;
  Flashes& flashes = PerGame<Flashes>();
  // A fourth flash within half a second takes over the first one's lamp, which jumps to the new
  // place.
  Ref<LightEffect>& flash = flashes.ring[flashes.next++ % flashes.ring.size()];
  if (!flash) flash = Scenes::Active().Add("Flash").Add<LightEffect>();
  flash->timeEnabled = Clock::Now();
  flash->light->range = range;
  flash->light->color = color;
  flash->light->brightness = Brightness;
  flash->Object().MoveTo(place);
  flash->Object().SetActive(true);
}

void LightEffect::Created() {
  // Made here and not in the first frame, because Flash uses the lamp right after adding the
  // component.
  light = Object().Add<Lamp>();
}

void LightEffect::Update() {
  // Falls evenly from 1 to 0: after .25 s it is .5, and the brightness .75.
  const float left = 1 - Clock::Since(timeEnabled) / FlashSeconds;
  light->brightness = Brightness * left;
  if (left <= 0) Object().SetActive(false);
}

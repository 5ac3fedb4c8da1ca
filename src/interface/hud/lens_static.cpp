// The snow that covers the picture when the robot is destroyed, and fades.
#include "base/random.h"
#include "camera/car_smooth_follow.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "picture/texture.h"
#include "widgets/image.h"

namespace {
constexpr int GrainsAcross = 480, GrainsUp = 270;
constexpr float Jitter = 100;  // the layout lets it stick out that far

// Makes opaque grey noise, so how strongly it covers the view is left to the fade. Each row has
// one brightness factor for its grains, which gives faint horizontal bands: a draw of 150 in a row
// with factor 0.6 becomes 90.
Asset<Texture> MakeSnow() {
  const auto snow = std::make_shared<Texture>();
  snow->width = GrainsAcross;
  snow->height = GrainsUp;
  Random random;
  for (int row = 0; row < GrainsUp; row++) {
    const float band = random.Real(0.6f, 1);
    for (int column = 0; column < GrainsAcross; column++) {
      const auto grey = std::uint8_t(random.Real(0, 200) * band);
      snow->pixels.insert(snow->pixels.end(), {grey, grey, grey, 255});
    }
  }
  return snow;
}
}  // namespace

class LensStatic : public Component {
  MEMBERS(LensStatic);
  static constexpr int order = UpdateOrder::Hud;
  FIELD(Ref<Image>, snow);
  FIELD(Ref<PanelGroup>, fade);

 private:
  void LateUpdate() override {
    fade->alpha = CarSmoothFollow::Instance ? CarSmoothFollow::Instance->StaticOverlayOpacity() : 0;
    snow->Object().SetActive(fade->alpha > 0);
    // Leaving here puts off making the snow until it is first seen.
    if (fade->alpha <= 0) return;
    // The grains are made once and kept. Later frames just shift the same picture at random, which
    // is enough to make it flicker.
    if (!snow->texture) snow->texture = MakeSnow();
    snow->OwnPanel().position = Chance().InCircle() * Jitter;
  }
};
COMPONENT(LensStatic);

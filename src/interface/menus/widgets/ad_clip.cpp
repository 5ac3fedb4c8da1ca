// The picture of an ad for as long as one runs. It is a pop-up, so that no key reaches the page beneath it.
#include "base/easing.h"
#include "device/ads.h"
#include "menus/loading/map_picture.h"
#include "objects/component_entry.h"
#include "objects/reference.h"
#include "widgets/bar_gauge.h"
#include "widgets/controls/popup.h"
#include "widgets/image.h"

class AdClip : public Component {
  MEMBERS(AdClip);
  FIELD(Ref<Popup>, screen);
  FIELD(Ref<Image>, picture);
  FIELD(Ref<BarGauge>, progress);
  FIELD(std::string, map);

  void Click() { Ads::Click(); }
  OPERATION(Click)

 private:
  static constexpr float LastZoom = 1.12f;

  void Created() override {
    screen->closed.Subscribe(*this, [] { Ads::Skip(); });
  }

  void Update() override {
    const std::optional<float> share = Ads::Progress();
    screen->Object().SetActive(share.has_value());
    if (share.has_value() != bool(picture->texture)) picture->texture = share ? PictureOfMap(map) : nullptr;
    if (!share) return;
    progress->share = *share;
    picture->OwnPanel().scale = Vector2{1, 1} * Blend(1.f, LastZoom, *share);
  }
};
COMPONENT(AdClip);

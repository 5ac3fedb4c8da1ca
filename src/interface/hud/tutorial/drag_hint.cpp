// Shows how a finger is to be drawn across: again and again from the panel's middle along the way.
#include "base/clock.h"
#include "base/easing.h"
#include "objects/component_entry.h"
#include "widgets/panel.h"

class DragHint : public Widget {
  MEMBERS(DragHint);
  FIELD(Vector2, way);
  FIELD(float, seconds) = 1.6f;

  void Adjust(PanelManner& manner) override {
    constexpr float Rest = 0.3f;  // of the time it fades, and begins anew
    const float share = static_cast<float>(std::fmod(Clock::Unscaled() - began, seconds)) / seconds;
    const float left = 1 - Clamp01(share / (1 - Rest));
    manner.shift = manner.shift + way * (1 - left * left);
    manner.tint.a *= 1 - Clamp01((share - 1 + Rest) / Rest);
  }

 private:
  double began = 0;
  void Enabled() override { began = Clock::Unscaled(); }
};
COMPONENT(DragHint);

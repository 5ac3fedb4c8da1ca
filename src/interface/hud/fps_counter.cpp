/*
 * Counts frames and every half second or so of unscaled time writes their mean rate to the label,
 * whether or not the settings show it.
 */
#include "base/clock.h"
#include "core/ui_settings.h"
#include "language/language_manager.h"
#include "objects/component_entry.h"
#include "widgets/label.h"

class FPSCounter : public Component {
  MEMBERS(FPSCounter);
  FIELD(Ref<Label>, label);

 private:
  static constexpr double Interval = 0.5;
  double countingSince = Clock::Unscaled();
  int frames = 0;

  void Update() override {
    label->SetEnabled(UISettings::Current().fpsCounter);
    frames++;
    const double seconds = Clock::Unscaled() - countingSince;
    if (seconds < Interval) return;
    // Divides by the time that really passed, not by Interval: 30 frames in 0.6 s give 50.
    label->text = Translate("[x] fps", Fixed(std::exchange(frames, 0) / seconds, 0));
    countingSince = Clock::Unscaled();
  }
};
COMPONENT(FPSCounter);

#include "objects/component_entry.h"
#include "physics/wheel.h"
#include "picture/particles.h"

// Shows the sprung wheel beside it: the tyre where the
// spring holds it, and dust while it rolls on the ground.
class TrialWheel : public Component {
  MEMBERS(TrialWheel);
  FIELD(Ref<SprungWheel>, wheel);
  FIELD(Ref<SceneObject>, hub);
  FIELD(Ref<Particles>, dust);

 private:
  void LateUpdate() override {
    constexpr float DustyRpm = 120;
    hub->MoveTo(wheel->Hub());
    if (!dust) return;
    if (wheel->Touched() && std::fabs(wheel->Rpm()) > DustyRpm)
      dust->Play();
    else
      dust->Stop();
  }
};
COMPONENT(TrialWheel);

// Small habits of graphics and panels that layouts give to them.
#include "base/clock.h"
#include "base/curve.h"
#include "objects/component_entry.h"
#include "objects/reference.h"
#include "widgets/graphic.h"

// Runs through its colours once, and keeps the last.
class AnimateGraphicColor : public Component {
  MEMBERS(AnimateGraphicColor);
  FIELD(Gradient, gradient);
  FIELD(float, duration) = 1;

  void Animate() { timeStartedAnimation = Clock::Unscaled(); }
  OPERATION(Animate)

 private:
  std::optional<double> timeStartedAnimation;

  void Enabled() override { Animate(); }
  void Update() override {
    if (!timeStartedAnimation) return;
    const auto share = static_cast<float>(Clock::Unscaled() - *timeStartedAnimation) / duration;
    Object().Find<Graphic>()->color = Tint(gradient.At(std::min(share, 1.f)));
    if (share >= 1) timeStartedAnimation.reset();
  }
};
COMPONENT(AnimateGraphicColor);

// Another object shows whenever this one doesn't.
class OppositeMenu : public Component {
  MEMBERS(OppositeMenu);
  FIELD(Ref<SceneObject>, oppositeGO);

 private:
  void Enabled() override { oppositeGO->SetActive(false); }
  void Disabled() override {
    if (oppositeGO) oppositeGO->SetActive(!Object().IsActive());
  }
};
COMPONENT(OppositeMenu);

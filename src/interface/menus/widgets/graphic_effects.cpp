// Small habits of graphics and panels that layouts give to them.
#include "base/clock.h"
#include "base/curve.h"
#include "base/easing.h"
#include "device/device.h"
#include "objects/component_entry.h"
#include "objects/reference.h"
#include "objects/update_order.h"
#include "picture/display.h"
#include "widgets/canvas.h"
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

// Grows again by what a narrow window takes from the whole interface.
class KeepSizeOnDifferentScreens : public Component {
  MEMBERS(KeepSizeOnDifferentScreens);
  FIELD(float, affectAmount) = 1;

 private:
  Vector2 originalScale{1, 1};

  void Enabled() override { originalScale = Panel::Of(Object()).scale; }
  void Disabled() override { Panel::Of(Object()).scale = originalScale; }
  void Update() override {
    const Canvas& canvas = *Object().FindAbove<Canvas>();
    const float kept = Display::Size().y / canvas.resolution.y / canvas.PixelsPerUnit();
    Panel::Of(Object()).scale = originalScale * Blend(1.f, kept, Clamp01(affectAmount));
  }
};
COMPONENT(KeepSizeOnDifferentScreens);

// As large as the room between two marks, wherever those stand.
class SizeDeltaUpdater : public Component {
  MEMBERS(SizeDeltaUpdater);
  static constexpr int order = UpdateOrder::Last;  // once the marks have moved
  FIELD(bool, applyWidth) = true;
  FIELD(bool, applyHeight) = true;
  FIELD(Ref<Panel>, bottomLeft);
  FIELD(Ref<Panel>, topRight);

 private:
  void LateUpdate() override {
    Panel& panel = Panel::Of(Object());
    const auto placeOf = [&](const Panel& mark) { return panel.Outer()->ToLocal(mark.OnScreen().Middle()); };
    const Vector2 way = placeOf(*topRight) - placeOf(*bottomLeft);
    if (applyWidth) panel.size.x = std::abs(way.x);
    if (applyHeight) panel.size.y = std::abs(way.y);
  }
};
COMPONENT(SizeDeltaUpdater);

// A phone's screen is small, and fingers are thick.
class LargerOnPhone : public Component {
  MEMBERS(LargerOnPhone);
  FIELD(float, factor) = 1.3f;

 private:
  void Created() override {
    if (Device::kind == DeviceKind::Phone) Panel::Of(Object()).scale = Vector2{1, 1} * factor;
  }
};
COMPONENT(LargerOnPhone);

// On a phone, a page takes the whole window and is laid out for a smaller one, so that all in it is larger.
class FillsPhone : public Component {
  MEMBERS(FillsPhone);
  FIELD(Vector2, least){1760, 800};  // what the page needs

 private:
  void Enabled() override { Fill(); }
  void Update() override { Fill(); }
  void Fill() {
    constexpr float Largest = 1.4f;
    if (Device::kind != DeviceKind::Phone) return;
    const SafeArea safe = Device::Safe();
    Vector2 room = Display::Size() * (1 / Object().FindAbove<Canvas>()->PixelsPerUnit());
    // Half of what a notch hides: the pages have margins of their own.
    room.x *= (1 + (safe.high.x - safe.low.x) / Display::Size().x) / 2;
    const float scale = Clamp(std::min(room.x / least.x, room.y / least.y), 1.f, Largest);
    Panel& panel = Panel::Of(Object());
    panel.PlaceAs("C 0,0");
    panel.scale = {scale, scale};
    panel.size = room * (1 / scale);
  }
};
COMPONENT(FillsPhone);

// Grows smaller rather than out of the panel around it. It hangs from the top.
class ShrinksToFit : public Component {
  MEMBERS(ShrinksToFit);
  FIELD(float, margin) = 24;  // below

 private:
  void LateUpdate() override {
    Panel& panel = Panel::Of(Object());
    const float room = panel.Outer()->Extent().y + panel.position.y - margin, height = panel.Extent().y;
    const float scale = height > 0 ? Clamp(room / height, 0.5f, 1) : 1;
    panel.scale = {scale, scale};
  }
};
COMPONENT(ShrinksToFit);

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

// Hairs and dot as the player has set them up. It needs no match, so the settings can show one too.
#pragma once
#include "objects/reference.h"
#include "objects/update_order.h"
#include "widgets/image.h"

class CrosshairShape : public Component {
  MEMBERS(CrosshairShape);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<PanelGroup>, tint);
  FIELD(std::vector<Ref<Image>>, hairs);  // each held at its edge of the panel, and reaching outwards
  FIELD(Ref<Image>, crosshairDot);
  FIELD(float, hairLength) = 20;
  FIELD(float, hairThickness) = 3.5f;
  FIELD(float, dotSize) = 5;

  float spread = 0;  // degrees
  float opacity = 1;
  bool isReloading = false, isShooting = false;

 private:
  float thickness = 1, length = 1;
  void LateUpdate() override;
};

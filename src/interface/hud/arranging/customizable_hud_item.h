// A part of the HUD that the player may move and resize. One that was moved stands with its middle at a share
// of the panel around it, whichever corner it hung on before, and never reaches beyond that panel.
#pragma once
#include "backend/account/account_state.h"
#include "objects/component.h"
#include "objects/update_order.h"
#include "widgets/panel.h"

class CustomizableHUDItem : public Component {
  MEMBERS(CustomizableHUDItem);
  static constexpr int order = UpdateOrder::HudSections;
  static constexpr float LowestScale = 0.6f, HighestScale = 1.6f;
  FIELD(std::string, hudItemName);

  void LoadFromSaved();
  void ResetToDefault();
  void MoveTo(Vector2 anchor);
  void Resize(float scale);
  void Save() const;  // on this machine
  std::string GetSaveStringForAccount() const;

  Vector2 Anchor() const;  // of its middle, as it stands now
  float Scale() const { return place.scale > 0 ? place.scale : 1; }

 private:
  struct Hold {
    Vector2 anchorLow, anchorHigh, pivot, position, scale;
  };
  std::optional<Hold> original;
  HudItemPlace place{{}, 0};  // nothing is set where it is 0

  void FirstFrame() override { LoadFromSaved(); }
  void LateUpdate() override;
  bool IsMoved() const { return place.anchor != Vector2{}; }
  void Apply();
};

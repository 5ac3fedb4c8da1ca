// A button for each slot of the chosen group, set round the robot and joined to its part by a line.
#include "assembly/player_customization.h"
#include "base/clock.h"
#include "base/easing.h"
#include "menus/garage/camera_pan.h"
#include "menus/garage/customize_screen.h"
#include "menus/garage/garage_card.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "picture/camera.h"
#include "picture/visual.h"
#include "player/player.h"

// Turret and wheels are changed as often as guns are, so they show among the modules too.
static bool ShowsIn(const CustomizedPart& slot, CustomizationGroup group) {
  const bool isInBoth = slot.customizationType == CustomizationType::Turret ||
                        slot.customizationType == CustomizationType::Movement;
  return slot.hasSelectablePartButton && slot.enabledForUse &&
         (slot.customizationGroup == group || (isInBoth && group == CustomizationGroup::Modules));
}

// Many addons have their origin at the hull's, wherever they are seen.
static Vector3 MiddleOf(const CustomizedPart& slot) {
  const Visual* shape = slot.selectablePartButtonTransform ? nullptr : slot.Shape();
  if (!shape || !shape->Whole()) return slot.ButtonAnchor().Position();
  return shape->Object().ToWorld(shape->Whole()->bounds.Middle());
}

class SelectablePartButtonManager : public GarageSection {
  MEMBERS(SelectablePartButtonManager);
  static constexpr int order = UpdateOrder::HudSections;  // once the camera stands and the labels are made
  FIELD(Ref<CameraPan>, cameraPan);
  FIELD(Vector2, reach);  // from the middle, for an anchor of 1
  FIELD(Asset<Template>, circleLayout);
  FIELD(Asset<Template>, rectangleLayout);
  FIELD(Asset<Template>, lineLayout);
  FIELD(Ref<SceneObject>, lines);
  FIELD(Ref<SceneObject>, buttons);

  void Refresh() override {
    pointers.clear();
    DiscardChildren(*lines);
    DiscardChildren(*buttons);
    for (CustomizedPart* slot : Garage().Robot().playerCustomization->Slots())
      if (ShowsIn(*slot, Garage().selectedCustomizationGroup)) AddLabel(*slot);
  }

 private:
  struct Pointer {
    Ref<CustomizedPart> slot;
    Ref<Panel> line;
  };
  std::vector<Pointer> pointers;

  void AddLabel(CustomizedPart& slot) {
    const bool isRound = slot.selectablePartIconType == SelectablePartIconType::Circle;
    GarageCard& card = GarageCard::Add(isRound ? *circleLayout : *rectangleLayout, *buttons,
                                       Text(NameOf(slot.customizationType), slot.slotNumber),
                                       [this, &slot] { Garage().SelectTopButton(slot); });
    card.ShowFlatIcon(*slot.playerCustomizable);
    card.nameText->Say(slot.playerCustomizable->name);
    card.lowerText->Say(slot.partName);

    const std::vector<Vector2>& anchors = slot.selectablePartAnchorFromRobotCenterOnScreen;
    const Vector2 anchor = anchors.empty() ? Vector2{} : anchors.back();
    const Vector2 place{anchor.x * reach.x, anchor.y * reach.y};
    Panel::Of(card.Object()).position = place;
    // The names stand on the side that the line doesn't come from.
    if (anchor.y <= 0) Panel::Of(*card.nameText->Object().Parent()).position.y *= -1;

    if (slot.customizationGroup == CustomizationGroup::Aesthetics) return;  // these have no one place
    Panel& line = Panel::Of(lineLayout->PlaceUnder(*lines));
    line.position = place;
    pointers.push_back({slot, line});
  }

  void LateUpdate() override {
    constexpr float FadePerSecond = 6;
    PanelGroup& group = *Object().Find<PanelGroup>();
    group.alpha =
        Toward(group.alpha, cameraPan->isDragged ? 0 : 1, FadePerSecond * Clock::UnscaledFrameTime());
    group.catchesPointer = !cameraPan->isDragged;

    const Panel& screen = Panel::Of(Object());
    lines->SetActive(screen.IsShown());  // until then, pixels can't be turned into its units
    for (const auto& [slot, line] : pointers) {
      const Vector3 pixel = cameraPan->camera->ToScreen(MiddleOf(*slot));
      const Vector2 way = screen.ToLocal({pixel.x, pixel.y}) - screen.Extent() * 0.5f - line->position;
      line->size.x = Length(way);
      line->rotation = std::atan2(way.y, way.x) * DegreesPerRadian;
    }
  }
};
COMPONENT(SelectablePartButtonManager);

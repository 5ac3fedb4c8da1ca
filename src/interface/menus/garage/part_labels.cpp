// A button for each slot of the chosen group. It stands beside
// the robot, joined to its part by a line, or follows the part.
#include <algorithm>

#include "assembly/player_customization.h"
#include "base/clock.h"
#include "base/easing.h"
#include "device/device.h"
#include "menus/garage/camera_pan.h"
#include "menus/garage/customize_screen.h"
#include "menus/garage/garage_card.h"
#include "menus/garage/garage_stage.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "picture/camera.h"
#include "robot/player.h"

// Turret and wheels are changed as often as guns are, so they show among the modules too.
static bool ShowsIn(const CustomizedPart& slot, CustomizationGroup group) {
  const bool isInBoth = slot.customizationType == CustomizationType::Turret ||
                        slot.customizationType == CustomizationType::Movement;
  return slot.hasSelectablePartButton && slot.enabledForUse &&
         (slot.customizationGroup == group || (isInBoth && group == CustomizationGroup::Modules));
}

class SelectablePartButtonManager : public GarageSection {
  MEMBERS(SelectablePartButtonManager);
  static constexpr int order = UpdateOrder::HudSections;  // once the camera stands and the labels are made
  FIELD(Ref<CameraPan>, cameraPan);
  FIELD(Asset<Template>, circleLayout);
  FIELD(Asset<Template>, rectangleLayout);
  FIELD(Asset<Template>, lineLayout);
  FIELD(Ref<SceneObject>, lines);
  FIELD(Ref<SceneObject>, buttons);

  bool cinematic = false;  // the robot is seen without them

  void Refresh() override {
    labels.clear();
    DiscardChildren(*lines);
    DiscardChildren(*buttons);
    const CustomizationGroup group = Garage().selectedCustomizationGroup;
    if (std::exchange(shownGroup, group) != group) ItemSelected();  // or the new one would look empty
    for (CustomizedPart* slot : Garage().Robot().playerCustomization->Slots())
      if (ShowsIn(*slot, group)) AddLabel(*slot);
  }

  void TouchedScreen() { cinematic = !cinematic; }
  void ScreenDragged() { cinematic = true; }
  void ItemSelected() { cinematic = false; }

 private:
  struct SelectablePartButton {
    Ref<CustomizedPart> slot;
    Ref<Panel> panel;
    std::vector<Ref<Panel>> line;  // from the part on, a piece to each anchor
    float z = 0;                   // how far away, for one that follows its part
  };
  std::vector<SelectablePartButton> labels;
  CustomizationGroup shownGroup{};

  void Created() override {
    cameraPan->dragged.Subscribe(*this, &SelectablePartButtonManager::ScreenDragged);
    cameraPan->letGo.Subscribe(*this, &SelectablePartButtonManager::ItemSelected);
    // They take up much of a small screen. A mouse that misses a button must not lose them.
    cameraPan->tapped.Subscribe(*this, [this](Vector2) {
      if (Device::kind == DeviceKind::Phone) TouchedScreen();
    });
  }

  void Enabled() override { ItemSelected(); }

  void AddLabel(CustomizedPart& slot) {
    const bool isRound = slot.selectablePartIconType == SelectablePartIconType::Circle;
    GarageCard& card = GarageCard::Add(isRound ? *circleLayout : *rectangleLayout, *buttons,
                                       Text(NameOf(slot.customizationType), slot.slotNumber),
                                       [this, &slot] { Garage().SelectTopButton(slot); });
    card.ShowFlatIcon(*slot.playerCustomizable);
    card.SetChosen(Garage().activeCustomizedPart == &slot);
    card.nameText->Say(slot.playerCustomizable->name);
    card.lowerText->Say(slot.partName);

    const std::vector<Vector2>& anchors = slot.selectablePartAnchorFromRobotCenterOnScreen;
    // The names stand on the side that the line doesn't come from.
    if (anchors.empty() || anchors.back().y <= 0)
      Panel::Of(*card.nameText->Object().Parent()).position.y *= -1;
    labels.push_back({slot, Panel::Of(card.Object())});
    for (size_t i = 0; i < anchors.size(); i++) {
      Panel& piece = Panel::Of(lineLayout->PlaceUnder(*lines));
      if (i > 0) {  // only the first ends on the part, with a dot
        piece.Object().Children()[0]->SetActive(false);
        piece.Object().Find<Image>()->fades = ImageWay::None;
      }
      labels.back().line.push_back(piece);
    }
  }

  void LateUpdate() override {
    constexpr float FadePerSecond = 6;
    PanelGroup& group = *Object().Find<PanelGroup>();
    group.alpha = Toward(group.alpha, cinematic ? 0 : 1, FadePerSecond * Clock::UnscaledFrameTime());
    group.catchesPointer = !cinematic;
    lines->SetActive(Panel::Of(Object()).IsShown());  // until then, pixels can't be turned into its units
    for (SelectablePartButton& label : labels) Place(label);
    KeepNearestInFront();
  }

  void Place(SelectablePartButton& label) {
    const Panel& screen = Panel::Of(Object());
    const auto fromMiddle = [&](Vector2 pixel) { return screen.ToLocal(pixel) - screen.Extent() * 0.5f; };
    const Vector3 pixel = cameraPan->camera->ToScreen(MiddleOf(*label.slot));
    const Vector2 part = fromMiddle({pixel.x, pixel.y}), robot = fromMiddle(cameraPan->MiddleOfView());
    const std::vector<Vector2>& anchors = label.slot->selectablePartAnchorFromRobotCenterOnScreen;
    label.z = anchors.empty() ? pixel.z : 0;
    label.panel->position = anchors.empty() ? part : robot + Scale(anchors.back(), screen.Extent());

    Vector2 end = part;
    for (size_t i = 0; i < label.line.size(); i++) {
      const Vector2 anchor = robot + Scale(anchors[i], screen.Extent()), way = end - anchor;
      label.line[i]->position = anchor;
      label.line[i]->size.x = Length(way);
      label.line[i]->rotation = std::atan2(way.y, way.x) * DegreesPerRadian;
      end = anchor;
    }
  }

  void KeepNearestInFront() {
    if (std::ranges::is_sorted(labels, std::greater(), &SelectablePartButton::z)) return;
    std::ranges::stable_sort(labels, std::greater(), &SelectablePartButton::z);
    for (const SelectablePartButton& label : labels)
      label.panel->Object().SetPlaceAmongSiblings(labels.size());
  }
};
COMPONENT(SelectablePartButtonManager);

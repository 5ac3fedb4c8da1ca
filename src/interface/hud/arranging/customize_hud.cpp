// Arranging the HUD: a frame over each part to drag it by, a slider for the size of the chosen one, and a bar
// to end it. The pause goes on meanwhile, so that nothing drives or shoots.
#include "backend/account/account_requests.h"
#include "base/log.h"
#include "core/screen_state.h"
#include "device/input.h"
#include "hud/arranging/customizable_hud_item.h"
#include "hud/hud.h"
#include "hud/markers/widget_pool.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "widgets/controls/slider.h"
#include "widgets/image.h"
#include "widgets/pointer.h"

class HUDItemFrame;

// While the editor shows, LateUpdate lays a frame around each visible part and puts the slider by
// the chosen one. Frames move parts and the slider resizes them; the results are stored on
// release, when another part is chosen, and for the account when arranging ends.
class CustomizeHUD : public Component {
  MEMBERS(CustomizeHUD);
  static constexpr int order = UpdateOrder::Last;  // the parts stand where they will be seen
  static inline Ref<CustomizeHUD> Instance;
  FIELD(Ref<SceneObject>, editor);
  FIELD(Ref<SceneObject>, framesParent);
  FIELD(Asset<Template>, frameLayout);
  FIELD(Ref<Panel>, sizePlate);
  FIELD(Ref<Slider>, sizeSlider);

  Ref<CustomizableHUDItem> activeItem;

  void SetCustomizing(bool isWanted);
  OPERATION(SetCustomizing)
  void SetActiveItem(CustomizableHUDItem& item);
  void SetActiveItemScale(float scale) {
    if (activeItem) activeItem->Resize(scale);
  }
  OPERATION(SetActiveItemScale)
  void ResetHUD();
  OPERATION(ResetHUD)

 private:
  WidgetPool<HUDItemFrame> frames;

  // Includes inactive parts, so that hidden ones are loaded, reset and saved along with the rest.
  static std::vector<CustomizableHUDItem*> Items() {
    return HUD::Instance->Object().AllBelow<CustomizableHUDItem>(Which::InactiveToo);
  }
  void Created() override;
  void Destroyed() override;
  void LateUpdate() override;
  void SaveForAccount() const;
  void PlaceSlider(const Panel& frame);
};

class HUDItemFrame : public PointerListener {
  MEMBERS(HUDItemFrame);
  FIELD(Ref<Image>, edge);
  FIELD(Ref<SceneObject>, chosenMark);
  Ref<CustomizableHUDItem> item;

  Dragging Drags() const override { return Dragging::AtOnce; }

  void Pressed(const PointerMove&) override {
    // Dragged counts the whole way from this start, not from its last step, so a part stopped at
    // the edge meets the pointer again on the way back.
    startAnchor = item->Anchor();
    CustomizeHUD::Instance->SetActiveItem(*item);
  }

  void Dragged(const PointerMove& move) override {
    const Panel& around = *Panel::Of(item->Object()).Outer();
    // Pixels become units of the panel around the part, then shares of it: 100 units in a room of
    // 1000 add 0.1 to the anchor.
    const Vector2 way = around.ToLocal(move.place) - around.ToLocal(move.start), room = around.Extent();
    item->MoveTo(startAnchor + Vector2{way.x / room.x, way.y / room.y});
  }

  void Released(const PointerMove&) override { item->Save(); }

  void Surround(CustomizableHUDItem& shown) {
    constexpr float Margin = 8;
    item = shown;
    const Rectangle pixels = Panel::Of(shown.Object()).OnScreen();
    const Panel& around = *OwnPanel().Outer();
    // The size is needed in the units of the frame's own surroundings, which may differ from the
    // part's. A part of 200 by 50 there gets a frame of 216 by 66.
    const Vector2 low = around.ToLocal(pixels.low), high = around.ToLocal(pixels.high);
    OwnPanel().size = high - low + Vector2{Margin, Margin} * 2;
    OwnPanel().PlaceAtPixel(pixels.Middle());
    const bool isChosen = CustomizeHUD::Instance->activeItem == &shown;
    edge->Object().SetActive(!isChosen);
    chosenMark->SetActive(isChosen);
  }

 private:
  Vector2 startAnchor;
};
COMPONENT(HUDItemFrame);
COMPONENT(CustomizeHUD);

void CustomizeHUD::Created() {
  Instance = *this;
  frames.Use(frameLayout, *framesParent);
}

// The next map may begin meanwhile.
void CustomizeHUD::Destroyed() {
  // An editor still open here wasn't ended through SetCustomizing, so its layout has yet to be
  // stored.
  if (Instance == this && editor && editor->IsActive()) SaveForAccount();
}

void CustomizeHUD::SetCustomizing(bool isWanted) {
  bool& isOn = ScreenState::Current().arrangingHud;
  // Starting twice would reset the parts in the midst of being arranged.
  if (isOn == isWanted) return;
  // The start below depends on the account's layout, which a download may still change.
  if (isWanted && AccountState::Current().IsDownloadingAccountInfo())
    return Log::Warning("Already downloading accountinfo, cannot interrupt");
  if (isWanted) {
    const bool hasAccountsLayout = !AccountState::Current().customizableHUDItemsFromAccount.empty();
    // With a layout from the account, a part that it doesn't list returns to its original place
    // instead of an older one from this machine. Listed parts get the account's place within
    // ResetToDefault.
    for (CustomizableHUDItem* item : Items())
      hasAccountsLayout ? item->ResetToDefault() : item->LoadFromSaved();
  } else {
    SaveForAccount();
  }
  // Has to follow the loop: LoadFromSaved heeds the account only while this is false.
  isOn = isWanted;
  editor->SetActive(isWanted);
}

void CustomizeHUD::SaveForAccount() const {
  std::string layout;
  for (const CustomizableHUDItem* item : Items()) {
    item->Save();
    layout += item->GetSaveStringForAccount();
  }
  AccountRequests::SavedCustomizeHUD(layout);
}

void CustomizeHUD::SetActiveItem(CustomizableHUDItem& item) {
  // The slider resizes without saving, so the part chosen before is stored now.
  if (activeItem) activeItem->Save();
  activeItem = item;
  sizeSlider->Show(item.Scale());
}

void CustomizeHUD::ResetHUD() {
  for (CustomizableHUDItem* item : Items()) item->ResetToDefault();
  if (activeItem) sizeSlider->Show(activeItem->Scale());
}

void CustomizeHUD::LateUpdate() {
  if (!editor->IsActive()) return;
  if (WasPressedOnPage(Key::Escape) || !ScreenState::Current().paused) return SetCustomizing(false);
  size_t count = 0;
  // Only PlaceSlider shows it again, so it stays hidden when no part is chosen or the chosen one
  // isn't shown.
  sizePlate->Object().SetActive(false);
  for (CustomizableHUDItem* item : Items()) {
    if (!Panel::Of(item->Object()).IsShown()) continue;
    // Frames belong to a rank and not to a part, which is why Surround sets the item anew each
    // time.
    HUDItemFrame& frame = frames.Show(count++);
    frame.Surround(*item);
    if (activeItem == item) PlaceSlider(frame.OwnPanel());
  }
  frames.HideFrom(count);
}

// Below the part, or above one that stands at the lower edge.
void CustomizeHUD::PlaceSlider(const Panel& frame) {
  constexpr float Gap = 8;
  const Vector2 room = sizePlate->Outer()->Extent(), half = sizePlate->size * 0.5f;
  // Moves the origin from the middle of the room to its lower corner; the last step moves it back.
  const Vector2 middle = frame.position + room * 0.5f;
  const float away = frame.size.y / 2 + Gap + half.y;
  // With a frame 100 high and a plate 40 high, away is 50 + 8 + 20 = 78. A middle at 200 puts the
  // plate at 122; one at 90 would leave 12, less than half the plate, so it goes above, to 168.
  const float below = middle.y - away;
  sizePlate->Object().SetActive(true);
  // The std::max keeps the upper limit from falling below the lower one when the plate is wider
  // than the room.
  sizePlate->position = {Clamp(middle.x, half.x, std::max(room.x - half.x, half.x)) - room.x / 2,
                         (below > half.y ? below : middle.y + away) - room.y / 2};
}

/*
 * Keeps the place and scale of one HUD part, reads them from this machine's store or the account,
 * and writes them onto the part's panel. LoadFromSaved has to run before the other changes, since
 * it records the panel's original layout, which Apply falls back on and scales from. Apply sets
 * anchors and scale, and LateUpdate then shifts a moved part so that it stays within the panel
 * around it.
 */
#include "hud/arranging/customizable_hud_item.h"

#include "base/easing.h"
#include "base/store.h"
#include "base/text.h"
#include "catalogue/saved_loadout.h"
#include "core/screen_state.h"
#include "device/device.h"
#include "objects/component_entry.h"

COMPONENT(CustomizableHUDItem);

namespace {
// Thumbs and a mouse want different places, and an account may be played with both.
std::string NameOn(DeviceKind device, const std::string& item) {
  return device == DeviceKind::Phone ? item : "Desktop" + item;
}

// On a desktop, "AnchorX" of an item "Map" gives "customizableHUDItem_AnchorX_DesktopMap"; on a
// phone the "Desktop" is left out.
std::string KeyFor(const char* value, const std::string& item) {
  return Text("customizableHUDItem_", value, "_", NameOn(Device::kind, item));
}

const HudItemPlace* AccountsPlace(const std::string& name) {
  const auto& places = AccountState::Current().customizableHUDItemsFromAccount;
  const auto found = places.find(name);
  return found == places.end() ? nullptr : &found->second;
}

std::string Record(const std::string& name, const HudItemPlace& place) {
  return Text(name, ",", place.anchor.x, ",", place.anchor.y, ",", place.scale, ";");
}
}  // namespace

// The account's word counts, until the player begins to arrange anew.
void CustomizableHUDItem::LoadFromSaved() {
  const Panel& panel = Panel::Of(Object());
  // Taken once only: after the first Apply the panel may hold the player's layout instead of its
  // own.
  if (!original) original = {panel.anchorLow, panel.anchorHigh, panel.pivot, panel.position, panel.scale};
  const auto saved = [&](const char* value) {
    return SavedLoadout::ReadOwn(PlainStore(), KeyFor(value, hudItemName), 0.f);
  };
  place = {{saved("AnchorX"), saved("AnchorY")}, saved("Scale")};
  const HudItemPlace* known = AccountsPlace(NameOn(Device::kind, hudItemName));
  if (known && !ScreenState::Current().arrangingHud) {
    place = *known;
    Save();
  }
  Apply();
}

void CustomizableHUDItem::ResetToDefault() {
  place = {{}, 0};
  Save();
  // While arranging, this reads back the zeros just saved. Otherwise a place known to the account
  // replaces them and is saved in turn.
  LoadFromSaved();
}

void CustomizableHUDItem::MoveTo(Vector2 anchor) {
  place.anchor = anchor;
  Apply();
  // Fills in the shift that Anchor reads next. In a room 1000 wide, a part 200 wide sent to 0.95
  // is shifted by -50, so 0.9 is kept.
  LateUpdate();
  place.anchor = Anchor();  // not beyond the edge, or the way back would be longer
}

void CustomizableHUDItem::Resize(float scale) {
  place.scale = scale;
  Apply();
}

void CustomizableHUDItem::Save() const {
  const auto save = [&](const char* value, float amount) {
    PlainStore().Write(SavedLoadout::KeyHere(KeyFor(value, hudItemName)), amount);
  };
  save("AnchorX", place.anchor.x);
  save("AnchorY", place.anchor.y);
  save("Scale", place.scale);
}

std::string CustomizableHUDItem::GetSaveStringForAccount() const {
  const DeviceKind other = Device::kind == DeviceKind::Phone ? DeviceKind::Desktop : DeviceKind::Phone;
  // The string covers both kinds of device, so the other one's place is passed on as the account
  // has it.
  const HudItemPlace* kept = AccountsPlace(NameOn(other, hudItemName));
  return Record(NameOn(Device::kind, hudItemName), place) +
         (kept ? Record(NameOn(other, hudItemName), *kept) : "");
}

Vector2 CustomizableHUDItem::Anchor() const {
  const Panel& panel = Panel::Of(Object());
  const Vector2 room = panel.Outer()->Extent();
  if (room.x <= 0 || room.y <= 0) return place.anchor;
  if (IsMoved())
    return {panel.anchorLow.x + panel.position.x / room.x, panel.anchorLow.y + panel.position.y / room.y};
  // An unmoved part may hang by any anchors and pivot, so its middle is measured from the pixels
  // it covers.
  const Vector2 middle = panel.Outer()->ToLocal(panel.OnScreen().Middle());
  return {middle.x / room.x, middle.y / room.y};
}

void CustomizableHUDItem::Apply() {
  Panel& panel = Panel::Of(Object());
  const Vector2 anchor{Clamp01(place.anchor.x), Clamp01(place.anchor.y)};
  panel.anchorLow = IsMoved() ? anchor : original->anchorLow;
  panel.anchorHigh = IsMoved() ? anchor : original->anchorHigh;
  panel.pivot = IsMoved() ? Vector2{0.5f, 0.5f} : original->pivot;
  panel.position = IsMoved() ? Vector2{} : original->position;
  // The saved scale multiplies the original one: 2 is held to 1.6 times, and an unset 0 counts as
  // 1.
  panel.scale = original->scale * Clamp(Scale(), LowestScale, HighestScale);
}

void CustomizableHUDItem::LateUpdate() {
  if (!IsMoved()) return;
  Panel& panel = Panel::Of(Object());
  const Vector2 room = panel.Outer()->Extent();
  const auto shift = [](float share, float size, float whole) {
    // A part larger than the room counts as just as large, so both limits of the clamp meet and it
    // stands centred.
    const float half = std::min(size, whole) / 2, middle = share * whole;
    return Clamp(middle, half, whole - half) - middle;
  };
  panel.position = {shift(panel.anchorLow.x, panel.size.x * panel.scale.x, room.x),
                    shift(panel.anchorLow.y, panel.size.y * panel.scale.y, room.y)};
}

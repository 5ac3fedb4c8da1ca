// Parts that lie about: the names of those in view, and the offer of the one in reach.
#include "addons/mine.h"
#include "assembly/customized_part.h"
#include "catalogue/weapon.h"
#include "core/colors.h"
#include "device/device.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "hud/markers/widget_pool.h"
#include "hud/markers/world_screen_item.h"
#include "items/item_pickup.h"
#include "items/robot_items.h"
#include "language/language_manager.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "widgets/image.h"
#include "widgets/label.h"

// Names a part that lies about, or shows a mark in place of the name if it is a mine. Labels are
// pooled, so one label may pass from one item to another.
class ItemLabel : public Component {
  MEMBERS(ItemLabel);
  FIELD(Ref<WorldScreenItem>, item);
  FIELD(Ref<Label>, nameText);
  FIELD(Ref<Image>, mineMark);

  void Show(const DroppedItem& shown) {
    item->targetPos = shown.Object().Position() + Up * 1.5f;
    const Mine* mine = shown.Object().Find<Mine>();
    mineMark->Object().SetActive(mine);
    const PlayerCustomizable* named = mine ? nullptr : shown.customizable;
    // Translating waits for another part to come up. A mine counts as no part, which clears the
    // name that the label had before.
    if (part.Changes(named)) nameText->Say(named ? named->name : "");
    if (mine && mine->owner) mineMark->color = ColorOf(*mine->owner);
  }

 private:
  Shown<const PlayerCustomizable*> part;
};
COMPONENT(ItemLabel);

// Gathers the items worth naming afresh on every placing, sorts them by distance from the eye and
// gives labels to the nearest. An item must want a label, fit the local robot and lie ahead.
class ItemLabels : public OverView {
  MEMBERS(ItemLabels);
  FIELD(Asset<Template>, layout);

 protected:
  void Created() override {
    OverView::Created();
    labels.Use(layout, Object(), 6);
  }

  void Place(const HudView& view) override {
    constexpr size_t MostLabels = 12;
    const auto distance = [&](const DroppedItem* item) {
      return Distance(item->Object().Position(), view.eye.pose.position);
    };
    // The list is a member so that its memory is used again from frame to frame.
    named.clear();
    if (ItemPickup::Instance)
      for (const DroppedItem* item : ItemPickup::Instance->droppedItems)
        if (item->ShowsLabel() && CanFit(view.local, *item->customizable) &&
            view.IsAhead(item->Object().Position()))
          named.push_back(item);
    std::ranges::sort(named, {}, distance);  // where two names would overlap, the nearer one shows
    // Cutting after the sort drops the farthest: of 20 items the nearest 12 stay. The minimum
    // matters when there are fewer, since resizing 5 to 12 would add null pointers.
    named.resize(std::min(named.size(), MostLabels));
    for (size_t i = 0; i < named.size(); i++) labels.Show(i).Show(*named[i]);
    labels.HideFrom(named.size());
  }

 private:
  std::vector<const DroppedItem*> named;
  WidgetPool<ItemLabel> labels;
};
COMPONENT(ItemLabels);

// Offers the closest item that ItemPickup has found, and passes a press of the button back to it.
// The button follows the item every frame, but picture and words are made just when the item
// changes.
class ItemPrompt : public Component {
  MEMBERS(ItemPrompt);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<SceneObject>, itemPickupButton);
  FIELD(Ref<Image>, itemPickupImage);
  FIELD(Ref<Label>, itemPickupText);

  void PickupItem() {
    if (ItemPickup::Instance) ItemPickup::Instance->PickupItem();
  }
  OPERATION(PickupItem)

 private:
  Shown<const DroppedItem*> shown;

  void LateUpdate() override {
    const DroppedItem* item = ItemPickup::Instance ? ItemPickup::Instance->closestItem.Get() : nullptr;
    itemPickupButton->SetActive(item != nullptr);
    // The change is asked about first, so that having no item is remembered too. An item that goes
    // out of reach and comes back is then written anew.
    if (shown.Changes(item) && item) ShowItem(*item);
  }

  void ShowItem(const DroppedItem& item) {
    const PlayerCustomizable& part = *item.customizable;
    const bool isGun = part.customizationType == CustomizationType::Weapon;
    // The cast rests on the customization type, so a part of type Weapon has to be a Weapon.
    itemPickupImage->picture = isGun ? static_cast<const Weapon&>(part).sprite : part.icon;
    const std::string name = Translate(part.name);
    const std::string marked =
        Text("<color=#", Colors::RGBToHex(Colors::Current().enemyColor), ">", name, "</color>");
    // Guns and addons have their name in the enemy colour, other parts have it plain. The name is
    // translated before the colour tags go round it, as the tagged text would not be found.
    itemPickupText->text = Translate(WordsFor(item), isGun || IsAddon(part) ? marked : name);
  }

  static bool IsAddon(const PlayerCustomizable& part) {
    return part.customizationType == CustomizationType::Addon;
  }

  // Picks the words by kind of part and, for addons, by the slot it would go to. The key is named
  // on desktops alone.
  static const char* WordsFor(const DroppedItem& item) {
    const bool hasKeys = Device::kind == DeviceKind::Desktop;
    if (item.customizable->customizationType == CustomizationType::Weapon)
      return hasKeys ? "[G] Attach Weapon: [x]" : "Equip weapon: [x]";
    if (!IsAddon(*item.customizable)) return hasKeys ? "Press G for: [x]" : "Pick up: [x]";
    const CustomizedPart* slot =
        Player::LocalPlayer->Object().Find<RobotItems>()->SlotFor(*item.customizable, item.slotNumber);
    // Slot 0 is the front. Another number, or no slot at all, gives the words for the back.
    if (slot && slot->slotNumber == 0)
      return hasKeys ? "[G] Equip Front Addon: [x]" : "Equip Front Addon: [x]";
    return hasKeys ? "[G] Equip Back Addon: [x]" : "Equip Back Addon: [x]";
  }
};
COMPONENT(ItemPrompt);

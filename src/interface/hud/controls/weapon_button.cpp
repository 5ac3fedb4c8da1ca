// The gun in hand and its ammunition. A tap reloads it, and a swipe takes the next.
#include "base/clock.h"
#include "catalogue/weapon.h"
#include "core/math_utils.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "input/pilot.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "picture/display.h"
#include "robot/player.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/car_gun.h"
#include "widgets/bar_gauge.h"
#include "widgets/image.h"
#include "widgets/label.h"
#include "widgets/pointer.h"

// One gun of the row that slides through the button.
class WeaponItem : public Component {
  MEMBERS(WeaponItem);
  FIELD(Ref<Image>, picture);
  FIELD(Ref<Label>, name);
  FIELD(Ref<SceneObject>, reloadMark);

  void Show(const CarGun& gun, float offset) {
    // Picture and name are set only when the slot gets another gun, though Show runs every frame.
    if (weapon.Changes(gun.weapon)) {
      picture->picture = gun.weapon->sprite;
      name->Say(gun.weapon->name);
    }
    // Outside the check above, since recharging starts and ends without a change of gun. A gun
    // without a sprite shows no picture at all.
    picture->SetEnabled(!gun.recharging && !picture->picture.empty());
    reloadMark->SetActive(gun.recharging);
    Object().Find<Panel>()->position.x = offset;
  }

 private:
  Shown<const Weapon*> weapon;
};
COMPONENT(WeaponItem);

// Touches change the gun through the Pilot or reload it through the robot, and nothing is drawn at
// that moment. LateUpdate reads the robot's state afresh each frame, so a switch made by other
// means slides through the button just the same.
class WeaponButton : public PointerListener {
  MEMBERS(WeaponButton);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(std::vector<Ref<WeaponItem>>, items);  // by slot
  FIELD(float, xSize) = 218;                   // from one to the next
  FIELD(Ref<Label>, weaponShotsText);
  FIELD(Ref<BarGauge>, weaponShotsFill);
  FIELD(std::vector<Ref<Image>>, dots);        // the same
  FIELD(std::vector<Ref<SceneObject>>, keys);  // the same
  FIELD(Ref<PanelGroup>, swipeHint);

  Dragging Drags() const override { return Dragging::AtOnce; }
  // Each press may switch guns once, however far the finger then goes.
  void Pressed(const PointerMove&) override { hasSwitched = false; }

  void Dragged(const PointerMove& move) override {
    const float way = move.place.x - move.start.x;
    // The way is measured from where the press began. On a screen 2000 pixels wide it must exceed
    // 70 pixels to either side.
    if (hasSwitched || !Player::LocalPlayer || std::abs(way) <= SwipeShare * Display::Size().x) return;
    hasSwitched = true;
    // The row follows the finger: a swipe to the right brings the gun before this one, a swipe to
    // the left the one after.
    const int step = way > 0 ? -1 : 1, count = GunsOf(*Player::LocalPlayer);
    // The index wraps at both ends. With three guns, slot 2 and a step of 1 give 3, which becomes
    // slot 0.
    Pilot::Current().EquipWeapon(WrapValue(Player::LocalPlayer->activeCarGunIndex + step, 0, count), false,
                                 step);
  }

  void Released(const PointerMove& move) override {
    // The limit is below that of a swipe: on a screen 2000 pixels wide, 30 pixels are a tap, while
    // a finger that goes 50 and lets go neither reloads nor switches.
    const bool isTap = Length(move.place - move.start) < TapShare * Display::Size().x;
    if (isTap && Player::LocalPlayer && Player::LocalPlayer->IsAlive()) Player::LocalPlayer->RechargeWeapon();
  }

 private:
  static constexpr float SwipeShare = 0.035f, TapShare = 0.02f;  // of the screen's width
  bool hasSwitched = false;
  Shown<const Weapon*> measured;

  // At least 1, even if no gun is enabled, so that wrapping an index never gets an empty range.
  static int GunsOf(const Player& robot) {
    return std::max(
        1, int(std::ranges::count_if(robot.carGuns, [](const CarGun* gun) { return gun->enabledForUse; })));
  }

  void LateUpdate() override {
    const Player* robot = Player::LocalPlayer;
    const CarGun* gun = robot ? robot->ActiveCarGun() : nullptr;
    if (!gun) return;
    ShowGuns(*robot);
    ShowAmmunition(*gun);
    ShowSlots(*robot);
  }

  void ShowGuns(const Player& robot) {
    const GameGraphicsSettings& look = GameSettings::Graphics();
    const float elapsed =
        ShareOfMost(Clock::Since(robot.timeLastSwitchedWeapons), look.switchWeaponUIAnimationTime);
    // Starts at the full step when guns are switched and shrinks to 0 as the curve reaches 1. With
    // a direction of 1 and 218 between guns, the new gun slides from 218 to 0 while the one that
    // leaves goes from 0 to -218.
    const float missing = float(robot.switchWeaponDirection) * (1 - look.sCurve.At(elapsed));
    // Slots that lack either an item or a gun are left alone.
    const int active = robot.activeCarGunIndex,
              count = std::min(std::ssize(items), std::ssize(robot.carGuns));
    for (int slot = 0; slot < count; slot++) {
      // With three slots and slot 2 active, slot 2 is in the middle, slot 0 comes next on the
      // right and slot 1 waits on the left.
      const int place = slot == active ? 0 : slot == WrapValue(active + 1, 0, count) ? 1 : -1;
      // With two guns, the empty slot shows the one that leaves or comes round the end of the row.
      const int shown = robot.carGuns[slot]->enabledForUse ? slot : active == 0 ? 1 : 0;
      items[slot]->Show(*robot.carGuns[shown], xSize * (float(place) + missing));
    }
  }

  // A gun that overheats has no magazine: its bar is what it can still fire before that.
  void ShowAmmunition(const CarGun& gun) {
    static const std::string endless = "<size=80>∞";
    const int shots = gun.shotsRemainingInCharge;
    const bool overheats = !gun.weapon->usesReload();
    const bool countsShots = !IsEndless(gun);
    weaponShotsText->text = countsShots ? Text(shots) : endless;
    // Only a gun that neither runs out nor overheats has no bar.
    weaponShotsFill->Object().SetActive(countsShots || overheats);
    // Asked before recharging, so heat decides the bar of such a gun in either case. A heat of 3
    // where 10 is the limit leaves it 0.7 full.
    if (overheats)
      weaponShotsFill->share = 1 - ShareOfMost(gun.currentOverheatValueSmooth, gun.ShotsBeforeOverheat());
    else if (gun.recharging)
      weaponShotsFill->share = gun.RechargeShare();
    else
      weaponShotsFill->share = ShareOfMost(float(shots), float(gun.ShotsPerCharge()));
    // Comes after the new share is set. The difference between two guns' bars is not ammunition
    // that was spent.
    if (measured.Changes(gun.weapon)) weaponShotsFill->SkipLoss();
  }

  void ShowSlots(const Player& robot) {
    static const Tint active("text"), other("text 0.3");
    const int count = GunsOf(robot);
    // Dots and keys go by the same slot, so there must be at least as many keys as dots.
    for (int slot = 0; slot < std::ssize(dots); slot++) {
      dots[slot]->Object().SetActive(slot < count);
      dots[slot]->color = slot == robot.activeCarGunIndex ? active : other;
      keys[slot]->SetActive(slot < count);
    }
    swipeHint->alpha = count > 1 ? 1 : 0;
  }
};
COMPONENT(WeaponButton);

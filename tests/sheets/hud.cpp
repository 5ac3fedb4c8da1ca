// Each screen of the HUD, in several windows and languages.
#include "base/text.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "catalogue/weapon.h"
#include "core/ui_settings.h"
#include "environment/map_scene.h"
#include "input/pilot.h"
#include "items/item_pickup.h"
#include "match/modes/flag/ctf_flag.h"
#include "picture/display.h"
#include "sheets/sheet.h"
#include "support/hud_tour.h"
#include "support/staging.h"
#include "weapons/guns/car_gun.h"

namespace {
// Tiny between pictures, which saves most of the time.
class Shoot {
 public:
  // The display has to exist at its small size before the match starts, which the order of the
  // members ensures.
  Shoot(std::string name, Vector2 size, const DirectStart& start, DeviceKind device = DeviceKind::Desktop,
        const std::string& language = "")
      : name(std::move(name)),
        size(size),
        display(int(Tiny().x), int(Tiny().y)),
        match(start, device, language) {
    match.frameTime = 0.1f;
  }

  void Tour() {
    TourHUD(match, [this](const std::string& screen) { Take(screen); });
  }

  // Goes through the states of the crosshair in one match. What a picture switches on is switched
  // off again before the next, or it would show there too.
  void Crosshairs() {
    Player& me = match.Deploy();
    Player& enemy = HUDMatch::Other(false);
    PutOnGround(me, MapScene::Current()->Places().points[0].place + Forward * 10, 60);
    match.Run(0.1f);
    PutAhead(enemy, 0, 45, 130);
    TakeGun(match, WeaponType::MachineGun);
    AimAt(match, enemy.centerPosition);
    // With one shot left the charge isn't full, so recharging has something to do while the
    // picture is taken.
    me.ActiveCarGun()->shotsRemainingInCharge = 1;
    me.RechargeWeapon();
    match.Run(0.6f);
    Take("reload");
    Pilot::Current().EquipWeapon(1, false, 1);
    // One frame of 0.1 s instead of the usual three, to catch the guns while they change.
    Take("switch", 0.1f);
    Pilot::Current().EquipWeapon(0, false, 1);
    UISettings::Set("FPS_MODE", true);
    match.Run(1);
    Take("first_person");
    UISettings::Set("FPS_MODE", false);
    match.Run(1);
    // Two above the centre of the enemy, so the zoomed picture isn't aimed straight at it.
    AimAt(match, enemy.centerPosition + Up * 2);
    Pilot::Current().ToggleAiming();
    Pilot::Current().aimZoom = 0.5f;
    match.Run(1);
    Take("zoomed");
    Pilot::Current().ToggleAiming();
    match.Run(1);
    // The wall has to go before Sights, or it would stand between the robot and its target.
    SceneObject& wall = PutWallBefore(me);
    match.Run(0.5f);
    Take("blocked");
    wall.Discard();
    Sights(enemy);
  }

  void FindPart() {
    const Player& me = match.Deploy();
    match.Run(6);  // until the rest is spread over the map
    ItemPickup& items = *ItemPickup::Instance;
    // Given in the robot's own space, so the part lies 3 ahead and 2.5 to the side wherever the
    // robot came in.
    items.SpawnItem({.part = PlayerCustomizables::Get(WeaponType::Minigun),
                     .position = me.Object().ToWorld({2.5f, 1, 3}),
                     .uniqueID = ItemPickup::GenerateRandomID()});
    match.Run(2);
    Take("part_offered");
    items.PickupItem();
    Take("part_attached");
  }

  void CarryFlag() {
    Player& me = match.Deploy();
    PutOnGround(me, CTFFlag::Instance->Object().Position(), 200);
    match.Run(2);
    Take("flag_carried");
  }

 private:
  std::string name;
  Vector2 size;
  TestDisplay display;
  HUDMatch match;

  // Keeps the proportions at a height of 90: 1280 by 720 becomes 160 by 90, and 3840 by 1080
  // becomes 320 by 90. The constructor calls it for the display, so size must stay declared before
  // display.
  Vector2 Tiny() const { return size * (90 / size.y); }

  // The match runs at full size for the given time, three frames by default, so that the HUD has
  // adapted before the picture is saved.
  void Take(const std::string& screen, float seconds = 0.3f) {
    Display::Resize(int(size.x), int(size.y));
    match.Run(seconds);
    Display::SavePicture(SheetFile(Text(name, "_", screen, ".png")));
    Display::Resize(int(Tiny().x), int(Tiny().y));
    for (int frame = 0; frame < 2; frame++) FeedFrame({});  // the chat follows the page around it
  }

  void Sights(const Player& target) {
    TakeGun(match, WeaponType::Sniper);
    AimAt(match, target.centerPosition);
    Pilot::Current().ToggleAiming();
    // Counts through the numbers of the sights, so those from Sniper to Sniper16X must follow one
    // another without gaps. Aiming stays on at the end, which is why Crosshairs calls this last.
    for (int sight = int(SightType::Sniper); sight <= int(SightType::Sniper16X); sight++) {
      SavedLoadout::SaveAsSelected(*PlayerCustomizables::GetCustomization(
                                       CustomizationType::Weapon, int(WeaponCustomizationType::Sight), sight),
                                   PlayerCustomizables::Get(WeaponType::Sniper));
      match.Run(1);
      Take(Text("sight_", NameOf(SightType(sight))));
    }
  }
};
}  // namespace

SHEET(hud_pictures) {
  Shoot("desktop", {1280, 720}, {.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 9}).Tour();
}

SHEET(phone_hud_pictures) {
  Shoot("phone", {800, 450}, {.map = "NEWMARS", .gamemode = Gamemode::Elimination, .bots = 7},
        DeviceKind::Phone, "german")
      .Tour();
}

SHEET(wide_hud_pictures) {
  Shoot("wide", {3840, 1080}, {.map = "NEWMARS", .gamemode = Gamemode::FFA, .bots = 13}, DeviceKind::Desktop,
        "russian")
      .Tour();
}

SHEET(crosshair_pictures) {
  Shoot("aim", {1280, 720}, {.map = "NEWMARS", .bots = 1}).Crosshairs();
}

// Each Shoot lives until the end of its statement, so the first match is gone before the second
// begins.
SHEET(objective_pictures) {
  Shoot("royale", {1280, 720}, {.map = "Leviathan", .gamemode = Gamemode::BattleRoyale, .bots = 1})
      .FindPart();
  Shoot("ctf", {1280, 720}, {.map = "NEWMARS", .gamemode = Gamemode::CTF, .bots = 1}).CarryFlag();
}

// What the HUD costs in a full match. With PICTURES=folder, the others draw each of its screens.
#include "hud/hud.h"

#include <cstdio>
#include <cstdlib>

#include "base/text.h"
#include "benchmarks/benchmark.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "catalogue/weapon.h"
#include "core/ui_settings.h"
#include "environment/map_scene.h"
#include "input/pilot.h"
#include "picture/display.h"
#include "support/hud_tour.h"
#include "support/pictures.h"
#include "support/staging.h"
#include "weapons/guns/car_gun.h"

namespace {
// In turns, so that both meet the same match on the same busy machine.
double MillisecondsForHUD(EmptyGame& game) {
  constexpr int Turns = 12, Frames = 15;
  double least[2] = {1e9, 1e9};
  for (int turn = 0; turn < Turns; turn++)
    for (const bool isShown : {false, true}) {
      HUD::Instance->Object().SetActive(isShown);
      least[isShown] =
          std::min(least[isShown], LeastMilliseconds(2, [&] { game.Run(Frames * game.frameTime); }));
    }
  return (least[true] - least[false]) / Frames;
}

// Tiny between pictures, which saves most of the time.
class Shoot {
 public:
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

  void Crosshairs() {
    Player& me = match.Deploy();
    Player& enemy = HUDMatch::Other(false);
    PutOnGround(me, MapScene::Current()->Places().points[0].place + Forward * 10, 60);
    match.Run(0.1f);
    PutAhead(enemy, 0, 45, 130);
    TakeGun(match, WeaponType::MachineGun);
    AimAt(match, enemy.centerPosition);
    me.ActiveCarGun()->shotsRemainingInCharge = 1;
    me.RechargeWeapon();
    match.Run(0.6f);
    Take("reload");
    Pilot::Current().EquipWeapon(1, false, 1);
    Take("switch", 0.1f);
    Pilot::Current().EquipWeapon(0, false, 1);
    UISettings::Set("FPS_MODE", true);
    match.Run(1);
    Take("first_person");
    UISettings::Set("FPS_MODE", false);
    match.Run(1);
    AimAt(match, enemy.centerPosition + Up * 2);
    SceneObject& wall = PutWallBefore(me);
    match.Run(0.5f);
    Take("blocked");
    wall.Discard();
    Sights(enemy);
  }

 private:
  std::string name;
  Vector2 size;
  TestDisplay display;
  HUDMatch match;

  Vector2 Tiny() const { return size * (90 / size.y); }

  void Take(const std::string& screen, float seconds = 0.3f) {
    Display::Resize(int(size.x), int(size.y));
    match.Run(seconds);
    Display::SavePicture(Text(std::getenv("PICTURES"), "/", name, "_", screen, ".png"));
    Display::Resize(int(Tiny().x), int(Tiny().y));
    FeedFrame({});
  }

  void Sights(const Player& target) {
    TakeGun(match, WeaponType::Sniper);
    AimAt(match, target.centerPosition);
    Pilot::Current().ToggleAiming();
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

BENCHMARK(hud) {
  HUDMatch match({.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 19});
  // Deploy would wait for ever for robots that came down on top of others.
  for (Player* robot : NetworkManager::Players()) robot->RequestRespawnToMasterClient(-1);
  match.Run(20);
  if (HUD::Instance->Stage() != HUDStage::Driving) std::printf("the own robot is not being driven\n");
  std::printf("sections and layout in a match of 20, undrawn: %.3f ms a frame", MillisecondsForHUD(match));
  Strike(Key::Tab);
  std::printf(", %.3f with the scores open\n", MillisecondsForHUD(match));
}

BENCHMARK(hud_pictures) {
  if (!std::getenv("PICTURES")) return;
  Shoot("desktop", {1280, 720}, {.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 9}).Tour();
}

BENCHMARK(phone_hud_pictures) {
  if (!std::getenv("PICTURES")) return;
  Shoot("phone", {800, 450}, {.map = "NEWMARS", .gamemode = Gamemode::Elimination, .bots = 7},
        DeviceKind::Phone, "german")
      .Tour();
}

BENCHMARK(wide_hud_pictures) {
  if (!std::getenv("PICTURES")) return;
  Shoot("wide", {3840, 1080}, {.map = "NEWMARS", .gamemode = Gamemode::FFA, .bots = 13}, DeviceKind::Desktop,
        "russian")
      .Tour();
}

BENCHMARK(crosshair_pictures) {
  if (std::getenv("PICTURES")) Shoot("aim", {1280, 720}, {.map = "NEWMARS", .bots = 1}).Crosshairs();
}

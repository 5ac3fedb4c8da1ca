// What all that is drawn over the view costs in a brawl of 20. With PICTURES=folder, over_view_pictures draws
// moments of one.
#include <cstdio>
#include <cstdlib>

#include "assembly/player_customization.h"
#include "base/text.h"
#include "benchmarks/benchmark.h"
#include "benchmarks/frame_cost.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "hud/hud.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "match/modes/conquest/conquest_point.h"
#include "match/zones.h"
#include "picture/display.h"
#include "picture/quality.h"
#include "picture/render/renderer.h"
#include "support/pictures.h"
#include "support/staging.h"
#include "support/test_fight.h"
#include "weapons/guns/car_gun.h"
#include "widgets/canvas.h"
#include "widgets/draw/interface_painter.h"

namespace {
constexpr Vector2 Tiny{160, 90};  // between pictures, which saves most of the time

class Brawl {
 public:
  Brawl(Vector2 size, DeviceKind device, int bots)
      : size(size), match({.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = bots}, device) {
    Display::Resize(int(Tiny.y * size.x / size.y), int(Tiny.y));
    match.frameTime = 0.05f;
    match.Deploy();
    EndProtection(match);
    const auto& points = MatchManager::Instance->conquestPoints;
    points[1]->Take({0, HumanTeam});
    points[2]->Take({0, HumanTeam});
    points[4]->Take({1, AlienTeam});
    const Vector3 here = points[0]->offlinePlayerTarget;
    PutOnGround(Me(), here, HeadingOf(Along(points[2]->Object().Position() - here)));
    match.Run(0.1f);
    int place = 0;
    for (Player* robot : NetworkManager::Players())
      if (!robot->isMine) {
        PutAhead(*robot, float(place * 37 % 80 - 40), float(24 + place * 3), 130);
        place++;
      }
    PutAhead(Enemy(), 3, 32, 150);
    HUDMatch::Other(true).killstreak = 7;
    match.Run(1);
    AimAt(match, Enemy().centerPosition);
  }

  static Player& Me() { return *Player::LocalPlayer; }
  static Player& Enemy(int number = 0) { return HUDMatch::Other(false, number); }

  void Fight() {
    Destroy(Enemy(1), HUDMatch::Other(true), WeaponType::Sniper);
    Destroy(Enemy(2), Me());
    match.Run(1.2f);
    Me().GotHit(Enemy(3), HitOn(Me(), WeaponType::None, Me().maxShieldCached + Me().maxHealthCached / 4));
    match.Run(0.2f);
    Enemy().GotHit(Me(), HitOn(Enemy(), WeaponType::MachineGun));
  }

  void Take(const std::string& file) {
    const Vector2 before = Display::Size();
    Enlarge();
    Display::SavePicture(file);
    Display::Resize(int(before.x), int(before.y));
  }

  void Enlarge() {
    Display::Resize(int(size.x), int(size.y));
    match.Run(0.1f);
  }

  // Everybody at an enemy and without a pause, with guns of many kinds. Nobody dies of it.
  void OpenFire() {
    using enum WeaponType;
    constexpr WeaponType Guns[]{MachineGun, PlasmaRifle, Shotgun, Minigun, RPG,
                                Spre4d,     MultiRocket, MG44,    Doom};
    for (int number = 0; Player * robot : NetworkManager::Players())
      if (!robot->isMine)
        robot->playerCustomization->SetCustomization(
            PlayerCustomizables::Get(Guns[number++ % std::size(Guns)]), 0);
    Pilot::Current().SetShooting(true);
    match.beforeFrame = [] {
      for (int number = 0; Player * robot : NetworkManager::Players()) {
        if (!robot->IsAlive()) continue;
        robot->health = robot->maxHealthCached = 1e5f;
        robot->ActiveCarGun()->RechargeNow();
        robot->ActiveCarGun()->currentOverheatValue = 0;
        if (robot->isMine) continue;
        robot->gunTarget = robot->enemyList[number++ % robot->enemyList.size()]->centerPosition;
        robot->gunEulerAngles = EulerOf(Along(robot->gunTarget - robot->centerPosition));
        robot->shooting = true;
      }
    };
    match.Run(2);
  }

  void RunFrame() { match.Run(match.frameTime = 1 / 30.f); }

  void TakeAll(const std::string& prefix) {
    Take(prefix + "driving.png");
    Fight();
    Take(prefix + "fight.png");
    Pilot::Current().SetShooting(true);
    Zones::Instance->outOfBoundsList.push_back({Box::Around(Me().centerPosition, {30, 30, 30})});
    Enemy(3).ActiveCarGun()->SetWeaponType(WeaponType::RPG11);
    Enemy(3).playerLockingOnto = Me();
    AimAt(match, Enemy().centerPosition + Up * 4);
    match.Run(0.8f);
    Take(prefix + "alerts.png");
    Pilot::Current().SetShooting(false);
    Zones::Instance->outOfBoundsList.pop_back();
    Enemy(3).playerLockingOnto = nullptr;
    Me().SetMaxHealth();
    Me().playerCustomization->SetCustomization(PlayerCustomizables::Get(WeaponType::Sniper), 0);
    match.Run(1);
    AimAt(match, Enemy().centerPosition);
    Pilot::Current().ToggleAiming();
    match.Run(2);
    Take(prefix + "aiming.png");
    match.End(Me().team);
    match.Run(9);
    Take(prefix + "roundup.png");
  }

 private:
  Vector2 size;
  HUDMatch match;
};

void TakePictures(Vector2 size, DeviceKind device, const std::string& prefix) {
  const TestDisplay display(int(Tiny.x), int(Tiny.y));
  Brawl(size, device, 9).TakeAll(prefix);
}

double EachOf(int times, const std::function<void()>& work) {
  return LeastMilliseconds(7,
                           [&] {
                             for (int i = 0; i < times; i++) work();
                           }) /
         times;
}
}  // namespace

BENCHMARK(over_view) {
  Brawl brawl({1280, 720}, DeviceKind::Desktop, 19);
  brawl.Fight();
  const TestDisplay display(1280, 720);  // only now, which spares drawing all that went before
  brawl.Enlarge();
  InterfacePainter painter;
  std::printf("  placing what lies over the view: %.3f ms\n",
              EachOf(50, [] { CarSmoothFollow::viewPlaced.Raise(); }));
  std::printf("  laying out the whole HUD: %.3f ms\n", EachOf(50, Canvas::LayOutAll));
  const double painting = EachOf(50, [&] { painter.PaintAllShown(); });
  std::printf("  painting it as %zu triangles in %zu draw calls: %.3f ms\n", painter.indices.size() / 3,
              painter.batches.size(), painting);

  const auto drawing = [] {
    return EachOf(10, [] {
      Display::drawingInterface.Raise();
      Renderer::WaitForCard();
    });
  };
  Display::SavePicture(BuiltPath("pictures/over_view.png"));
  const double hurt = drawing();
  CarSmoothFollow::dirtThrown.Raise(3, 1);
  brawl.RunFrame();
  Display::SavePicture(BuiltPath("pictures/over_view_dirty.png"));
  const double dirty = drawing();
  HUD::Instance->Object().SetActive(false);
  Canvas::LayOutAll();
  const double without = drawing();
  std::printf("  drawing it at 1280 x 720 with the red rim, and all that the driver does: %.2f ms\n",
              hurt - without);
  std::printf("  and with dirt on the lens: %.2f ms\n", dirty - without);
}

// Whole frames, with the rules and the HUD, while all twenty fire. The first slow ones are
// shaders that were made too late.
BENCHMARK(fight_picture) {
  constexpr int Frames = 90;
  Brawl brawl({1280, 720}, DeviceKind::Desktop, 19);
  brawl.OpenFire();
  DrawOnAllCores();
  const TestDisplay display(1280, 720);
  Quality::current = Quality::Of(QualityLevel::Low);
  Display::WarmUp();
  std::printf("  warming up: %s\n", FrameCost::Of([&] { brawl.Enlarge(); }).Told().c_str());
  int shots = 0;
  const Trackable listener;
  CarGun::fired.Subscribe(listener, [&](const CarGun&, const GunShot&) { shots++; });
  std::vector<FrameCost> frames;
  for (int frame = 0; frame < Frames; frame++) {
    if (frame == Frames / 3) {
      Brawl::Enemy().health = 1;
      Destroy(Brawl::Enemy(), Brawl::Me());
    }
    frames.push_back(FrameCost::Of([&] {
      brawl.RunFrame();
      Renderer::WaitForCard();
    }));
    if (frame == Frames / 2) Display::SavePicture(BuiltPath("pictures/fight.png"));
  }
  std::ranges::sort(frames, {}, &FrameCost::wall);
  std::printf("  %d shots in %d frames\n", shots, Frames);
  std::printf("  the middle frame: %s\n", frames[Frames / 2].Told().c_str());
  std::printf("  nine in ten are under: %s\n", frames[Frames * 9 / 10].Told().c_str());
  std::printf("  the worst: %s\n", frames.back().Told().c_str());
  PrintPasses(15);
}

BENCHMARK(over_view_pictures) {
  const char* folder = std::getenv("PICTURES");
  if (!folder) return;
  TakePictures({1280, 720}, DeviceKind::Desktop, Text(folder, "/desktop_"));
  TakePictures({800, 450}, DeviceKind::Phone, Text(folder, "/phone_"));
}

// How robots look when chance puts them together, and their parts.
#include "support/drawn_robots.h"

#include "assembly/player_customization.h"
#include "assembly/shape_icon.h"
#include "base/text.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "picture/display.h"
#include "picture/quality.h"
#include "sheets/sheet.h"
#include "support/robot_studio.h"
#include "support/staging.h"
#include "support/test_fight.h"
#include "support/test_robots.h"
#include "weapons/guns/car_gun.h"

// Makes contact sheets of robots, their parts and their guns. The drivers' views come from a real
// match, in which one robot is refitted again and again, and are cropped to the part of the screen
// where it is seen. The other sheets use a studio, or the parts' icons directly. In the studio a
// hook that runs before each frame holds a robot in the wanted state until its picture is taken.
static Snapshot LowerMiddle(const Snapshot& screen) {
  Snapshot part{screen.width * 3 / 8, screen.height * 5 / 8, {}};
  // Pixels are appended row by row, so y has to be the outer loop. A screen of 1280 by 720 gives
  // 480 by 450, from column 400 and row 270 on.
  for (int y = 0; y < part.height; y++)
    for (int x = 0; x < part.width; x++)
      part.pixels.push_back(screen.At(x + (screen.width - part.width) / 2, y));
  return part;
}

// Forty robots in a match, as their driver sees them; every other pair on Low, every third looks aside.
SHEET(drivers_views) {
  constexpr int Width = 1280, Height = 720, Shrunk = 16, Sheets = 5, OnSheet = 8;
  HUDMatch match({.map = "NEWMARS", .gamemode = Gamemode::TeamDeathmatch, .bots = 0});
  match.frameTime = .1f;
  match.Deploy();
  EndProtection(match);
  Player& me = *Player::LocalPlayer;
  // Only 80 by 45 while the match runs; the full size is set just for the drawing, which keeps
  // forty robots affordable.
  const TestDisplay display(Width / Shrunk, Height / Shrunk);
  match.Run(3);
  std::vector<Snapshot> views;
  for (const RobotParts& parts : RobotsOfBots(Sheets * OnSheet)) {
    me.playerCustomization->Fit(parts);
    PutOnGround(me, {-150, 0, -64}, 90);
    match.Run(.8f);
    // Views 0, 3, 6 and so on aim to the right and behind, the others nearly straight ahead.
    AimAt(match, me.Object().ToWorld(views.size() % 3 ? Vector3{12, 0, 60} : Vector3{60, 0, -30}));
    match.Run(.7f);
    Display::Resize(Width, Height);
    // Dividing by two first makes pairs: views 0 and 1 are High, 2 and 3 Low, 4 and 5 High again.
    Quality::current = Quality::Of(views.size() / 2 % 2 ? QualityLevel::Low : QualityLevel::High);
    // No frame runs between the change of size and the drawing, so culling is asked for by hand.
    Display::Cull();
    Display::Draw();
    views.push_back(LowerMiddle(Display::Read()));
    Display::Resize(Width / Shrunk, Height / Shrunk);
  }
  // Sheet 2, for example, takes views 16 to 23, so the loop above must have delivered all forty.
  for (int sheet = 0; sheet < Sheets; sheet++)
    ContactSheet(std::span(views).subspan(sheet * OnSheet, OnSheet), 4)
        .Save(SheetFile(Text("drivers_views_", sheet, ".png")));
}

SHEET(part_icons) {
  using enum CustomizationType;
  // Replaces pixels with an alpha below 128, so the icons stand on an opaque card. Parts without
  // an icon are skipped and leave no gap in the sheet.
  constexpr Snapshot::Pixel Card{58, 64, 76, 255};
  const RobotStudio studio(IconWidth, IconHeight);
  std::vector<Snapshot> icons;
  for (const CustomizationType kind : {Body, Movement, Turret, Weapon, Addon})
    for (const PlayerCustomizable* part : PlayerCustomizables::All(kind))
      if (const Asset<Texture> icon = PartIcon(*part, HumanTeam))
        for (Snapshot::Pixel& pixel : icons.emplace_back(Snapshot::Of(*icon)).pixels)
          if (pixel.a < 128) pixel = Card;
  ContactSheet(icons, 10).Save(SheetFile("part_icons.png"));
}

// Close up: at rest, locking on, and while they reload.
SHEET(guided_launchers) {
  RobotStudio studio(480, 360);
  std::vector<Snapshot> pictures;
  Player& prey = PlaceRobot(Robots::Assault, {{30, 0, 30}});
  for (const PlayerCustomizable* part : PlayerCustomizables::All(CustomizationType::Weapon)) {
    const auto& weapon = static_cast<const Weapon&>(*part);
    if (!weapon.UsesGuidedBullets()) continue;
    Player& robot = studio.Stand({.weapons = {weapon.TypeOfWeapon}}, weapon.human ? HumanTeam : AlienTeam);
    CarGun& gun = *robot.ActiveCarGun();
    pictures.push_back(studio.CloseUp(*gun.Shape(), 35));
    // Set anew before each frame, so the lock lasts for the whole second.
    studio.game.beforeFrame = [&] { robot.playerLockingOnto = prey; };
    studio.game.Run(1);
    pictures.push_back(studio.CloseUp(*gun.Shape(), 35));
    // Takes the place of the locking hook, so from here on the lock is no longer renewed.
    studio.game.beforeFrame = [&] { gun.recharging = true; };
    studio.game.Run(studio.game.frameTime);
    pictures.push_back(studio.CloseUp(*gun.Shape(), 35));
    // The hook refers to variables of this round of the loop and must not outlive it.
    studio.game.beforeFrame = {};
  }
  // Three pictures are pushed per launcher, so each launcher fills one row.
  ContactSheet(pictures, 3).Save(SheetFile("guided_launchers.png"));
}

// How guns sit on their robots: aiming level and high, with one stowed, and fed from the deck.
SHEET(gun_mounts) {
  struct Mount {
    RobotParts parts;
    int team;
    // The target's height is in the robot's own space, while yaw turns the portrait.
    float targetHeight, yaw;
  };
  using enum WeaponType;
  const Mount mounts[] = {
      {{.bodyType = BodyType::ZovozeMini, .turretType = TurretType::ZovozeMini}, AlienTeam, 0, 35},
      {{.bodyType = BodyType::ZovozeMini, .turretType = TurretType::ZovozeMini}, AlienTeam, 25, 35},
      {{.bodyType = BodyType::MiniBot}, AlienTeam, 0, 35},
      {{.weapons = {HeavyMachineGun, HeavyMachineGun}}, HumanTeam, 0, 150},
      {{.weapons = {HeavyMachineGun, HeavyMachineGun}}, HumanTeam, 15, 215},
      {{.weapons = {Sniper, MachineGun}}, HumanTeam, 0, 10}};
  RobotStudio studio(640, 480);
  std::vector<Snapshot> pictures;
  for (const Mount& mount : mounts) {
    Player& robot = studio.Stand(mount.parts, mount.team);
    // Worked out before each frame from the robot's present pose. With a height of 25 at 30 ahead,
    // the target lies about 39 degrees up.
    studio.game.beforeFrame = [&] { robot.gunTarget = robot.Object().ToWorld({5, mount.targetHeight, 30}); };
    studio.game.Run(1.5f);
    pictures.push_back(studio.Portrait(mount.yaw, 14));
    studio.game.beforeFrame = {};
  }
  ContactSheet(pictures, 3).Save(SheetFile("gun_mounts.png"));
}

// The aliens' fleet after their victory, and a blade's stroke.
#include "assembly/player_customization.h"
#include "base/text.h"
#include "match/match_manager.h"
#include "picture/display.h"
#include "picture/quality.h"
#include "picture/visual.h"
#include "sheets/sheet.h"
#include "support/staging.h"
#include "support/test_fight.h"
#include "widgets/canvas.h"

SHEET(alien_fleet) {
  const TestDisplay display(1280, 720);
  HUDMatch match({.map = "NEWMARS", .gamemode = Gamemode::TeamDeathmatch, .bots = 1});
  match.Deploy();
  PutOnGround(*Player::LocalPlayer, {-35, 0, 32}, 90);
  match.Run(1);
  MatchManager::matchEnded.Raise({.winner = AlienTeam});
  for (const float yaw : {0, 90, 180, 270}) {
    AimAt(match, Player::LocalPlayer->centerPosition + About(Up, yaw) * Vector3{0, 600, 1000});
    match.Run(.5f);
    Quality::current = Quality::Of(QualityLevel::High);
    Canvas::LayOutAll();
    Display::Draw();
    Display::SavePicture(SheetFile(Text("fleet_", yaw, ".png")));
  }
}

SHEET(burning_fuel) {
  const TestDisplay display(1280, 720);
  HUDMatch match({.map = "NEWMARS", .gamemode = Gamemode::TeamDeathmatch, .bots = 1});
  match.Deploy();
  PutOnGround(*Player::LocalPlayer, {-36, 0, 44}, 126);
  AimAt(match, {-21, 2, 33});
  match.Run(1);
  Quality::current = Quality::Of(QualityLevel::High);
  Canvas::LayOutAll();
  Display::Draw();
  Display::SavePicture(SheetFile("burning_fuel.png"));
}

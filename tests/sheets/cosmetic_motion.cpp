// The aliens' fleet after their victory, and a blade's stroke.
#include "assembly/player_customization.h"
#include "base/text.h"
#include "catalogue/addon.h"
#include "catalogue/player_customizables.h"
#include "match/match_manager.h"
#include "physics/rigid_body.h"
#include "picture/display.h"
#include "picture/quality.h"
#include "picture/visual.h"
#include "room/players.h"
#include "sheets/sheet.h"
#include "support/staging.h"
#include "support/test_fight.h"
#include "widgets/canvas.h"

// Stages three scenes of moving decoration on NEWMARS and saves them as pictures: the sky after an
// alien victory, burning fuel, and two robots with ornaments. Each sheet builds its own display
// and match, deploys, places the robots and lets the match run before drawing. Quality is set
// after the last run and before the drawing, since running frames can change it.
SHEET(alien_fleet) {
  const TestDisplay display(1280, 720);
  HUDMatch match({.map = "NEWMARS", .gamemode = Gamemode::TeamDeathmatch, .bots = 1});
  match.Deploy();
  PutOnGround(*Player::LocalPlayer, {-35, 0, 32}, 90);
  match.Run(1);
  // Raised by hand, so the victory comes at once and no match has to be played out.
  MatchManager::matchEnded.Raise({.winner = AlienTeam});
  for (const float yaw : {0, 90, 180, 270}) {
    // Looks about 31 degrees up (600 over 1000) in four directions, a quarter turn apart.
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

// A jaw beside its prey, and an aerial on a robot that stops dead.
SHEET(moving_ornaments) {
  const TestDisplay display(1280, 720);
  HUDMatch match({.map = "NEWMARS", .gamemode = Gamemode::TeamDeathmatch, .bots = 2});
  match.Deploy();
  EndProtection(match);
  Player& me = *Player::LocalPlayer;
  PutOnGround(me, {-35, 0, 32}, 90);
  // Holds the two bots that the match was started with; both are used by index below.
  std::vector<Player*> others;
  for (Player* robot : Players::All())
    if (robot != &me) others.push_back(robot);
  others[0]->playerCustomization->SetCustomization(PlayerCustomizables::Get(AddonType::Jaw), 0);
  match.Run(.2f);
  PutAhead(*others[0], 0, 9, 90);
  PutAhead(*others[1], 25, 10, 90);
  for (int moment = 0; moment < 4; moment++) {
    // Pictures 0 and 1 come before the push. The speed is set once, so pictures 2 and 3 show the
    // robot .15 and .3 seconds after it.
    if (moment == 2) others[0]->rigidbody->SetVelocity({0, 0, 14});
    match.Run(.15f);
    Quality::current = Quality::Of(QualityLevel::High);
    Display::Draw();
    Display::SavePicture(SheetFile(Text("ornaments_", moment, ".png")));
  }
}

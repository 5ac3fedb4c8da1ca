/*
 * Leads a match through the states of the HUD, from the choice of team over fight, death and
 * result to the vote on the map, and calls look with a name at each of them. Much is staged rather
 * than played: events are raised directly and standings are written into the robots. The steps
 * build on each other, so the order matters; several undo what must not show in the next, and time
 * is run for the HUD to follow.
 */
#include "support/hud_tour.h"

#include "assembly/player_customization.h"
#include "base/clock.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "chat/player_chat.h"
#include "core/notices.h"
#include "core/ui_settings.h"
#include "hud/chat/chat.h"
#include "hud/hud.h"
#include "input/pilot.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "match/points/conquest_point.h"
#include "match/zones.h"
#include "objects/scene.h"
#include "physics/collider.h"
#include "room/players.h"
#include "room/room_state.h"
#include "support/staging.h"
#include "support/test_fight.h"
#include "tuning/gamemodes.h"
#include "weapons/guns/car_gun.h"

namespace {
Player& Me() {
  return *Player::LocalPlayer;
}

Player& Enemy(int number = 0) {
  return HUDMatch::Other(false, number);
}

void MakeUpStanding() {
  for (Player* robot : Players::All()) {
    // Names of two lengths: ids divisible by 3 get the short one, the others the long one.
    robot->profileName = robot->playerID % 3 ? Text("[WWWW] Wummenwerfer_", robot->playerID) : "Ixt";
    // Spread by the id without chance: robot 4 gets 8 * 13 = 104 kills, 5 deaths and a score of
    // 55120.
    robot->kills = robot->playerID * 7 % 10 * 13;
    robot->deaths = robot->playerID * 3 % 7;
    robot->score = robot->kills * 530;
    robot->killstreak = 12;
  }
  Me().PublishScore(123450);
  MatchManager::Instance->AddPoints(HumanTeam, 18);
  MatchManager::Instance->AddPoints(AlienTeam, 14);
}

// A room can't become ranked, and an offline one never is.
void PretendRanked(bool isRanked) {
  const_cast<RoomState&>(RoomState::Current()).RankPoints = isRanked ? 10 : -1;
}

// On the first point, looking at the others, which the own side holds.
void GatherRobots(HUDMatch& match) {
  if (Gamemodes::CurrentGamemode().canCapturePoints) {
    const auto& points = MatchManager::Instance->conquestPoints;
    // Point 0 is left out, for that is where the robots gather.
    for (size_t i = 1; i < points.size(); i++) points[i]->Take({float(Me().team), Me().team});
    const Vector3 here = points[0]->offlinePlayerTarget;
    PutOnGround(Me(), here, HeadingOf(Along(points[2]->Object().Position() - here)));
  }
  match.Run(0.1f);
  for (int place = 0; Player * robot : Players::All()) {
    // The own robot uses up a place too, which leaves a gap. Place 1 gives -23 and 24, place 4
    // gives -32 and 30.
    if (!robot->isMine) PutAhead(*robot, float(place * 37 % 120 - 60), float(22 + place * 2), 130);
    place++;
  }
  PutAhead(Enemy(), 3, 32, 150);
  match.Run(1);
  AimAt(match, Enemy().centerPosition);
}

void FillFeeds(HUDMatch& match) {
  for (int line = 0; line < 6; line++) {
    Player::died.Raise({Enemy(line % 2), &Enemy(1 + line / 4), WeaponType::Sniper,
                        Enemy(line % 2).centerPosition, line == 2});
    Player::pointsEarned.Raise({Translate(line % 2 ? "OBJECTIVE CAPTURED" : "REVENGE"), 1250 / (line + 1), 1,
                                line % 3 ? PointsEarned::Pale : Color{1, 0.3f, 0.03f, 1}});
  }
  match.Run(1.3f);
}

void Talk(HUDMatch& match) {
  for (int line = 0; line < 14; line++)
    Enemy(line % 3).Object().Find<PlayerChat>()->RpcSentChatMessage(
        line % 4 ? "push B, I cover" : "need repairs at base, and somebody to watch the hangar meanwhile",
        false, false);
  Notices::chatLine.Raise("You must wait before switching teams again");
  match.Run(1);
}

void RaiseAlerts(HUDMatch& match) {
  Player::died.Raise({Enemy(1), &Me(), WeaponType::Sniper, {}, false});
  Notices::centreText.Raise("<size=80>OVERTIME</size>", 2);
  Notices::chatLine.Raise("You must wait before switching teams again");
  Player::pointsEarned.Raise(
      {.reason = Translate("REVENGE"), .points = 100, .headline = "NEW KILLSTREAK HIGHSCORE!"});
  // Still in the list when this returns; TourFight takes it out after the picture.
  Zones::Instance->outOfBoundsList.push_back({Box::Around(Me().centerPosition, {30, 30, 30})});
  Me().timeLastRespawned = Clock::Now() - 1;
  Me().movedSinceSpawned = false;
  CarSmoothFollow::dirtThrown.Raise(3, 1);
  match.Run(0.5f);
}

void TourFight(HUDMatch& match, const std::function<void(const std::string&)>& look) {
  look("driving");
  Talk(match);
  look("chat");
  Chat::Instance->SetChatting(true);
  match.Run(0.3f);
  TypeText("flank left, two of them");
  look("typing");
  Chat::Instance->SetChatting(false);
  FillFeeds(match);
  look("feeds");
  RaiseAlerts(match);
  look("alerts");
  Zones::Instance->outOfBoundsList.pop_back();
  match.Run(4);
  if (Device::kind == DeviceKind::Desktop) {
    // The key stays down while look is called and is let go after it.
    FeedFrame({{InputEvent::KeyDown, Key::L}});
    look("key_help");
    FeedFrame({{InputEvent::KeyUp, Key::L}});
  }
  TakeGun(match, WeaponType::Sniper);
  AimAt(match, Enemy().centerPosition);
  Pilot::Current().ToggleAiming();
  match.Run(2);
  look("sight");
  Pilot::Current().ToggleAiming();
}

void TourDeath(HUDMatch& match, const std::function<void(const std::string&)>& look) {
  for (const WeaponType weaponType : {WeaponType::MachineGun, WeaponType::RAM, WeaponType::Sniper})
    Me().GotHit(Enemy(), HitOn(Me(), weaponType, 40));
  Enemy().playerCustomization->SetCustomization(PlayerCustomizables::Get(BodyType::StandardV3), 0);
  HUD::Instance->classLevelOnSpawn = -1;
  match.Kill(Me(), Enemy());
  match.Run(1.2f);
  look("killed");
  match.RunUntil([] { return !IsOnScreen("Killed"); }, 10);
  match.Run(0.5f);
  // The tour also copes with a match that does not show this screen, and then goes straight on to
  // spectating.
  if (IsOnScreen("Spawn")) {
    look("spawn_again");
    Click("Spawn/Frame/Spectate");
  }
  match.Run(2);
  look("spectating");
}
}  // namespace

// Puts the gun in slot 0 and lets a second pass, so that callers can go on to aim with it.
void TakeGun(HUDMatch& match, WeaponType weaponType) {
  Me().playerCustomization->SetCustomization(PlayerCustomizables::Get(weaponType), 0);
  match.Run(1);
}

// Puts the wall's middle 3 from the muzzle towards the unassisted target and then 0.6 lower. Being
// 2 high, it still reaches 0.4 above that point and so stands across the line of fire.
SceneObject& PutWallBefore(const Player& robot) {
  const Vector3 muzzle = robot.ActiveCarGun()->GetFutureMuzzlePosition();
  SceneObject& wall = HUD::Instance->Object().InScene()->Add("Wall");
  wall.MoveTo(
      {muzzle + Unit(robot.gunTargetUnassisted - muzzle) * 3 - Up * 0.6f, robot.Object().WorldRotation()});
  wall.Add<BoxCollider>().size = {6, 2, 0.5f};
  return wall;
}

void TourHUD(HUDMatch& match, const std::function<void(const std::string&)>& look) {
  UISettings::Set("STATIC_JOYSTICK", true);
  UISettings::Set("FPS_COUNTER", true);
  match.Run(0.5f);
  if (IsOnScreen("ChooseTeam")) look("choose_team");
  match.StayOnSide();
  match.Run(0.3f);
  look("spawn");
  match.Deploy();
  look("protected");
  EndProtection(match);
  MakeUpStanding();
  GatherRobots(match);
  match.Run(3);
  TourFight(match, look);

  PretendRanked(true);
  HUD::Instance->ToggleScoreboardVisiblity();
  match.Run(0.3f);
  ClickAt(PixelOf("Board/Left/List", {0.5f, 0.86f}));
  match.Run(0.3f);
  look("scores");
  // The pretence is for the scores alone and must not last into the result.
  PretendRanked(false);
  HUD::Instance->TogglePause();
  match.Run(0.3f);
  look("pause");
  Click("Pause/Frame/Arrange");
  match.Run(0.3f);
  ClickAt(PixelOf("Vehicle/Weapon"));
  match.Run(0.1f);
  look("arranging");
  Click("Bar/Done");
  HUD::Instance->TogglePause();
  TourDeath(match, look);

  // With two teams the winner is given as a team, otherwise as a player's id, here an enemy's.
  match.End(Gamemodes::TwoTeams() ? Me().team : Enemy().playerID);
  MatchManager::Instance->result.creditsBefore -= 1250;  // as if the backend had paid
  match.Run(0.5f);
  look("result");
  match.RunUntil([] { return IsOnScreen("Roundup/Total"); }, 12);
  match.Run(0.6f);
  ClickAt(PixelOf("Board/Left/List", {0.5f, 0.86f}));
  match.Run(0.3f);
  look("match_end");
  Click("Continue");
  match.Run(0.3f);
  Click("Maps/Second");
  match.Run(0.3f);
  look("map_vote");
}

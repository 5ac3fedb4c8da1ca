/*
 * Plays offline matches by way of the HUD: choosing a side, a robot and a place, dying, spectating
 * and coming back. The tests click and strike keys, let frames pass with Run or RunUntil, and then
 * compare what is on screen with the state of the match. ComesIn is the shared proof that a robot
 * has entered, while WatchedPlayer and Eye tell where the camera is. Much depends on timing, so
 * changing one Run can shift what the checks after it see.
 */
#include <doctest/doctest.h>

#include "camera/car_smooth_follow.h"
#include "camera/free_spectator.h"
#include "catalogue/body.h"
#include "catalogue/ownership.h"
#include "catalogue/saved_loadout.h"
#include "catalogue/weapon.h"
#include "core/frame_context.h"
#include "core/screen_state.h"
#include "effects/music.h"
#include "environment/map_scene.h"
#include "hud/hud.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "match/points/conquest_point.h"
#include "menus/garage/customize_screen.h"
#include "network/rooms/room_client.h"
#include "objects/scene.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"
#include "support/test_hud.h"
#include "weapons/guns/car_gun.h"

namespace {
// The HUD doesn't stand across the spawn screen while that fades.
bool ComesIn(HUDMatch& match) {
  // Moves the match on by up to two seconds, even when the answer is no. The spawn screen is
  // looked at once, in the very frame in which the vitals appear.
  return match.RunUntil([] { return IsOnScreen("Vitals"); }, 2) && !IsOnScreen("Spawn");
}

Player* WatchedPlayer() {
  // Null while the free camera flies, so check before following it.
  return CarSmoothFollow::Instance->spectatingPlayer;
}

Vector3 Eye() {
  return FrameContext::Current().cameraPose.position;
}
}  // namespace

TEST_CASE("a match that nobody sees has no HUD") {
  OfflineMatch match;
  CHECK(!HUD::Instance);
}

TEST_CASE("a player picks a side, then a robot in the garage, and comes in with both") {
  HUDMatch match;
  Scenes::Load("CustomizeScene", Beside);
  Player& robot = *Player::LocalPlayer;
  const int otherTeam = 1 - robot.team;
  // No side has been picked yet, so the key that deploys in the tests below must not bring the
  // robot in here.
  Strike(Key::Space);
  match.Run(0.5f);
  CHECK(!robot.IsAlive());

  Click(otherTeam == AlienTeam ? "Alien/Join" : "Human/Join");
  match.Run(0.5f);
  CHECK(ScreenState::Current().spawnScreenVisible);
  REQUIRE(IsOnScreen("Overview/Deploy"));
  const BodyType first = SavedLoadout::GetSavedBodyTypeForTeam(otherTeam);
  ClickAt(PixelOf("Overview/Bodies", {0.55f, 0.5f}));
  // Read back for the side just joined, not the one the robot came from: the click must change
  // that side's saved body.
  const BodyType picked = SavedLoadout::GetSavedBodyTypeForTeam(otherTeam);
  CHECK(picked != first);
  Click("Overview/Deploy");
  // The failed wait uses up its full two seconds, so with the one below the second click comes
  // about three seconds after the first.
  CHECK_FALSE(ComesIn(match));  // the garage's first seconds are for choosing
  match.Run(1);
  Click("Overview/Deploy");
  CHECK_FALSE(IsOnScreen("Spawn"));  // also not on its way out, since the garage has covered it
  REQUIRE(ComesIn(match));
  CHECK(robot.team == otherTeam);
  CHECK(robot.body->TypeOfBody == picked);
  CHECK(!ScreenState::Current().CoversMatch());
}

TEST_CASE("the larger side can't be joined") {
  HUDMatch match({.bots = 2});
  const int own = Player::LocalPlayer->team;
  // Puts both bots on the other side, which makes it the larger one by two players.
  for (Player* robot : Players::All())
    if (!robot->isMine) robot->PublishTeam(1 - own);
  match.Run(0.1f);
  CHECK(TextAt(own == AlienTeam ? "Human/Count" : "Alien/Count") == "2 PLAYERS");
  Click(own == AlienTeam ? "Human/Join" : "Alien/Join");
  CHECK(IsOnScreen("ChooseTeam/Refusal"));
  CHECK(Player::LocalPlayer->team == own);
  match.Run(4.2f);
  CHECK(!IsOnScreen("ChooseTeam/Refusal"));

  // One of the two bots crosses over, which leaves one on each side, and the label has to change
  // from PLAYERS to PLAYER.
  HUDMatch::Other(false).PublishTeam(own);
  match.Run(0.1f);
  CHECK(TextAt("Human/Count") == "1 PLAYER");
}

TEST_CASE("on the map only what the own side holds can be chosen, and only while it is held") {
  HUDMatch match({.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 1});
  match.StayOnSide();
  const int own = Player::LocalPlayer->team;
  const auto& points = MatchManager::Instance->conquestPoints;
  // The short run after each change lets the map and the pilot's choice take notice before the
  // next click.
  const auto give = [&](int point, int team) {
    points[point]->Take({float(team), team});
    match.Run(0.1f);
  };
  const auto click = [&](int point) {
    // Goes from the point's place in the world to its place in the map's picture, and from there
    // to a pixel.
    ClickAt(PixelOf("Map/Picture", MapScene::Current()->InPicture(points[point]->Object().Position())));
  };
  give(1, own);
  give(3, 1 - own);
  click(1);
  // The other side holds point 3, so this click must leave the choice at point 1.
  click(3);
  CHECK(Pilot::Current().selectedPointID == 1);
  give(1, 1 - own);
  // Losing the chosen point takes the choice back; -1 stands for no point.
  CHECK(Pilot::Current().selectedPointID == -1);

  give(2, own);
  click(2);
  Strike(Key::Space);
  REQUIRE(ComesIn(match));
  // Shows that the choice counted: the robot stands near point 2 and not just anywhere on the map.
  CHECK(Distance(Player::LocalPlayer->Object().Position(), points[2]->Object().Position()) < 80);
}

TEST_CASE("who deploys from the scores sees the fight") {
  HUDMatch match;
  match.StayOnSide();
  match.Run(0.1f);
  Strike(Key::Tab);
  REQUIRE(HUD::Instance->ShowsScores());
  // Nothing closes the scores first; the one key has to lead from them into the fight.
  Strike(Key::Space);
  CHECK(ComesIn(match));
}

TEST_CASE("a death shows the killer, and the spawn screen only after the delay") {
  HUDMatch match({.bots = 1});
  Player& robot = match.Deploy();
  Player& killer = HUDMatch::Other(false);
  match.Run(2);  // the master tops a new robot up once more
  // The name carries markup, with one tag left open. The label must show the plain letters from
  // the start and not obey or print the tag before them.
  killer.profileName = "<size=400>Vrex<color=red";
  // With no maximum there is no share to work out, and the label below must still read 0%.
  killer.maxShieldCached = 0;
  match.Kill(robot, killer);
  match.Run(1.5f);
  CHECK(!IsOnScreen("Vitals"));
  CHECK(TextAt("Return/Time").starts_with("0:04."));  // until the garage hands the body out again
  CHECK(TextAt("Who/Name").starts_with("Vrex"));
  CHECK(TextAt("Who/Shield") == "0%");
  CHECK(TextAt("With/Name") == killer.ActiveWeapon()->name);
  CHECK(TextAt("Damages/Most/Weapon") == killer.ActiveWeapon()->name);
  // One weapon did all the damage, so the list has no second entry.
  CHECK(!IsOnScreen("Damages/Second"));
  robot.PublishKillstreak(3);
  match.Run(0.1f);
  CHECK(TextAt("Return/Streak") == "3 KILLSTREAK - DEAD");

  // Struck before the delay is over. It must not be remembered and deploy the robot later, which
  // the next check on IsAlive would show.
  Strike(Key::Space);
  // Takes off the 1.5 seconds already run. With the 0.1 from the streak, this stops just past the
  // delay, when the killer is still shown.
  match.Run(robot.respawnDelayTime - 1.5f);
  CHECK(!robot.IsAlive());
  CHECK(IsOnScreen("Killed"));
  match.Run(1);
  CHECK(!IsOnScreen("Killed"));
  CHECK(TextAt("Deploy/Wait") == "00:01");  // the body is not ready again
  Strike(Key::Escape);
  match.Run(0.1f);
  CHECK(Distance(Eye(), killer.centerPosition) < 30);  // the match is seen behind the pause
  Strike(Key::Escape);
  // Comes while the body still has about a second to wait, so it does nothing. Only the same key a
  // second later brings the robot in.
  Strike(Key::Space);
  match.Run(1);
  CHECK(!robot.IsAlive());
  Strike(Key::Space);
  CHECK(ComesIn(match));
}

TEST_CASE(
    "the hangar's music plays from a death until the next robot comes in, but not over the match's ending") {
  HUDMatch match({.bots = 1});
  Player& robot = match.Deploy();
  match.Run(2);
  // The source is held by reference for the whole test; at(0) throws if the scene has no Music.
  const SoundSource& music = *Scenes::AllOf<Music>().at(0)->hangarMusic;
  CHECK(!music.IsPlaying());
  match.Kill(robot, HUDMatch::Other(false));
  match.Run(2);
  CHECK(music.IsPlaying());
  match.Deploy();
  match.Run(2);
  CHECK(!music.IsPlaying());
  // Only the clock differs from the first death: with 60 seconds left, the same kill must leave
  // the hangar's music silent.
  MatchManager::Instance->timeRemaining = 60;
  match.Kill(robot, HUDMatch::Other(false));
  match.Run(2);
  CHECK(!music.IsPlaying());
}

TEST_CASE("a round that begins while a gun is only tried on keeps it just where it brings the robot in") {
  for (const auto mode : {Gamemode::Elimination, Gamemode::TeamDeathmatch}) {
    HUDMatch match({.gamemode = mode, .bots = 1});
    Scenes::Load("CustomizeScene", Beside);
    match.StayOnSide();
    REQUIRE(match.RunUntil([] { return IsOnScreen("Overview/Deploy"); }, 2));
    CustomizeScreen& garage = *CustomizeScreen::Instance;
    CarGun& mount = *garage.Robot().carGuns[0];
    const Weapon* saved = mount.weapon;
    garage.SelectTopButton(mount);
    // There is no break. Once a gun is tried on, the mount no longer holds the saved weapon, so
    // the rest of the list is passed over. Trying on the saved gun itself changes nothing, and the
    // search goes on.
    for (const PlayerCustomizable* gun : garage.Editor().FittingOf(mount).Listed(CategoryType::All))
      if (mount.weapon == saved && Ownership::Unlocked(*gun)) garage.TryOn(*gun);
    const Weapon* triedOn = mount.weapon;
    REQUIRE(triedOn != saved);
    // The round starts one second from now, inside the two seconds that ComesIn waits.
    RoomState::Set(&RoomState::MatchStartTime, RoomClient::Time() + 1);
    const bool comesIn = ComesIn(match);
    // Elimination brings the robot in and thereby keeps the gun. Team deathmatch leaves the player
    // in the garage, and the gun stays merely tried on.
    CHECK(comesIn == (mode == Gamemode::Elimination));
    CHECK(garage.isOnlyTriedOn == !comesIn);
    if (comesIn) CHECK(Player::LocalPlayer->carGuns[0]->weapon == triedOn);
  }
}

TEST_CASE("who gives up a robot is not shown as its killer") {
  HUDMatch match({.bots = 1});
  match.Deploy();
  match.Run(2);
  Pilot::Current().Respawn();
  match.Run(1.5f);
  CHECK(IsOnScreen("Killed/Return"));
  // The page with the way back appears as after any death, but without a name for the killer.
  CHECK(!IsOnScreen("Who/Name"));
}

TEST_CASE("who is out of the round watches living teammates, never the enemy") {
  HUDMatch match({.gamemode = Gamemode::Elimination, .bots = 5});
  Player& robot = match.Deploy();
  Player &killer = HUDMatch::Other(false), &first = HUDMatch::Other(true), &second = HUDMatch::Other(true, 1);
  match.Kill(robot, killer);
  REQUIRE(match.RunUntil([] { return IsOnScreen("Spectating"); }, 10));
  match.Run(0.1f);
  // This round is over for the player, so there is no way back in to offer.
  CHECK(!IsOnScreen("Spectating/Play"));
  CHECK(WatchedPlayer() == &first);
  Click("Plate/Next");
  CHECK(WatchedPlayer() == &second);
  CHECK(TextAt("Spectating/Plate/Name") == second.profileName);
  match.Kill(second, killer);
  // The camera stays with the fallen robot at first and moves on within 1.2 seconds. The first
  // teammate is then the only one left to watch.
  CHECK(WatchedPlayer() == &second);
  match.Run(1.2f);
  CHECK(WatchedPlayer() == &first);

  const Vector3 view = Eye();
  match.Kill(first, killer);
  match.Run(2);
  CHECK(Distance(Eye(), view) < 1);  // nobody is left to watch
  Click("Spectating/FreeCamera");
  CHECK(FreeSpectator::Spectating());
  REQUIRE(match.RunUntil([] { return IsOnScreen("Spawn"); }, 5));  // the next round calls
  Strike(Key::Space);
  CHECK(ComesIn(match));
}

TEST_CASE("where everybody fights alone, who is out of the round may watch anybody") {
  HUDMatch match({.gamemode = Gamemode::BattleRoyale, .bots = 2});
  Player& robot = match.Deploy();
  Player &killer = *Players::Find(2), &last = *Players::Find(3);
  match.Kill(robot, killer);
  REQUIRE(match.RunUntil([] { return IsOnScreen("Spectating"); }, 10));
  match.Run(0.1f);
  // The killer can be watched here, unlike in elimination, where the choice starts with a
  // teammate.
  CHECK(WatchedPlayer() == &killer);
  Click("Plate/Next");
  CHECK(WatchedPlayer() == &last);

  // Moving the start into the future opens a new round, so even a player who is out gets the spawn
  // screen.
  RoomState::Set(&RoomState::MatchStartTime, RoomClient::Time() + 20);  // others have come meanwhile
  match.Run(0.1f);
  CHECK(IsOnScreen("Spawn"));
}

TEST_CASE("who is out sees who has won the last fight, whatever they watched") {
  enum Watched { NobodyYet, Loser, Winner, Freely };
  for (const Watched watched : {NobodyYet, Loser, Winner, Freely}) {
    // Names the round of the loop in a failure, as the checks are the same for all four.
    CAPTURE(int(watched));
    HUDMatch match({.gamemode = Gamemode::BattleRoyale, .bots = 2});
    Player& robot = match.Deploy();
    Player &loser = *Players::Find(2), &winner = *Players::Find(3);
    match.Kill(robot, loser);
    // NobodyYet has the fight end before spectating begins. The others wait for it, and the camera
    // then starts on the loser, who killed the robot.
    if (watched != NobodyYet) {
      REQUIRE(match.RunUntil([] { return IsOnScreen("Spectating"); }, 10));
      match.Run(0.1f);
    }
    if (watched == Winner) Click("Plate/Next");
    if (watched == Freely) Click("Spectating/FreeCamera");
    // Leaves a single robot alive, which ends the match.
    match.Kill(loser, winner);
    REQUIRE(match.RunUntil([] { return MatchManager::Instance->matchFinished; }, 5));
    match.Run(1);
    CHECK(WatchedPlayer() == &winner);
  }
}

TEST_CASE("spectating and the free camera both lead back into the match") {
  HUDMatch match({.bots = 3});
  Player& robot = match.Deploy();
  match.Run(4);
  Strike(Key::Escape);
  Click("Pause/Frame/SelfDestruct");
  Click("Question/Window/Agree");
  match.Run(0.1f);
  CHECK(!robot.IsAlive());
  REQUIRE(match.RunUntil([] { return IsOnScreen("Spawn"); }, 10));
  // Both places are read before the first click, while the spawn screen still stands; the later
  // clicks go to the same pixels whatever has come up there.
  const Vector2 spectate = PixelOf("Spawn/Frame/Spectate"), garage = PixelOf("Spawn/Frame/Garage");
  ClickAt(spectate);
  ClickAt(spectate);  // a double click: it doesn't mean the way back, while the page fades
  ClickAt(garage);    // nor does a click there mean what comes up below
  match.Run(0.5f);
  Player& watched = *WatchedPlayer();
  CHECK(&watched == Players::Find(2));
  // Picks the killer from the side opposite the watched robot: an enemy if that one is a teammate,
  // a teammate if not.
  match.Kill(watched, HUDMatch::Other(!watched.SameTeamAs(robot)));
  match.Run(1.2f);
  // The camera has to move on between 1.2 and 1.7 seconds after the death, neither at once nor
  // much later.
  CHECK(WatchedPlayer() == &watched);
  match.Run(0.5f);
  CHECK(WatchedPlayer() != &watched);

  const Vector3 view = Eye();
  Click("Spectating/FreeCamera");
  CHECK(FreeSpectator::Spectating());
  // The free camera starts from the view it takes over, within 3 units, instead of jumping
  // elsewhere.
  CHECK(Distance(Eye(), view) < 3);
  CHECK(WatchedPlayer() == nullptr);
  Strike(Key::Escape);
  Click("Pause/Frame/FreeCamera");
  Click("Spectating/Play");
  CHECK(ComesIn(match));
}

/*
 * Plays short matches with the whole HUD and checks that it shows the state of the robot, the room
 * and the match, and that keys, clicks and fingers reach the right receiver. A test builds a
 * match, usually deploys a robot, changes some state or feeds input, runs one or more frames, and
 * then reads texts, panels and sounds by their path in the HUD. The frame in between matters,
 * because most of the HUD's parts take over new values only while frames run. Settings, session
 * and screen state are reached through shared objects, not through the match.
 */
#include <doctest/doctest.h>

#include "addons/airstrike.h"
#include "assembly/addon_on_vehicle.h"
#include "assembly/antena_wobble.h"
#include "backend/account/play_statistics.h"
#include "base/clock.h"
#include "base/text.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/addon.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "catalogue/weapon.h"
#include "core/notices.h"
#include "core/screen_state.h"
#include "core/session.h"
#include "core/ui_settings.h"
#include "hud/hud.h"
#include "input/joystick.h"
#include "input/keybind_mapper.h"
#include "input/pilot.h"
#include "language/language_manager.h"
#include "locomotion/turbo.h"
#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "picture/display.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"
#include "sound/sound_source.h"
#include "support/staging.h"
#include "support/test_hud.h"
#include "weapons/bullets/bullet.h"
#include "weapons/guns/car_gun.h"
#include "widgets/bar_gauge.h"

using doctest::Approx;

namespace {
// Needs a match with its HUD in place, since it looks the source up below HUD::Instance.
bool IsHeard(const char* source) {
  return HUD::Instance->Object().At(Text("Sounds/", source))->Find<SoundSource>()->IsPlaying();
}

// The path is turned into a pixel at the time of the call, so the panel must be laid out by then.
// Fingers that are to be down together need different numbers.
void Finger(InputEvent::Kind kind, const char* path, int finger = 0) {
  FeedFrame({{.kind = kind, .place = PixelOf(path), .finger = finger}});
}
}  // namespace

TEST_CASE("vitals follow the robot, and warn of a low health without shield") {
  HUDMatch match({.bots = 1});
  Player& robot = match.Deploy();
  // The number is health plus shield, rounded up, with health cut to its maximum: 59.2 + 0 gives
  // 60, 59 + 1 gives 60 as well, and 260 of 200 gives 200. The warning needs both a health below
  // 60 and an empty shield, so 59 with a shield of 1 stays silent, and so does exactly 60.
  const struct {
    float health, shield, mostShield;
    std::string number;
    bool warns;
  } rows[] = {{200, 100, 100, "300", false},
              {59.2f, 0, 100, "60", true},
              {59, 1, 100, "60", false},
              {60, 0, 100, "60", false},
              {260, 0, 0, "200", false}};
  for (const auto& row : rows) {
    robot.maxHealthCached = 200;
    robot.maxShieldCached = row.mostShield;
    robot.health = row.health;
    robot.shield = row.shield;
    // Regeneration is put off, or it could change the values before they are read.
    robot.timeUntilRegen = robot.timeUntilShieldRegen = 1000;
    FeedFrame({});
    CHECK(TextAt("Numbers/Health") == row.number);
    const bool lacksShield = row.shield < row.mostShield;
    CHECK(IsOnScreen("ShieldBar") == lacksShield);
    // A full health bar is still shown beside a shield that lacks something; with both full,
    // neither bar is there.
    CHECK(IsOnScreen("HealthBar") == (lacksShield || row.health < 200));
    if (IsOnScreen("HealthBar")) CHECK(WidgetAt<BarGauge>("HealthBar").share == Approx(row.health / 200));
    CHECK(IsHeard("LowHealth") == row.warns);
  }
}

TEST_CASE("a language that is chosen in the middle of a match is that of the whole HUD") {
  HUDMatch match;
  match.Deploy();
  REQUIRE(TextAt("Clock/FirstTo") == "first to 60");
  LanguageManager::Choose("german");
  FeedFrame({});
  CHECK(TextAt("Clock/FirstTo") == "bis 60");
}

TEST_CASE("a refused turbo says so, and marks what it lacks until the energy is back") {
  HUDMatch match({.bots = 1});
  Player& robot = match.Deploy();
  Turbo& turbo = Turbo::Current();
  // The cost of one use. The loop below spends it until a use is refused, and it is that refusal
  // which the HUD has to announce.
  const float needed = turbo.MaxTurbo * robot.movement->turboDischargePerUse;
  while (turbo.UseTurbo(needed, 1000)) match.Run(0.1f);
  FeedFrame({});
  CHECK(IsOnScreen("Turbo/Least"));
  CHECK(IsOnScreen("Turbo/Needed"));
  CHECK(IsOnScreen("TurboFailed"));
  // The message runs out after about a second, but the mark on the gauge stays for as long as the
  // energy is short.
  match.Run(1.1f);
  CHECK_FALSE(IsOnScreen("TurboFailed"));
  CHECK(IsOnScreen("Turbo/Needed"));
  turbo.AddTurbo(needed);
  FeedFrame({});
  CHECK_FALSE(IsOnScreen("Turbo/Needed"));
  CHECK_FALSE(IsOnScreen("Turbo/Least"));
}

TEST_CASE("spawn protection shows while it lasts, and an own kill is a plus one for the side") {
  HUDMatch match({.bots = 1});
  Player& robot = match.Deploy();
  CHECK(IsOnScreen("Bars/Protection"));
  // Waiting for exactly the robot's own protection time keeps the test right if that time is
  // changed.
  match.Run(robot.RespawnMoveInvincibilityTime());
  CHECK_FALSE(IsOnScreen("Bars/Protection"));
  // Kill takes the victim first and then the killer.
  match.Kill(HUDMatch::Other(false), robot);
  CHECK(IsOnScreen("TopBar/PlusOne"));
  // Lets the first plus one run out, so that one seen after the robot's own end could only come
  // from that end.
  match.Run(1.5f);
  Pilot::Current().Respawn();
  // Respawn wrecks the robot within a second, and an own loss must not count as a point for the
  // own side.
  REQUIRE(match.RunUntil([&] { return !robot.IsAlive(); }, 1));
  CHECK_FALSE(IsOnScreen("TopBar/PlusOne"));
}

TEST_CASE("the clock goes on while no master says what time it is") {
  HUDMatch match;
  match.Deploy();
  // With the last update stamped 60 seconds ahead, the time has to be counted on locally during
  // the 3 seconds below.
  MatchManager::Instance->timeLastUpdatedTimeRemaining = Clock::Now() + 60;
  const std::string before = TextAt("TopBar/Clock/Time");
  match.Run(3);
  CHECK(TextAt("TopBar/Clock/Time") != before);
}

TEST_CASE("a best killstreak is praised once, but not over a lesson, and kept by one more for each kill") {
  HUDMatch match({.bots = 1});
  Player& robot = match.Deploy();
  Session::Current().inTutorial = true;
  robot.PublishKillstreak(3);
  // The streak is published during the tutorial, and the praise is held back, not lost: it appears
  // once the tutorial is over, without a second call.
  match.Run(0.1f);
  CHECK(TextAt("OverView/Centre") == "");
  Session::Current().inTutorial = false;
  match.Run(0.1f);
  CHECK(TextAt("Killstreak") == "3 KILLSTREAK");
  CHECK(TextAt("OverView/Centre") == "NEW KILLSTREAK HIGHSCORE!");
  // Long enough for the praise to leave the centre, so an empty text afterwards means that 4 was
  // not praised anew.
  match.Run(3);
  robot.PublishKillstreak(4);
  match.Run(0.1f);
  CHECK(TextAt("OverView/Centre") == "");
  // Published streaks are not stored. The stored best rises by one with a real kill, here from 0
  // to 1, although 4 was published before.
  CHECK(PlayStatistics::HighestStreak() == 0);
  match.Kill(HUDMatch::Other(false), robot);
  CHECK(PlayStatistics::HighestStreak() == 1);
}

TEST_CASE("the top bar shows what counts in each mode, the own side first") {
  // Players 1 and 2 are aliens and player 3 is human, and each has twice its number in kills. The
  // team modes show 12.5 against 3 from the room, with 2 alive on the own side. Battle royale and
  // FFA compare single players instead: 2 kills of player 1 against the 6 of player 3, and battle
  // royale counts all 3 as alive.
  const struct {
    Gamemode mode;
    std::string layout, own, other, caption;
  } rows[] = {{Gamemode::TeamDeathmatch, "Points", "12.5", "3", "Zovoze Robots"},
              {Gamemode::Conquest, "Conquest", "12.5", "3", "0%"},
              {Gamemode::Elimination, "Points", "12.5", "3", "2 ALIVE"},
              {Gamemode::Campaign, "Points", "12.5", "3", "2 ALIVE"},
              {Gamemode::BattleRoyale, "Points", "2", "6", "3 ALIVE"},
              {Gamemode::FFA, "Points", "2", "6", "You"}};
  for (const auto& row : rows) {
    HUDMatch match({.gamemode = row.mode, .bots = 2});
    Player& robot = match.Deploy();
    for (Player* each : Players::All()) {
      each->team = each->playerID == 3 ? HumanTeam : AlienTeam;
      each->kills = each->playerID * 2;
    }
    // The table's own kills and own team hold only for player 1.
    REQUIRE(robot.playerID == 1);
    RoomState::Set(&RoomState::TeamOneKills, 12.5f);
    RoomState::Set(&RoomState::TeamZeroKills, 3);
    // Conquest is given 0 points to win, and its caption must still be a plain 0%.
    RoomState::Set(&RoomState::PointsToWin, row.mode == Gamemode::Conquest ? 0 : 100);
    FeedFrame({});
    CHECK(TextAt(row.layout + "/Own/Points") == row.own);
    CHECK(TextAt(row.layout + "/Other/Points") == row.other);
    CHECK(TextAt(row.layout + "/Own/Caption") == row.caption);
  }
}

TEST_CASE("a new centre text has its whole time, whatever the one before had left") {
  HUDMatch match({.bots = 1});
  match.Deploy();
  Notices::centreText.Raise("OVERTIME", 1);
  match.Run(0.8f);
  // The first text has 0.2 of its second left here. If the new one took over that rest, it would
  // be gone at the check 1.4 seconds later; with its own 2 seconds it is still solid then, and
  // gone at 2.1.
  Notices::centreText.Raise("ROUND WON", 2);
  match.Run(1.4f);
  CHECK(TextAt("OverView/Centre") == "ROUND WON");
  CHECK(PanelAt("OverView/Centre").Manner().tint.a == 1);
  match.Run(0.7f);
  CHECK(TextAt("OverView/Centre") == "");
}

TEST_CASE("the pause takes the view's place, and leaves nothing behind when the match is left") {
  HUDMatch match({.bots = 1});
  match.Deploy();
  // While the player types, P is a letter and must not open the pause.
  ScreenState::Current().typing = true;
  Strike(Key::P);
  CHECK(!IsOnScreen("Pause/Frame"));
  ScreenState::Current().typing = false;
  Strike(Key::Escape);
  CHECK(!IsOnScreen("Vitals"));
  CHECK(!IsOnScreen("World"));
  Click("Resume");
  CHECK(IsOnScreen("Vitals"));

  Strike(Key::P);
  Click("Pause/Frame/Leave");
  // Escape answers the question about leaving, and the pause behind it has to stay, so the second
  // try can start from the same button.
  Strike(Key::Escape);
  match.Run(0.1f);
  CHECK(IsOnScreen("Pause/Frame"));
  Click("Pause/Frame/Leave");
  Click("Question/Window/Agree");
  // Leaving takes several frames, and the HUD's end is the sign that it is done. The paused flag
  // outlives the HUD and would otherwise still hold in the next match.
  REQUIRE(match.RunUntil([] { return !HUD::Instance; }, 10));
  CHECK(!RoomClient::InRoom());
  CHECK(!ScreenState::Current().paused);
}

TEST_CASE("the pause asks for the robot only while there is one, and a switch of sides would be granted") {
  HUDMatch match({.bots = 3});
  Player& robot = match.Deploy();
  Strike(Key::P);
  // A switch that was made just now makes another one impossible, so the button must not even ask.
  robot.timeLastSwitchedTeams = Clock::Now();
  Click("Pause/Frame/SwitchTeam");
  CHECK_FALSE(IsOnScreen("Question/Window"));
  Click("Pause/Frame/SelfDestruct");
  CHECK(IsOnScreen("Question/Window"));
  // The question about self-destruction loses its sense with the robot and has to close by itself.
  // Leaving doesn't depend on a robot, so that question still comes.
  match.Kill(robot, HUDMatch::Other(false));
  match.Run(0.1f);
  CHECK_FALSE(IsOnScreen("Question/Window"));
  Click("Pause/Frame/Leave");
  match.Run(0.1f);
  CHECK(IsOnScreen("Question/Window"));
}

TEST_CASE("a key that is bound in the pause does nothing else") {
  HUDMatch match;
  match.Deploy();
  Strike(Key::Escape);
  Click("Tabs/Keys");
  // Both keys have a use of their own: P would close the pause and the other would open the chat.
  // The list is built before the first binding, so the chat's key is the one it has at the start.
  for (const Key key : {Key::P, KeybindMapper::KeyOf(Controls::Chat)}) {
    Click("Turbo/Key");
    Strike(key);
    match.Run(0.1f);
    CHECK(KeybindMapper::KeyOf(Controls::Turbo) == key);
    CHECK(IsOnScreen("Pause/Frame"));
    CHECK_FALSE(IsOnScreen("Chat/Typing/Field"));
  }
}

TEST_CASE("the arrows that choose a button of the pause don't drive the robot behind it") {
  HUDMatch match({.bots = 1});
  const Player& robot = match.Deploy();
  // Gives the robot time to come to rest after deploying, or its own settling could count as
  // driving.
  match.Run(1);
  const Vector3 place = robot.Object().Position();
  Strike(Key::Escape);
  Strike(Key::Tab);
  // The key goes down and isn't let go, so it is held for the whole second that follows.
  FeedFrame({{InputEvent::KeyDown, Key::DownArrow}});
  match.Run(1);
  CHECK(Distance(place, robot.Object().Position()) < 0.1f);
}

TEST_CASE("keys choose a gun over the scoreboard, and a held hand brake also holds the next robot") {
  HUDMatch match({.bots = 1});
  Player& robot = match.Deploy();
  REQUIRE(robot.carGuns[1]->enabledForUse);
  // A short press leaves the scoreboard open until the next one, while a key that is held shows
  // its panel just until it is let go. Both ways are tried here.
  Strike(Key::Tab);
  REQUIRE(IsOnScreen("Scores/Frame"));
  Strike(KeybindMapper::KeyOf(Controls::SwitchToWeapon2));
  CHECK(robot.activeCarGunIndex == 1);
  Strike(Key::Tab);
  for (const auto& [key, shown] : {std::pair(Key::Tab, "Scores/Frame"), {Key::L, "KeyHelp/Keys"}}) {
    FeedFrame({{InputEvent::KeyDown, key}});
    match.Run(0.5f);
    CHECK(IsOnScreen(shown));
    FeedFrame({{InputEvent::KeyUp, key}});
    match.Run(0.1f);
    CHECK_FALSE(IsOnScreen(shown));
  }
  FeedFrame({{InputEvent::KeyDown, Key::Tab}});
  match.Run(0.5f);
  // The chat opens while Tab is held, so Tab is let go while the keys belong to the typing. The
  // scoreboard has to notice that all the same, or it would stay open.
  Strike(Key::T);
  FeedFrame({{InputEvent::KeyUp, Key::Tab}});
  TypeText("gg");
  Strike(Key::Return);
  match.Run(0.1f);
  CHECK_FALSE(IsOnScreen("Scores/Frame"));

  FeedFrame({{InputEvent::KeyDown, KeybindMapper::KeyOf(Controls::Handbrake)}});
  // The brake's key was pressed for the old robot and no new press follows, so the new one must
  // read that the key is held.
  robot.RpcRespawn(robot.lastRespawnPosition);
  match.Run(0.1f);
  CHECK(robot.handBraking);
  FeedFrame({{InputEvent::KeyUp, KeybindMapper::KeyOf(Controls::Handbrake)}});
  match.Run(0.1f);
  CHECK_FALSE(robot.handBraking);
}

TEST_CASE("an addon tells when it has cooled down, but not when a new robot brings it") {
  HUDMatch match({.bots = 1});
  const Player& own = *Player::LocalPlayer;
  const Addon& burner = PlayerCustomizables::Get(AddonType::BulletBurner);
  // The addon has to be in the saved loadout before Deploy, which builds the robot from it.
  SavedLoadout::SaveCustomizable(burner, 0, own.team, SavedLoadout::GetSavedBodyTypeForTeam(own.team));
  Player& robot = match.Deploy();
  const SoundSource& bell = *PanelAt("FrontAddon").Object().Find<SoundSource>();
  // Both passes end with an addon that is ready. A respawn gets there through a new addon and
  // stays silent; the other pass ends the cooldown of the same addon, and only that rings.
  for (const bool isNewRobot : {true, false}) {
    match.Run(1);
    Strike(KeybindMapper::KeyOf(Controls::UseFrontAddon));
    match.Run(0.1f);
    REQUIRE(robot.GetAddonOnSlot(0)->CooldownLeft() > 1);
    if (isNewRobot)
      robot.RpcRespawn(robot.lastRespawnPosition);
    else
      robot.GetAddonOnSlot(0)->timeReady = Clock::Now();
    match.Run(0.1f);
    REQUIRE(robot.GetAddonOnSlot(0)->CooldownLeft() <= 0);
    CHECK(bell.IsPlaying() != isNewRobot);
  }
}

TEST_CASE("in first person no antenna sways before the eye, from the moment that it is chosen") {
  HUDMatch match({.bots = 1});
  const auto showsAntenna = [](const Player& robot) {
    return !robot.Object().AllBelow<AntenaWobble>().empty();
  };
  UISettings::Set("FPS_MODE", true);
  const Player& robot = match.Deploy();
  CHECK_FALSE(showsAntenna(robot));
  UISettings::Set("FPS_MODE", false);
  // No frame runs between the setting and the check, so the antennas must change as soon as the
  // setting does.
  CHECK(showsAntenna(robot));
  UISettings::Set("FPS_MODE", true);
  CHECK_FALSE(showsAntenna(robot));
}

TEST_CASE("touch buttons steer the robot, several at once, and let go when they are hidden") {
  HUDMatch match({.bots = 1}, DeviceKind::Phone);
  Player& robot = match.Deploy();
  Pilot& pilot = Pilot::Current();
  Click("Fighting/Turbo");
  CHECK(Turbo::Current().IsUsingTurbo());
  Click("Moving/Jump");
  CHECK(robot.jumping);
  // Two fingers with different numbers hold two buttons at once.
  Finger(InputEvent::FingerDown, "Fighting/Fire", 1);
  Finger(InputEvent::FingerDown, "Moving/HandBrake", 2);
  CHECK(pilot.shootButtonDown);
  CHECK(pilot.handbrakeButtonDown);

  // Neither finger is lifted. The pause hides the buttons, and that alone must release them, or
  // the robot would go on shooting and braking.
  Click("Corner/Pause");
  match.Run(0.1f);
  CHECK(!pilot.shootButtonDown);
  CHECK(!pilot.handbrakeButtonDown);
}

TEST_CASE("a finger on the zoom or the open chat neither turns the view nor drives") {
  HUDMatch match({.bots = 1}, DeviceKind::Phone);
  match.Deploy();
  // Drags a finger 72 pixels to the right in six steps and tells whether it steered or turned the
  // view by more than 0.1 degrees. The axis is read after each step, since it falls back to zero
  // when the finger is lifted.
  const auto turns = [&](const char* path) {
    const auto view = CarSmoothFollow::Provide().angleOffset;
    const Vector2 from = PixelOf(path);
    FeedFrame({{.kind = InputEvent::FingerDown, .place = from}});
    bool drives = false;
    for (int step = 1; step <= 6; step++) {
      FeedFrame({{.kind = InputEvent::FingerMove, .place = from + Vector2{step * 12.f, 0}}});
      drives |= Joystick::Current().axis != Vector2{};
    }
    FeedFrame({{.kind = InputEvent::FingerUp, .place = from + Vector2{72, 0}}});
    return drives || Angle(view * Forward, CarSmoothFollow::Provide().angleOffset * Forward) > 0.1f;
  };
  Click("Fighting/Aim");
  match.Run(1);
  CHECK_FALSE(turns("Zoom/Slider"));
  CHECK_FALSE(turns("Zoom/Factor"));
  // The counter-check: on the open area the same drag does have an effect, so the refusals above
  // mean something.
  CHECK(turns("Touch/Moving"));
  Click("Fighting/Aim");
  Click("Corner/Chat");
  match.Run(1);
  for (const char* part : {"Chat/Lines", "Chat/Tabs"}) CHECK_FALSE(turns(part));
}

TEST_CASE("all buttons of a phone are as solid as the player wants them") {
  HUDMatch match({.bots = 1}, DeviceKind::Phone);
  match.Deploy();
  UISettings::Set("BUTTON_OPACITY", 0.4f);
  match.Run(1);
  for (const char* button : {"Fighting/Fire", "Corner/Pause", "Vehicle/Weapon", "BackAddon", "Ability"}) {
    // Names the button in the message if the check below fails.
    CAPTURE(button);
    CHECK(PanelAt(button).Manner().tint.a == doctest::Approx(0.4));
  }
}

TEST_CASE("a swipe over the gun takes the next one once, and a tap reloads") {
  HUDMatch match({.bots = 1}, DeviceKind::Phone);
  Click("Human/Join");  // alien guns overheat instead
  Player& robot = match.Deploy();
  REQUIRE(robot.carGuns[1]->enabledForUse);
  const Vector2 middle = PixelOf("Vehicle/Weapon");
  const float width = Display::Size().x;
  // A drag over 3% of the screen's width is too short for a swipe; one over 20% changes the gun.
  Drag(middle, middle - Vector2{width * 0.03f, 0});
  CHECK(robot.activeCarGunIndex == 0);
  Drag(middle, middle - Vector2{width * 0.2f, 0});
  CHECK(robot.activeCarGunIndex == 1);
  // Stops in the middle of the change, when both pictures are still beside their resting place.
  match.Run(0.1f);
  CHECK(PanelAt("Window/First").position.x < -10);  // leaves while the other comes
  CHECK(PanelAt("Window/Second").position.x > 10);
  // Leaves the first gun nearly empty, so that its share differs from the second gun's and a gauge
  // that slid from one to the other would be noticed.
  robot.carGuns[0]->shotsRemainingInCharge = 1;
  Drag(middle, middle + Vector2{width * 0.2f, 0});
  CHECK(robot.activeCarGunIndex == 0);
  const BarGauge& ammunition = WidgetAt<BarGauge>("Weapon/Ammunition");
  CHECK(ammunition.ShownShare() == Approx(ammunition.share));  // what the other gun had is no loss

  CarGun& gun = *robot.ActiveCarGun();
  // A count this high stands for endless shots: it is written as ∞ and needs no gauge. With 2 left
  // the number is back, and there is room to reload.
  gun.shotsRemainingInCharge = 10001;
  FeedFrame({});
  CHECK(TextAt("Weapon/Shots") == "∞");
  CHECK(!IsOnScreen("Weapon/Ammunition"));
  gun.shotsRemainingInCharge = 2;
  FeedFrame({});
  CHECK(TextAt("Weapon/Shots") == "2");
  Click("Vehicle/Weapon");
  CHECK(IsOnScreen("Reloading"));
}

TEST_CASE("a gun that never runs empty counts no shots") {
  HUDMatch match({.gamemode = Gamemode::BattleRoyale, .bots = 2});
  match.Deploy().carGuns[0]->SetWeaponType(WeaponType::MarksmanM3);
  match.Run(0.1f);
  CHECK(TextAt("Weapon/Shots") == "∞");
}

TEST_CASE("the ability is ready once the score has charged it, and then cools down") {
  HUDMatch match({.bots = 1});
  Player& robot = match.Deploy();
  CHECK(!IsOnScreen("Ability/Ready"));
  Strike(Key::F);
  CHECK(TextAt("Words/Hint") == "Charges as you score");
  // Without enough score the key only brings up the hint; this amount charges the ability in full,
  // which also rings.
  robot.PublishScore(50000);
  match.Run(0.1f);
  CHECK(IsOnScreen("Ability/Ready"));
  CHECK(PanelAt("Ability").Object().Find<SoundSource>()->IsPlaying());
  Strike(Key::F);
  CHECK(!IsOnScreen("Ability/Words"));
  // 25.6 seconds after its use, 4 whole seconds of the cooldown are left.
  match.Run(25.5f);
  robot.PublishScore(90000);  // which doesn't count until it has cooled down
  match.Run(0.1f);
  CHECK(PanelAt("Ability/Progress").Object().Find<BarGauge>()->share == 0);
  CHECK(!IsOnScreen("Ability/Ready"));
  CHECK(TextAt("Ability/Cooldown") == "00:04");
  // One of the same kind that a friend has used reaches this robot, but doesn't make its own ready sooner.
  robot.abilitiesInUse = {{HUDMatch::Other(false), robot.body->classType, RoomClient::Time()}};
  match.Run(0.1f);
  CHECK(TextAt("Ability/Cooldown") == "00:04");
  CHECK(!IsOnScreen("Ability/InUse"));
}

TEST_CASE("two quick presses of the ability's key tell of the last frames") {
  HUDMatch match;
  match.Deploy();
  std::vector<std::string> lines;
  // Subscribes to the chat's notices and collects what is raised until the test ends.
  Trackable listener;
  Notices::chatLine.Subscribe(listener, [&](const std::string& line) { lines.push_back(line); });
  for (int presses = 0; presses < 2; presses++) {
    Strike(Key::F);
    match.Run(.1f);
  }
  // Two presses make one report, and that has to stay short enough for the chat.
  REQUIRE(lines.size() == 1);
  CHECK(lines[0].starts_with("CPU: "));
  CHECK(std::ranges::count(lines[0], '\n') < 5);
}

TEST_CASE("in a campaign a key calls an airstrike on what is shot at, once") {
  constexpr Vector3 Target{0, 0, 60};
  HUDMatch match({.gamemode = Gamemode::Campaign, .bots = 1});
  PutAt(match.Deploy(), {});
  PutAt(HUDMatch::Other(false), {{150, 1, 0}});  // or its end would be that of the match
  match.Run(1);
  int shells = 0;
  Trackable listener;
  // Counts the airstrike's own hits within 45 of the target, so shots of the robot's gun and
  // shells gone astray don't add to the sum.
  Bullet::struck.Subscribe(listener, [&](const BulletHit& end) {
    if (end.weapon.weaponType() == WeaponType::Airstrike) shells += Distance(end.hit.point, Target) < 45;
  });
  // The first round uses the airstrike up. In the second one the button is gone, the key starts no
  // aiming, and the same shots must leave the count at 12.
  for (int attempt = 0; attempt < 2; attempt++) {
    CHECK(IsOnScreen("Airstrike/Button") == (attempt == 0));
    // The trigger is held before the key is pressed. Such a shot must not choose the target, so
    // aiming has to go on until the trigger is pulled anew.
    Pilot::Current().SetShooting(true);
    match.Run(.2f);
    Strike(Key::B);
    match.Run(.2f);
    CHECK_MESSAGE(Airstrike::Instance->IsAiming() == (attempt == 0),
                  "a gun that fires already points at nothing");
    Pilot::Current().SetShooting(false);
    match.Run(2);
    AimAt(match, Target);
    Pilot::Current().SetShooting(true);
    match.Run(.2f);
    Pilot::Current().SetShooting(false);
    match.Run(9);
    CHECK(shells == 12);
  }
  Pilot::Current().Respawn();
  SpawnIn(match);
  match.Run(.1f);
  CHECK_MESSAGE(!IsOnScreen("Airstrike/Button"), "nobody gets another for wrecking the own robot");
  // Being destroyed by an enemy does bring a new airstrike, unlike the robot's own end above.
  match.Kill(*Player::LocalPlayer, HUDMatch::Other(false));
  SpawnIn(match);
  match.Run(.1f);
  CHECK(IsOnScreen("Airstrike/Button"));
}

TEST_CASE("who is pointing out an airstrike may leave the match") {
  HUDMatch match({.gamemode = Gamemode::Campaign, .bots = 1});
  match.Deploy();
  Strike(Key::B);
  REQUIRE(Airstrike::Instance->IsAiming());
  // Leaves while the aiming still goes on, so its following frames have to cope with a local
  // player who is gone.
  NetworkManager::LeaveToMainMenu();
  match.Run(1);
  CHECK_FALSE(Player::LocalPlayer);
}

TEST_CASE("in no window does one part of the HUD cover another or leave the screen") {
  for (const DeviceKind device : {DeviceKind::Desktop, DeviceKind::Phone}) {
    HUDMatch match({.gamemode = Gamemode::Conquest, .bots = 1}, device);
    // A static stick has a fixed place, which can be compared with those of the other parts.
    UISettings::Set("STATIC_JOYSTICK", true);
    match.Deploy();
    std::vector<std::string> parts{"Vitals/Bars", "Vehicle/Weapon",  "Vehicle/Ability",
                                   "TopBar",      "OverView/Centre", "FramesPerSecond"};
    if (device == DeviceKind::Phone)
      parts.insert(parts.end(), {"Moving/Stick", "Moving/Jump", "Fighting/Fire", "Fighting/Aim",
                                 "Fighting/Turbo", "Moving/HandBrake", "Corner/Pause", "Corner/Scores"});
    // The windows have the shapes 16:9, 4:3 and 32:9. After each change of size a frame has to run
    // before the new places can be read.
    for (const Vector2 size : {Vector2{800, 450}, Vector2{1024, 768}, Vector2{3840, 1080}}) {
      Display::Resize(int(size.x), int(size.y));
      FeedFrame({});
      for (const std::string& part : parts) {
        const Rectangle box = PanelAt(part).OnScreen(), screen{{}, size};
        CHECK_MESSAGE((screen.Holds(box.low) && screen.Holds(box.high)), part);
        for (const std::string& other : parts) {
          // The common part of two boxes has no width or no height if they lie apart or only
          // touch, and both cases are allowed.
          const Vector2 common = box.Within(PanelAt(other).OnScreen()).Size();
          CHECK_MESSAGE((part == other || common.x <= 0 || common.y <= 0), part, " and ", other);
        }
      }
    }
  }
}

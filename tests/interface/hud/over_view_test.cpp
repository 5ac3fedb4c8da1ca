/*
 * Checks what the HUD shows during a fight: crosshair, sights, name tags, minimap, markers, feeds
 * and warnings. Most tests start from Fight, which puts the local robot in the middle with the
 * others far behind, then move one robot or raise one event, so that whatever appears has a single
 * cause. Changes reach the screen only with a frame, hence the FeedFrame or Run between a change
 * and most checks. The helpers turn panels into lists of objects or text, so order, count and
 * wording can be compared at once.
 */
#include <doctest/doctest.h>

#include "assembly/player_customization.h"
#include "base/clock.h"
#include "base/text.h"
#include "catalogue/customization.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "catalogue/weapon.h"
#include "core/colors.h"
#include "core/notices.h"
#include "core/ui_settings.h"
#include "hud/aim/hurt_indicator.h"
#include "hud/hud.h"
#include "hud/markers/follow_world_transform.h"
#include "hud/markers/name_tag.h"
#include "hud/markers/name_tags.h"
#include "hud/markers/world_screen_item.h"
#include "input/pilot.h"
#include "items/item_pickup.h"
#include "match/match_manager.h"
#include "match/points/conquest_point.h"
#include "match/zones.h"
#include "matchmaking/network_manager.h"
#include "objects/scene.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "room/players.h"
#include "room/room_notices.h"
#include "support/hud_tour.h"
#include "support/staging.h"
#include "support/test_fight.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "widgets/canvas.h"

using doctest::Approx;

namespace {
// The local robot in the middle of the yard, with all others far behind it.
struct Fight : HUDMatch {
  // Members are set up after the base and in the order written, so the match exists before Deploy,
  // and the local robot is deployed before the other two are looked up.
  Player& me = Deploy();
  Player &enemy = Other(false), &mate = Other(true);

  // The others stand 150 away at 180 degrees plus 5 for each step of their ID, so ID 2 is at 190.
  // That keeps them behind the view and apart from each other until a test fetches one.
  Fight() : HUDMatch({.bots = 3}) {
    EndProtection(*this);
    PutOnGround(me, {});
    for (Player* robot : Players::All())
      if (robot != &me) PutAhead(*robot, 180 + 5 * float(robot->playerID), 150);
    AimAt(*this, Forward * 100);
  }
};

// The robot must have a tag, since the result of Find is dereferenced at once.
NameTag& TagOf(const Player& robot) {
  return *NameTags::Instance->Find(robot);
}

// Looks only at direct children and leaves out inactive ones, so kept but switched-off entries
// don't count. The pointers are borrowed from the panel and are good only while the children live.
std::vector<SceneObject*> ShownIn(std::string_view path) {
  std::vector<SceneObject*> shown;
  for (const auto& child : PanelAt(path).Object().Children())
    if (child->IsActive()) shown.push_back(child.get());
  return shown;
}

std::vector<Image*> ShownHitmarkers() {
  return PanelAt("Hitmarkers").Object().AllBelow<Image>();
}

// Gives one string for each active child, its labels joined by "|", as in "Mate|Victim1". A child
// without labels adds no line, so the size may be less than that of ShownIn.
std::vector<std::string> LinesOf(std::string_view path) {
  std::vector<std::string> lines;
  for (SceneObject* line : ShownIn(path)) {
    std::vector<std::string> texts;
    for (Label* label : line->AllBelow<Label>()) texts.push_back(label->Shown());
    if (!texts.empty()) lines.push_back(Join(texts, "|"));
  }
  return lines;
}
}  // namespace

TEST_CASE("the crosshair rests on the aim in any window, opens with the spread and follows the settings") {
  Fight fight;
  // Two windows of 16:9 with one of 32:9 between them. The last size stays for the rest of the
  // test, so the position kept in calm belongs to the same window as the later ones.
  for (const Vector2 size : {Vector2{800, 450}, {3840, 1080}, {1280, 720}}) {
    Display::Resize(int(size.x), int(size.y));
    FeedFrame({});
    CHECK(Length(PixelOf("Shape/Dot") - CrosshairRestPosition()) < 0.5f);
  }
  const float calm = PixelOf("Shape/Right").x;
  Pilot::Current().SetShooting(true);
  // Wider spread moves the right stroke outward; more than 2 pixels within two seconds is asked
  // for, as the spread grows with the firing.
  CHECK(fight.RunUntil([&] { return PixelOf("Shape/Right").x > calm + 2; }, 2));
  UISettings::Set("CROSSHAIR_DOT_ONLY", true);
  FeedFrame({});
  CHECK_FALSE(IsOnScreen("Shape/Right"));
  CHECK(IsOnScreen("Shape/Dot"));
}

TEST_CASE("a cross warns of a teammate in the line of fire") {
  Fight fight;
  for (Player* robot : {&fight.mate, &fight.enemy}) {
    // Mate and enemy go to opposite sides, 20 degrees right or left of the middle, so only one of
    // them is in the line of fire at a time.
    PutAhead(*robot, robot == &fight.mate ? 20 : -20, 30);
    fight.Run(.5f);
    AimAt(fight, robot->centerPosition);
    CHECK(IsOnScreen("Center/Teammate") == (robot == &fight.mate));
  }
}

TEST_CASE("while the gun changes, a strip takes the crosshair's place") {
  Fight fight;
  Pilot::Current().EquipWeapon(1, false, 1);
  // A tenth of a second falls within the change of guns, two more seconds lie well past it. The
  // limits of 0.1 and 0.9 leave room for the fade.
  fight.Run(0.1f);
  CHECK(IsOnScreen("Switching/Strip"));
  CHECK(PanelAt("Center/Fade").Manner().tint.a < 0.1f);
  fight.Run(2);
  CHECK_FALSE(IsOnScreen("Switching/Strip"));
  CHECK(PanelAt("Center/Fade").Manner().tint.a > 0.9f);
}

TEST_CASE("a wall before the gun draws the crosshair to where the shots would stop") {
  Fight fight;
  SceneObject& wall = PutWallBefore(fight.me);
  fight.Run(0.3f);
  CHECK(IsOnScreen("BlockedLine"));
  // Two marks part here: the dot moves off by more than 10 pixels to where the shots would stop,
  // while the blocked mark stays at the rest position. Once the wall is gone the dot must be back
  // within a pixel.
  CHECK(PixelOf("Shape/Dot").y < CrosshairRestPosition().y - 10);
  CHECK(Length(PixelOf("Crosshair/Blocked") - CrosshairRestPosition()) < 1);
  wall.Discard();
  fight.Run(0.1f);
  CHECK_FALSE(IsOnScreen("BlockedLine"));
  CHECK(Length(PixelOf("Shape/Dot") - CrosshairRestPosition()) < 1);
}

TEST_CASE("a sight takes the place of crosshair and minimap, and names its target") {
  Fight fight;
  // The sniper brings its own sight, which the default gun in the next test lacks.
  fight.me.playerCustomization->SetCustomization(PlayerCustomizables::Get(WeaponType::Sniper), 0);
  PutAhead(fight.enemy, 0, 60);
  fight.Run(1);
  AimAt(fight, fight.enemy.centerPosition);
  Pilot::Current().ToggleAiming();
  fight.Run(2);
  CHECK(PanelAt("Center/Fade").Manner().tint.a == 0);
  CHECK_FALSE(IsOnScreen("Minimap"));
  CHECK(TextAt("Details/Name") == fight.enemy.profileName);
  // The points shown are health and shield added together and then rounded, not each by itself.
  CHECK(TextAt("Details/Points") == Text("HP: ", int(Round(fight.enemy.health + fight.enemy.shield))));
  // The same call ends the aiming, since it toggles. Crosshair and minimap have to return.
  Pilot::Current().ToggleAiming();
  fight.Run(1);
  CHECK_FALSE(IsOnScreen("Sight/Overlay"));
  CHECK(IsOnScreen("Minimap"));
  CHECK(PanelAt("Center/Fade").Manner().tint.a > 0.9f);
}

TEST_CASE("a sight that was bought for a gun without one is there when the player aims") {
  Fight fight;
  const Weapon& gun = *fight.me.ActiveWeapon();
  // Without this the test would prove nothing, as the sight might have come with the gun.
  REQUIRE(gun.scopeType == SightType::FromWeapon);
  Pilot::Current().ToggleAiming();
  fight.Run(2);
  CHECK_FALSE(IsOnScreen("Sight/Overlay"));
  // Fits the given sight to the gun while the player goes on aiming, and returns the camera's
  // field of view; the narrower it is, the stronger the sight.
  const auto widthThrough = [&](SightType sight) {
    SavedLoadout::SaveAsSelected(
        *PlayerCustomizables::GetCustomization(WeaponCustomizationType::Sight, int(sight)), gun);
    fight.Run(1);
    CHECK(IsOnScreen("Sight/Overlay"));
    return Camera::Main()->fieldOfView;
  };
  // Which side is called first isn't fixed, but each call saves its own sight before it measures,
  // so the order doesn't matter.
  CHECK(widthThrough(SightType::Sniper16X) < widthThrough(SightType::DotRed));
  CHECK(PanelAt("Center/Fade").Manner().tint.a == 0);
}

TEST_CASE("a far enemy has neither tag nor dot until the aim has spotted it") {
  Fight fight;
  PutAhead(fight.enemy, 80, 190);
  fight.Run(3);
  // Shifting the point by 40 along Forward turns the aim some 11 degrees off the enemy, who is 190
  // away at 80 degrees. It is near the aim but not in it, so it must stay unspotted.
  AimAt(fight, fight.enemy.centerPosition + Forward * 40);
  CHECK_FALSE(TagOf(fight.enemy).visible);
  CHECK(ShownIn("Minimap/FarRobots").size() == 1);

  // Six units above the centre is less than 2 degrees at this distance, still close enough to spot
  // it.
  AimAt(fight, fight.enemy.centerPosition + Up * 6);
  REQUIRE(fight.RunUntil([&] { return fight.enemy.spottedByMe; }, 2));
  fight.Run(0.1f);
  CHECK(TagOf(fight.enemy).visible);
  CHECK(ShownIn("Minimap/FarRobots").size() == 2);
  CHECK(IsOnScreen("Aim/EnemyBox"));

  Destroy(fight.enemy, fight.me);
  fight.Run(0.1f);
  CHECK_FALSE(TagOf(fight.enemy).Object().IsActive());
  // The enemy's dot is gone and the count is back to what it was before the spotting. The death is
  // marked on the minimap only, not in the world.
  CHECK(ShownIn("Minimap/FarRobots").size() == 1);
  CHECK(ShownIn("Minimap/Deaths").size() == 1);
  CHECK(ShownIn("Markers/Deaths").empty());
  CHECK_FALSE(IsOnScreen("Aim/EnemyBox"));
}

TEST_CASE("the enemy in the aim is marked, whoever fires or spots others meanwhile") {
  Fight fight;
  PutAhead(fight.enemy, 0, 40, 180);
  fight.enemy.LocalSpot();  // as by its fire
  AimAt(fight, fight.enemy.centerPosition);
  REQUIRE(fight.RunUntil([] { return IsOnScreen("Aim/EnemyBox"); }, 2));
  // Points the enemy's gun at the local robot, so that being spotted by it fits the scene.
  fight.enemy.gunEulerAngles = EulerOf(Along(fight.me.centerPosition - fight.enemy.centerPosition));
  fight.me.RpcBecameSpotted(fight.enemy.playerID);
  // Makes sure the call took effect in this very moment; otherwise the box would stay for lack of
  // any disturbance.
  REQUIRE(Clock::Since(fight.me.timeLastSpotted) == 0);
  fight.Run(0.1f);
  CHECK(IsOnScreen("Aim/EnemyBox"));
}

TEST_CASE("a mate that is called to its start has neither tag nor dot at its old place") {
  Fight fight;
  PutAhead(fight.mate, 0, 33);
  // The mate doesn't move between the two rounds; only the flag changes, so the flag alone has to
  // hide tag and dot.
  for (const bool isThere : {true, false}) {
    fight.mate.hasMovedToSpawnPoint = isThere;
    fight.Run(0.5f);
    CHECK(TagOf(fight.mate).Object().IsActive() == isThere);
    CHECK(ShownIn("Minimap/Robots").size() == size_t(isThere));
  }
}

TEST_CASE("a tag shows a name without its tags, and never covers another") {
  Fight fight;
  fight.enemy.profileName = "<size=300>Big</size>";
  // With no shield at all, full health has to fill the whole bar, which the share of 1 checks.
  fight.enemy.maxShieldCached = fight.enemy.shield = 0;
  PutAhead(fight.enemy, 0, 25);
  // Both now stand on one bearing, 25 and 33 away, so their tags would overlap. The nearer enemy
  // keeps its title and the mate behind keeps only its arrow, until it steps 25 degrees aside.
  PutAhead(fight.mate, 0, 33);
  fight.Run(1);
  CHECK(TagOf(fight.enemy).nameText->text == "Big");
  CHECK(TagOf(fight.enemy).healthFill->share == Approx(1));
  CHECK(TagOf(fight.enemy).title->IsShown());
  CHECK(TagOf(fight.mate).arrow->OwnPanel().IsShown());
  CHECK_FALSE(TagOf(fight.mate).title->IsShown());
  PutAhead(fight.mate, 25, 14);
  fight.Run(0.5f);
  CHECK(TagOf(fight.mate).title->IsShown());
}

TEST_CASE("neither a tag nor the marks of points on one bearing stand on the crosshair") {
  HUDMatch match({.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 1});
  Player &me = match.Deploy(), &enemy = HUDMatch::Other(false);
  const auto& points = MatchManager::Instance->conquestPoints;
  const Vector3 here = points[0]->offlinePlayerTarget;
  // Facing from the first point to the third puts that point's mark and the enemy, 25 ahead, on
  // the same bearing, the worst case for the crosshair.
  PutOnGround(me, here, HeadingOf(Along(points[2]->Object().Position() - here)));
  match.Run(0.1f);
  PutAhead(enemy, 0, 25);
  match.Run(1);
  // One aim goes to the point's mark and the other to just above the enemy, so each of the two
  // would cover the dot if it didn't give way.
  for (const Vector3 aim : {points[2]->TagPosition(), enemy.nameTagTransform->Position() + Up * 1.8f}) {
    AimAt(match, aim);
    const Rectangle dot = PanelAt("Shape/Dot").OnScreen().Grown(5);
    // A hidden title couldn't cover anything, so the next check would pass without meaning.
    REQUIRE(TagOf(enemy).title->IsShown());
    CHECK(TagOf(enemy).title->OnScreen().Within(dot).IsEmpty());
    for (SceneObject* mark : ShownIn("Markers/Points"))
      CHECK(Panel::Of(*mark).OnScreen().Within(dot).IsEmpty());
  }
  // Looking down, the marks of far points gather at the upper edge, but not beside the bar's own row.
  const Rectangle row = PanelAt("Below/Points").OnScreen(), bar = PanelAt("TopBar").OnScreen();
  for (float turn = -60; turn <= 60; turn += 20) {
    // Only 4 percent of the way to the point is kept and the aim goes 2 below the stand: for a
    // point 100 away, 4 ahead and 2 down. The far points then lie above the picture while the view
    // turns from -60 to 60 degrees.
    AimAt(match, here + About(Up, turn) * (points[2]->Object().Position() - here) * 0.04f - Up * 2);
    match.Run(1);
    for (SceneObject* mark : ShownIn("Markers/Points"))
      CHECK(Panel::Of(*mark).OnScreen().Within({{bar.low.x, row.low.y}, {bar.high.x, row.high.y}}).IsEmpty());
  }
}

TEST_CASE("a tag at the edge of the screen is whole, and its arrow stays over the robot") {
  Fight fight;
  fight.mate.profileName = "A name that is really very long";
  int timesAtEdge = 0;
  // 24 steps from 40 to 74.5 degrees carry the mate across the right edge, with a long name so the
  // title meets it early.
  for (float degrees = 40; degrees < 75; degrees += 1.5f) {
    PutAhead(fight.mate, degrees, 20);
    fight.Run(0.2f);
    const NameTag& tag = TagOf(fight.mate);
    if (!tag.title->IsShown()) continue;
    const Rectangle title = tag.title->OnScreen();
    CHECK(title.high.x <= Display::Size().x);
    // Adds one when the arrow lies more than 10 pixels right of the title's middle, that is, when
    // the title was held back and the arrow wasn't. The check after the loop makes sure this
    // happened at all.
    timesAtEdge += tag.arrow->OwnPanel().OnScreen().low.x > title.Middle().x + 10;
  }
  CHECK(timesAtEdge > 0);
}

TEST_CASE("dirt on the lens fades, and a weaker blast doesn't wipe it") {
  Fight fight;
  CHECK_FALSE(IsOnScreen("Dirt/Splashes"));
  // The first number acts as the time in seconds and the second as the strength. After one second
  // of two, 0.8 has faded to 0.4. Had the weaker blast taken over, the dirt would be gone after
  // half a second.
  CarSmoothFollow::dirtThrown.Raise(2, 0.8f);
  CarSmoothFollow::dirtThrown.Raise(0.5f, 0.1f);
  fight.Run(1);
  CHECK(PanelAt("Dirt/Splashes").Manner().tint.a == Approx(0.4).epsilon(0.05));
  fight.Run(1.1f);
  CHECK_FALSE(IsOnScreen("Dirt/Splashes"));
}

TEST_CASE("an arc points at each enemy that hits, and the pellets of one shot add up") {
  Fight fight;
  PutAhead(fight.enemy, 90, 150);
  fight.Run(0.2f);
  // Gives one blow of 5 with the chosen shot number and returns the damage that the arc holds
  // after the next frame.
  const auto hit = [&](int shotID) {
    HitReport report = HitOn(fight.me, WeaponType::Hammer, 5);
    report.shotID = shotID;
    fight.me.GotHit(fight.enemy, report);
    FeedFrame({});
    return WidgetAt<HurtIndicator>("Aim/Hurt").lastDamage;
  };
  const float one = hit(1);
  // An equal shot number adds to the arc, a new one starts it afresh: one, then two, then one
  // again.
  CHECK(hit(1) == Approx(2 * one));
  CHECK(hit(2) == Approx(one));
  fight.Run(0.6f);
  CHECK(hit(2) == Approx(one));  // the next blow of a hammer, which has no shots to number
  // Four blows came from a single enemy, so they share one arc.
  CHECK(PanelAt("Aim/Hurt").Object().AllBelow<HurtIndicator>().size() == 1);
  const Vector2 way = PixelOf("Arc") - CrosshairRestPosition();
  // The enemy is at 90 degrees, so the arc must lie to the right, nearly level with the crosshair.
  CHECK(way.x > 5 * std::abs(way.y));
  CHECK(ShownHitmarkers().empty());
  fight.Run(2);
  CHECK_FALSE(IsOnScreen("Arc"));
}

TEST_CASE("only the player's own hits and kills flash a marker") {
  Fight fight;
  // The mate's hit on the enemy reaches the same HUD but isn't the player's own, so nothing may
  // flash.
  fight.enemy.GotHit(fight.mate, HitOn(fight.enemy, WeaponType::MachineGun));
  CHECK(ShownHitmarkers().empty());
  fight.enemy.GotHit(fight.me, HitOn(fight.enemy, WeaponType::MachineGun));
  CHECK(WidgetAt<Image>("Strokes").picture == "mark_hit");
  Destroy(fight.enemy, fight.me);
  // The kill follows the hit at once, and still there is one marker: the kill's takes the place of
  // the hit's.
  CHECK(ShownHitmarkers().size() == 1);
  CHECK(WidgetAt<Image>("Strokes").picture == "mark_kill");
  fight.Run(1);
  CHECK(ShownHitmarkers().empty());
}

TEST_CASE("whoever mends a mate sees it in the side's colour, until there is nothing left to mend") {
  Fight fight;
  // Tells whether the beam raised a marker. On the unhurt mate it must not; only once the health
  // is down to 20 is there something to mend.
  const auto mend = [&] {
    fight.mate.GotHit(fight.me, HitOn(fight.mate, WeaponType::HealingBeam));
    return !ShownHitmarkers().empty();
  };
  CHECK_FALSE(mend());
  fight.mate.health = 20;
  REQUIRE(mend());
  CHECK(WidgetAt<Image>("Strokes").color == Tint(Colors::Current().teamColor));
}

TEST_CASE("of many parts that lie about, the nearest ahead are named") {
  Fight fight;
  const auto drop = [&](WeaponType type, Vector3 place) {
    ItemPickup::Instance->SpawnItem({.part = PlayerCustomizables::Get(type),
                                     .position = place,
                                     .uniqueID = ItemPickup::GenerateRandomID()});
  };
  // Odd numbers land 30 ahead and even ones 30 behind: seven in view, eight that must not take up
  // a place.
  for (int i = 0; i < 15; i++) drop(WeaponType::Sniper, {float(i * 2 - 14), 1, i % 2 ? 30.f : -30.f});
  for (int i = 0; i < 8; i++) drop(WeaponType::Sniper, {float(i * 2 - 7), 1, 34});
  // Dropped last but nearest of all. With the seven and the eight at 34, sixteen parts lie ahead
  // for twelve names, so neither the order of dropping nor the mere count may decide.
  drop(WeaponType::Minigun, {3, 1, 12});
  fight.Run(1.5f);
  for (DroppedItem* item : ItemPickup::Instance->droppedItems)
    item->useUIItem = true;  // as in a battle royale
  FeedFrame({});
  const std::vector<std::string> names = LinesOf("Markers/Items");
  CHECK(names.size() == 12);
  CHECK(std::ranges::count(names, PlayerCustomizables::Get(WeaponType::Minigun).name) == 1);
}

TEST_CASE("the kill feed holds the last six kills, oldest first, and empties") {
  Fight fight;
  fight.mate.profileName = "<b>Mate";
  for (int i = 0; i <= 7; i++) {
    fight.enemy.profileName = Text("Victim", i);
    // The eighth kill has no weapon and the one after the loop no killer; neither gets a line. Of
    // the seven that are left the oldest, Victim0, is pushed out.
    Player::died.Raise({fight.enemy, &fight.mate, i < 7 ? WeaponType::Sniper : WeaponType::None, {}, false});
  }
  Player::died.Raise({fight.enemy, nullptr, WeaponType::Sniper, {}, false});
  fight.Run(2);
  const std::vector<std::string> lines = LinesOf("Killfeed");
  REQUIRE(lines.size() == 6);
  CHECK(lines.front() == "Mate|Victim1");
  CHECK(lines.back() == "Mate|Victim6");
  // The sixth line stands five rows of 36 below the first.
  CHECK(Panel::Of(*ShownIn("Killfeed").back()).position.y == Approx(-5 * 36));
  fight.Run(11);
  CHECK(LinesOf("Killfeed").empty());
}

TEST_CASE("the points feed lets lines in one by one, and keeps one line for the damage to a robot") {
  Fight fight;
  Player::pointsEarned.Raise({"[Hornet]KILL", 100});
  // Earns nothing, so its line is the bare name without a number.
  Player::pointsEarned.Raise({"Vrex", 0});
  fight.Run(0.07f);
  CHECK(LinesOf("PointsFeed/Lines").size() == 1);
  fight.Run(0.2f);
  // Two lines have come by now, and the second still lacks its reason; "Hornet KILL", freed of its
  // brackets, is written only later.
  CHECK(Join(LinesOf("PointsFeed/Lines"), " ") == "Vrex +100");
  fight.Run(0.6f);
  CHECK(Join(LinesOf("PointsFeed/Lines"), " ") == "Vrex +100|Hornet KILL");
  fight.Run(5);

  GameSettings::General().showHitPoints = true;
  GameSettings::General().pointsPerKillPerHP = 2;
  // The event carries the running total, not the single hit. At 2 points each, 10 and then 25 must
  // end as one line of +50, not as +20 and +50 or a sum of both.
  for (const float total : {10.f, 25.f})
    Player::damageDealt.Raise({fight.enemy, WeaponType::Sniper, {}, 1, 0, total, false});
  fight.Run(0.8f);
  CHECK(Join(LinesOf("PointsFeed/Lines"), " ") == "+50|DAMAGE");
}

TEST_CASE("each line of a kill that earns many is shown long enough to be read") {
  Fight fight;
  const std::vector<std::string> reasons{"REVENGE", "CLOSE CALL", "DOUBLE KILL", "TOP PLAYER KILLED", "Vrex"};
  for (const std::string& reason : reasons) Player::pointsEarned.Raise({reason, 50});
  std::map<std::string, int> framesShown;
  // 300 frames of 0.02 seconds cover six seconds, and more than 25 of them means over half a
  // second for each line. A line that never came counts as 0, since the map creates it on reading.
  for (int frame = 0; frame < 300; frame++) {
    fight.Run(0.02f);
    for (const std::string& line : LinesOf("PointsFeed/Lines")) framesShown[line]++;
  }
  for (const std::string& reason : reasons) {
    CAPTURE(reason);
    CHECK(framesShown["+50|" + reason] > 25);
  }
}

TEST_CASE("what healing earns ten times a second keeps no kill waiting") {
  Fight fight;
  // Four seconds of healing raise 40 events. If each waited its turn as a line of its own, the
  // kill couldn't appear within the two seconds given.
  for (int tick = 0; tick < 40; tick++) {
    Player::pointsEarned.Raise({"HEALING", 4});
    fight.Run(0.1f);
  }
  Player::pointsEarned.Raise({"KILL", 100});
  fight.Run(2);
  CHECK(Join(LinesOf("PointsFeed/Lines"), " ").find("+100|KILL") != std::string::npos);
}

TEST_CASE("the roundup counts every kind of points up to the experience earned") {
  Fight fight;
  // Doubles all that is earned: kills of 100 and 150 make 250 and so +500, and the victory's +4000
  // stands for 2000. Together that is the total of 4500, which shows no factor of its own.
  MatchManager::Instance->myXPFactorThisRound = 2;
  fight.me.TallyPoints("kills", 100);
  fight.me.TallyPoints("kills", 150);
  fight.me.PublishScore(250);
  fight.End(fight.me.team);
  REQUIRE(fight.RunUntil([] { return IsOnScreen("Roundup/Total"); }, 12));
  fight.Run(0.5f);
  CHECK(Join(LinesOf("Roundup"), "\n") ==
        "2 KILLS|+500 EXP(2x)\nBONUSES|+0 EXP(2x)\n0 ASSISTS|+0 EXP(2x)\nOBJECTIVES|+0 EXP(2x)\n"
        "VICTORY|+4000 EXP(2x)\nTOTAL|+4500 EXP");
}

TEST_CASE("conquest marks its points, tells of a capture and warns of forbidden ground") {
  HUDMatch match({.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 1});
  Player& me = match.Deploy();
  for (const char* set : {"Markers/Points", "Minimap/Points", "Below/Points"})
    CHECK(ShownIn(set).size() == 5);
  CHECK_FALSE(IsOnScreen("Capture/Prompt"));

  const ConquestPoint& point = *MatchManager::Instance->conquestPoints[0];
  PutOnGround(me, point.offlinePlayerTarget);
  // More than one tick's worth of points shows that ticks add up on the same line, which then has
  // to carry the whole score.
  REQUIRE(match.RunUntil([&] { return me.score > GameSettings::General().pointsPerCaptureTick; }, 10));
  CHECK(TextAt("Capture/Prompt") == "CAPTURING");
  CHECK(Join(LinesOf("PointsFeed/Lines"), " ") == Text("+", me.score, "|CAPTURING"));
  REQUIRE(match.RunUntil([&] { return point.OwnerTeam == me.team; }, 60));
  match.Run(1);
  CHECK(TextAt("Capture/Prompt") == "CAPTURED");
  CHECK(LinesOf("PointsFeed/Lines").front().ends_with("OBJECTIVE CAPTURED"));
  CHECK(IsOnScreen("OwnGain"));
  CHECK(me.pointsForMatch["objective"].pointsTotal == me.score);

  // A box around the robot itself puts it on forbidden ground at once, without moving it off the
  // point.
  Zones::Instance->outOfBoundsList.push_back({Box::Around(me.centerPosition, {50, 50, 50})});
  match.Run(1.5f);
  CHECK(TextAt("ZoneWarning/Plate/Countdown") == "00:03");

  // Whoever is dead waits below the map, where everything is forbidden.
  const size_t forbidden = ShownIn("Minimap/Round/Picture").size();
  match.Kill(me, HUDMatch::Other(false));
  match.Run(0.5f);
  CHECK(ShownIn("Minimap/Round/Picture").size() == forbidden);
}

TEST_CASE("whoever changes sides in conquest reads what the new guns gain") {
  HUDMatch match({.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 1});
  match.Deploy();
  const auto& points = MatchManager::Instance->conquestPoints;
  // The team number also picks the point, so each side owns one and has a gain to read about,
  // whichever the player is on.
  for (const int team : {HumanTeam, AlienTeam}) points[team]->Take({float(team), team});
  const auto isAsTheGuns = [&] {
    match.Run(0.1f);
    const char* gain = Player::LocalPlayer->team == HumanTeam ? "ammunition" : "overheating";
    return TextAt("Perks/Plate/Text").ends_with(gain);
  };
  CHECK(isAsTheGuns());
  // The switch has to succeed, and the robot must be deployed again before the text can be
  // compared with the new side's guns.
  REQUIRE(Pilot::Current().TrySwitchTeams());
  match.Deploy();
  CHECK(isAsTheGuns());
}

TEST_CASE("the master's announcements are read in each member's own language") {
  HUDMatch match({.bots = 1}, DeviceKind::Desktop, "spanish");
  Player& me = match.Deploy();
  const struct {
    // What goes in is the master's English line. The bold marks are dropped while the colour
    // stays, names and numbers move to their places in the Spanish sentence, and a line that fits
    // no known pattern comes through unchanged.
    std::string sent, read;
  } rows[] = {{"<color=yellow><b>Ann</b> [y] is on a 15 killstreak!</color>",
               "<color=yellow>¡Ann [y] lleva una racha de 15!</color>"},
              {"Ann just ended Bo's 12 killstreak with Hornet", "Ann corta la racha de Bo (12) con: Hornet"},
              {"Ann just ended Ann's 12 killstreak", "Ann corta la racha de Ann (12)"},
              {"Ann is on a roll", "Ann is on a roll"}};
  std::string read;
  Notices::chatLine.Subscribe(me, [&](const std::string& line) { read = line; });
  for (const auto& row : rows) {
    me.Object().Find<RoomNotices>()->RpcGlobalChatMessage(row.sent);
    CHECK(read == row.read);
  }
}

TEST_CASE_FIXTURE(Fight, "a skull comes down with the wreck that it marks") {
  // High in the air, 60 up, so that the wreck has a long way to fall and the skull's target must
  // drop with it.
  PutAt(enemy, {{0, 60, 80}});
  Run(.1f);
  enemy.GiveUp(enemy);
  Run(.2f);
  const auto& skull = *ShownIn("Markers/Deaths").at(0)->Find<WorldScreenItem>();
  const float height = skull.targetPos.y;
  Run(1.5f);
  CHECK(skull.targetPos.y < height - 5);
}

TEST_CASE_FIXTURE(Fight, "a panel can be pinned to any object of the world") {
  SceneObject& mast = Scenes::Active().Add("Mast");
  mast.MoveTo(Forward * 60);
  SceneObject& label = HUD::Instance->worldLayer->Object().AddChild("Label");
  Panel& panel = label.Add<Panel>();
  // The target is set while the component is being added, so it never exists without something to
  // follow.
  FollowWorldTransform& pin =
      label.Add<FollowWorldTransform>([&](FollowWorldTransform& made) { made.worldTransform = mast; });
  Run(0.1f);
  const Vector2 straightAhead = panel.position;
  CHECK(std::abs(straightAhead.x) < 5);
  // The two offsets act in different spaces: 50 on the panel shifts it upward by just that much,
  // while 10 to the right in the world is projected and gives more than 50 across.
  pin.uiOffset = {0, 50};
  pin.worldOffset = Right * 10;
  Run(0.1f);
  CHECK(panel.position.x > 50);
  CHECK(panel.position.y == Approx(straightAhead.y + 50).epsilon(0.1));
}

// Panel and group come before the mark, which needs the group for its fade. The scene owns the
// object; callers only change the target or the damping.
static WorldScreenItem& AddMarkAhead() {
  SceneObject& object = HUD::Instance->worldLayer->Object().AddChild("Mark");
  object.Add<Panel>();
  PanelGroup& group = object.Add<PanelGroup>();
  return object.Add<WorldScreenItem>([&](WorldScreenItem& made) {
    made.fade = group;
    made.targetPos = Forward * 60;
  });
}

TEST_CASE_FIXTURE(Fight, "a mark can follow a target that shakes calmly") {
  WorldScreenItem& mark = AddMarkAhead();
  mark.dampSpeed = 2;
  // Lets the mark settle first, so that the way measured later comes from the jump of the target
  // alone.
  Run(4);
  const float before = mark.fade->OwnPanel().position.x;
  mark.targetPos += Right * 10;
  Run(0.1f);
  const float soon = mark.fade->OwnPanel().position.x;
  Run(4);
  const float way = mark.fade->OwnPanel().position.x - before;
  CHECK(way > 50);
  CHECK(soon - before > 0);
  // After a tenth of a second the mark has set off but has less than half of the full way behind
  // it; an undamped one would have arrived.
  CHECK(soon - before < way / 2);
}

TEST_CASE_FIXTURE(Fight, "a mark stays on its target while time stands still and the view moves") {
  WorldScreenItem& mark = AddMarkAhead();
  Run(0.1f);
  const float before = mark.fade->OwnPanel().position.x;
  NetworkManager::SetTimeScale(0);
  Run(0.1f);
  // The scale is set through the NetworkManager, so this makes sure that the clock really stands.
  REQUIRE(Clock::timeScale == 0);
  mark.targetPos += Right * 10;  // as seen from a camera that flies aside
  Run(0.1f);
  NetworkManager::SetTimeScale(1);
  // No frame runs after time is set going again, so the position read is the one reached while it
  // stood still.
  CHECK(mark.fade->OwnPanel().position.x - before > 50);
}

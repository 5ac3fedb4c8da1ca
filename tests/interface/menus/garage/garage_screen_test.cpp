// LABELS real_time
#include <doctest/doctest.h>

#include "assembly/accessory_on_bot.h"
#include "backend/account/account_login.h"
#include "backend/offers.h"
#include "base/clock.h"
#include "base/text.h"
#include "catalogue/addon.h"
#include "catalogue/body.h"
#include "catalogue/cosmetics.h"
#include "catalogue/customization.h"
#include "catalogue/movement.h"
#include "catalogue/saved_loadout.h"
#include "catalogue/turret.h"
#include "catalogue/weapon.h"
#include "core/screen_state.h"
#include "core/session.h"
#include "device/device.h"
#include "effects/music.h"
#include "hud/hud.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "matchmaking/network_manager.h"
#include "menus/garage/camera_pan.h"
#include "menus/garage/garage_card.h"
#include "menus/garage/garage_stage.h"
#include "menus/widgets/screen_helpers.h"
#include "network/rooms/room_client.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "room/players.h"
#include "room/room_state.h"
#include "sound/sound_source.h"
#include "support/full_menu.h"
#include "support/local_backend.h"
#include "support/pictures.h"
#include "support/test_clients.h"
#include "support/test_fight.h"
#include "support/test_garage.h"
#include "weapons/bullets/bullet.h"
#include "weapons/guns/car_gun.h"
#include "widgets/controls/button.h"

using doctest::Approx;
using Kind = CustomizationType;

namespace {
// Opens the garage for each test without a backend behind it. The helpers let time pass after an
// input, since the page shows many of its changes only in a later frame.
struct InGarage : TestGame {
  InGarage() { OpenGarage(*this); }

  void Press(std::string_view path) {
    Click(path);
    Run(0.05f);
  }
  // The pointer goes first in a frame of its own, because the wheel acts on what lies beneath it.
  // One second is enough for the list to come to rest and try on the part in front.
  void TurnWheelOver(std::string_view path) {
    FeedFrame({{.kind = InputEvent::MouseMove, .place = PixelOf(path)}});
    FeedFrame({{.kind = InputEvent::MouseWheel, .moved = {0, -1}}});
    Run(1);
  }
};

bool IsGarageOpen() {
  return ScreenState::Current().garageVisible;
}
}  // namespace

TEST_CASE_FIXTURE(TestGame,
                  "The menu shows the robot that was chosen in the garage from its first picture on") {
  NetworkManager::Open();
  LoadGarage(*this);
  OpenMainMenu(*this);
  // Taken before the garage opens, so it is the menu's robot and not the one on the garage's
  // stand.
  const Player& shown = *Scenes::AllOf<Player>().front();
  Click("Safe/Garage");
  Run(0.2f);
  CustomizeScreen::Instance->SelectTeam(AlienTeam);
  Run(0.2f);
  // Only one frame passes between the key and the checks, so the menu's robot must have changed
  // sides in the very frame that closes the garage.
  FeedFrame({{InputEvent::KeyDown, Key::Escape}});
  CHECK_FALSE(IsGarageOpen());
  CHECK(shown.team == AlienTeam);
}

TEST_CASE_FIXTURE(TestGame,
                  "The garage has a piece of music for each side, and the menu's goes on after it") {
  NetworkManager::Open();
  LoadGarage(*this);
  OpenMainMenu(*this);
  const Music& music = *Scenes::AllOf<Music>().at(0);
  // A source may go on playing at volume zero after it has faded out, so both are asked for.
  const auto isHeard = [](const SoundSource& source) { return source.IsPlaying() && source.volume > 0; };
  Run(0.2f);
  CHECK((isHeard(*music.mainMenuMusic) && !isHeard(*music.hangarMusic)));
  Click("Safe/Garage");
  // The three seconds give one piece time to fade out and the other to fade in.
  Run(3);
  CHECK((!isHeard(*music.mainMenuMusic) && isHeard(*music.hangarMusic)));
  // A copy, since the same source will play another sound once the side has changed.
  const Asset<Sound> first = music.hangarMusic->sound;
  CustomizeScreen::Instance->SelectTeam(AlienTeam);
  Run(3);
  CHECK((isHeard(*music.hangarMusic) && music.hangarMusic->sound != first));
  CustomizeScreen::Instance->Back();
  Run(3);
  CHECK((isHeard(*music.mainMenuMusic) && !isHeard(*music.hangarMusic)));
  NetworkManager::Open().BotPractice("Rift");
  Run(0.6f);
  // The menu's piece must already be fading 0.6 seconds after the match was asked for.
  CHECK_MESSAGE(music.mainMenuMusic->volume < 0.5f, "the silence in which a match begins would cut it off");
}

TEST_CASE("From the menu into the garage, where a chosen part is saved and a locked one only tried on") {
  for (const DeviceKind device : {DeviceKind::Desktop, DeviceKind::Phone}) {
    TestGame game;
    Device::kind = device;
    LoadGarage(game);
    // The scene is loaded but holds nothing yet, so the menu doesn't carry the garage's contents
    // before someone opens it.
    CHECK(Scenes::Named("CustomizeScene")->Roots()[0]->Children().empty());
    OpenMainMenu(game);
    Click("Safe/Garage");
    CHECK_FALSE(IsOnScreen("Ways/Play"));
    CHECK_FALSE(IsOnScreen("Status"));
    CHECK_FALSE(IsOnScreen("Deploy"));

    Click("Slots/Weapon0");
    ChoosePart(game, "Percussive Maintenance");
    CHECK(IsOnScreen("Percussive Maintenance/Saved"));
    // This one is above the player's rank. It is worn on the stand, but the mark of the saved part
    // stays where it was, and the purchase gives the reason.
    ChoosePart(game, "Doorbell");
    CHECK(Worn(Kind::Weapon) == "Doorbell");
    CHECK(IsOnScreen("Percussive Maintenance/Saved"));
    CHECK(TextAt("Purchase/Price/Cost") == InThousands(1200));
    CHECK(TextAt("Purchase/Reason") == "REQUIRES RANK 5\nYOUR RANK: 1");
    CHECK(WidgetAt<Button>("Purchase/Buy").isOff);

    Click("Head/Back");
    // Leaving the page drops what was only tried on, so the slot names the saved gun again. The
    // robot in the menu has to agree with it further down.
    CHECK(TextAt("Slots/Weapon0") == "Percussive Maintenance");
    Strike(Key::Escape);
    game.Run(0.1f);
    CHECK(IsOnScreen("Ways/Play"));
    CHECK(NameIn(*Scenes::AllOf<Player>().at(0), Kind::Weapon) == "Percussive Maintenance");
  }
}

TEST_CASE_FIXTURE(InGarage, "Each side keeps its body, and a locked body is not kept") {
  ChoosePart(*this, "Errand");
  // A reference, so the checks before and after a change of body read the colour of the moment.
  const Color& paint = CustomizeScreen::Instance->Robot().paintOutsideRooms;
  CHECK(paint != Color());
  // Locked, so it is only tried on: coming back to this side later shows Errand again.
  ChoosePart(*this, "Landlord");
  Press("Sides/Alien");
  CHECK(Worn(Kind::Body) == "Chorister");
  CHECK_FALSE(IsOnScreen("Rows/Errand"));
  ChoosePart(*this, "Undertow");
  CHECK(TextAt("Class/Head/Name") == "Tank");
  // The alien side wears a locked body on the stand while its save still holds the earlier one. A
  // robot can't be tested in a locked body, so the button is off until the human side is back with
  // a body that is owned.
  CHECK(SavedLoadout::GetSavedBodyTypeForTeam(1) == BodyType::Bot02);
  const Button& test = WidgetAt<Button>("Tools/Test");
  CHECK(test.isOff);
  Press("Sides/Human");
  CHECK_FALSE(test.isOff);
  CHECK_EQ(Worn(Kind::Body), "Errand");
  ChoosePart(*this, "Foreman");
  // This body has no paint of its own, and the colour of the one before must not stay behind.
  CHECK(paint == Color());
}

TEST_CASE_FIXTURE(InGarage, "An addon that is in the other slot can't be fitted again") {
  Press("Slots/Addon1");
  ChoosePart(*this, "Second Wind");
  // Already sits in the first slot, so pressing it changes nothing here and leaves Second Wind in
  // place.
  ChoosePart(*this, "Extra Layer");
  CHECK(TextAt("Extra Layer/Texts/Note") == "Only one per robot");
  CHECK(Worn(Kind::Addon, 1) == "Second Wind");
  Press("Categories/Addon_Attack");
  CHECK_FALSE(IsOnScreen("Rows/Extra Layer"));
}

TEST_CASE_FIXTURE(InGarage, "Scrolling rests on whole rows and tries parts on; a press keeps one") {
  Press("Slots/Weapon0");
  TurnWheelOver("Column/Parts");
  // The difference between the top of the list and the top of the row, zero when the row rests
  // exactly at the top.
  const auto gapAtTop = [] {
    return PixelOf("Column/Parts", {0, 1}).y - PixelOf("Rows/Percussive Maintenance", {0, 1}).y;
  };
  // The tolerance of doctest grows with the values: with epsilon 0.5 around zero, a gap g passes
  // while g < 0.5 * (1 + g), which means less than one pixel.
  CHECK(gapAtTop() == Approx(0).epsilon(0.5));
  CHECK(Worn(Kind::Weapon) == "Percussive Maintenance");
  CHECK(TextAt("Percussive Maintenance/Texts/Note") == "Press to keep");
  // Scrolling only tried the gun on, so going back without a press leaves the slot with its old
  // one.
  Press("Head/Back");
  CHECK(TextAt("Slots/Weapon0") == "Workhorse");
}

TEST_CASE_FIXTURE(InGarage, "Who turns back from a list that has just moved gets nothing on from the next") {
  Press("Groups/Aesthetics");
  const std::string effects = Worn(Kind::Effects);
  // A list that has moved tries on the part in front of it a while after it comes to rest. The
  // three waits leave the page at slightly different moments, so that a late try-on would land in
  // the effects slot, where the check looks for it.
  for (const float seconds : {0.5f, 0.6f, 0.7f}) {
    Press("Slots/Camo0");
    const Vector2 list = PixelOf("Column/Parts");
    Drag(list, list + Vector2{0, 130}, 40);
    Run(seconds);
    Press("Head/Back");
    Run(0.2f);
    Press("Slots/Effects0");
    Run(0.3f);
    CHECK(Worn(Kind::Effects) == effects);
    Press("Head/Back");
  }
}

TEST_CASE_FIXTURE(InGarage, "A body that is scrolled to is kept only by who goes on with it") {
  const auto saved = [] { return CustomizeScreen::Instance->SavedBody().name; };
  // The scrolled body is worn but not saved. The way out by Escape then brings back Foreman, while
  // opening a slot on the same body saves Errand.
  TurnWheelOver("Overview/Bodies");
  CHECK(Worn(Kind::Body) == "Errand");
  CHECK(saved() == "Foreman");
  Strike(Key::Escape);
  Run(0.1f);
  CustomizeScreen::SetVisible(true);
  Run(0.2f);
  CHECK(Worn(Kind::Body) == "Foreman");
  TurnWheelOver("Overview/Bodies");
  Press("Slots/Weapon0");
  CHECK(saved() == "Errand");
}

TEST_CASE_FIXTURE(InGarage, "Figures are compared with the part that was there, and with no perk") {
  Weapon& doorbell = PlayerCustomizables::Get(WeaponType::HeavyMachineGun);
  Weapon& workhorse = PlayerCustomizables::Get(WeaponType::MachineGun);
  // Both rates are set by hand so that the figures can be followed: 587.5 less 600 is -12.5, shown
  // as -12.
  workhorse.RPM = 600;
  doorbell.RPM = 587.5f;
  Press("Slots/Weapon0");
  ChoosePart(*this, "Doorbell");
  CHECK(TextAt("RPM/Difference") == "-12");
  CHECK_FALSE(IsOnScreen("Kinds/Perk 1"));

  ChoosePart(*this, "Workhorse");
  // On the gun that is already worn, the comparison is with the same gun without a perk: 660
  // against 600 gives +60.
  Press("Kinds/Perk 1");
  Press("Cells/Short Fuse");
  CHECK(TextAt("RPM/Value") == "660");
  CHECK(TextAt("RPM/Difference") == "+60");
  CHECK(TextAt("Purchase/Reason") == "REQUIRES ASSAULT LEVEL 4");
  // A second press closes the list and takes the locked perk off again, with nothing written to
  // the save.
  Press("Kinds/Perk 1");
  CHECK(TextAt("RPM/Value") == "600");
  CHECK(SavedOption(workhorse, 1).customizationID == 0);
}

TEST_CASE_FIXTURE(InGarage, "A body offers its class's perks, and one that is withdrawn leaves the save") {
  // The test changes the catalogue's own entry: made free and without a level, the perk can be
  // kept at once, and withdrawn below it has to leave both the save and the figures.
  Customization& perk = *PlayerCustomizables::GetCustomization(Kind::Body, 0, int(Perk1Type::Deathify));
  perk.cost = perk.minBodyClassLevel = 0;
  const std::string health = TextAt("Health/Value");
  Press("Kinds/Perk 1");
  // A perk for another class, which this body must not offer.
  CHECK_FALSE(IsOnScreen("Cells/Goose Grease"));
  Press("Cells/Sharp Tongue");
  Press("Head/Close");
  CHECK(TextAt("Kinds/Perk 1/Texts/Note") == "Sharp Tongue");
  CHECK(TextAt("Health/Value") != health);
  perk.enabledForUse = false;
  // Changing the group draws the page again, which is when the withdrawn perk drops out.
  Press("Groups/Chassis");
  CHECK(TextAt("Kinds/Perk 1/Texts/Note") == "No Change");
  CHECK(TextAt("Health/Value") == health);
}

TEST_CASE("Whoever chooses a tracer sees the robot fire it, and hears nothing") {
  const TestDisplay display(16, 16);
  InGarage garage;
  garage.Press("Groups/Aesthetics");
  garage.Run(0.3f);  // on so small a display, the next press would pass for the rest of a double click
  garage.Press("Slots/TracerColor0");
  // Set right on the stand's robot, past the editor, so that it fires this kind of shot without
  // any purchase.
  CustomizeScreen::Instance->Robot().ActiveCarGun()->SetWeaponType(WeaponType::RPG);
  garage.Run(0.3f);
  const std::vector<Bullet*> shots = Scenes::AllOf<Bullet>();
  REQUIRE_FALSE(shots.empty());
  // A shot may exist and still be invisible, so its layer has to be among those that the camera
  // draws.
  CHECK(HasLayer(Camera::Main()->SeenLayers(), shots[0]->Object().layer));
  // Sounds of the world must be silent here, while those of other groups may go on.
  for (const SoundSource* source : Scenes::AllOf<SoundSource>())
    if (source->group == SoundGroup::World) CHECK_FALSE(source->IsPlaying());
}

TEST_CASE_FIXTURE(InGarage, "Dragging turns the view; the robot keeps its place") {
  CameraPan& pan = WidgetAt<CameraPan>("Pan");
  const Vector3 stand = CustomizeScreen::Instance->Robot().Object().Position();
  const float yaw = pan.lookAngles.y;
  Drag({640, 400}, {960, 700});
  // 320 pixels to the right give 192 degrees, or 0.6 for each pixel.
  CHECK(pan.lookAngles.y - yaw == Approx(192));
  // The same drag also went 300 pixels up, and the view stopped at its lower limit of 0. The drag
  // down that follows ends at the upper limit of 89.
  CHECK(pan.lookAngles.x == 0);
  Drag({640, 400}, {640, 200});
  CHECK(pan.lookAngles.x == 89);
  Run(2);
  // At 89 degrees the camera looks almost straight down, so its direction has nearly the whole
  // length of one unit downwards.
  CHECK(Camera::Main()->Object().Ahead().y < -0.99f);
  CHECK(Distance(CustomizeScreen::Instance->Robot().Object().Position(), stand) < 0.3f);
}

TEST_CASE_FIXTURE(InGarage, "The robot stands in the free middle, and what is in the way stops the camera") {
  for (const char* side : {"Sides/Human", "Sides/Alien"}) {
    Press(side);
    CameraPan& pan = WidgetAt<CameraPan>("Pan");
    const GarageStage& stage = *CustomizeScreen::Instance->stage;
    const Vector3 robot = stage.robot->bodyCenter->Position();
    Run(2);
    // The camera must bring the robot's centre to within 4 pixels of the middle of the area that
    // the page leaves free, not of the display.
    const Vector3 seen = pan.camera->ToScreen(robot);
    const Vector2 middle = PixelOf("Safe/Middle");
    CHECK(Length(Vector2{seen.x, seen.y} - middle) < 4);

    float nearest = INFINITY, farthest = 0;
    pan.Zoom(CameraPan::Farthest);
    // Walks the camera once around the robot, 36 steps of 10 degrees, with time at each to settle.
    // Over the whole round, one direction must allow nearly the full distance, another must be cut
    // short by something in the way, and none may come nearer than 5.
    for (int turn = 0; turn < 36; turn++) {
      pan.lookAngles = {0, 10.f * turn, 0};
      Run(0.6f);
      const float distance = Distance(pan.camera->Object().Position(), robot);
      nearest = std::min(nearest, distance);
      farthest = std::max(farthest, distance);
    }
    CAPTURE(std::string(side));
    CHECK(farthest > CameraPan::Farthest - 1);
    CHECK(nearest < CameraPan::Farthest - 1);
    CHECK(nearest > 5);
  }
}

TEST_CASE_FIXTURE(InGarage,
                  "A finger's tap hides the labels; one without a place of its own follows its part") {
  Device::kind = DeviceKind::Phone;
  // Without a fixed anchor, this label has to be placed by the part itself, which the last checks
  // rely on.
  CustomizeScreen::Instance->Robot()
      .playerCustomization->Slot(Kind::Thruster)
      ->selectablePartAnchorFromRobotCenterOnScreen.clear();
  // Waits for the fading to end before reading, so a label on its way in or out isn't taken for a
  // shown one.
  const auto shows = [&] {
    Run(0.5f);
    return WidgetAt<PanelGroup>("Overview/Labels").alpha == 1;
  };
  CHECK(shows());
  ClickAt({640, 560});
  CHECK_FALSE(shows());
  Drag({640, 560}, {643, 561});  // a tap, too
  CHECK(shows());
  FeedFrame({{InputEvent::FingerDown, Key::None, {640, 560}}});
  // The finger ends exactly where it began, 60 pixels away in between. Comparing only the two ends
  // would make it a tap, so the way counts as well.
  for (const float x : {700, 640}) FeedFrame({{InputEvent::FingerMove, Key::None, {x, 560}}});
  FeedFrame({{InputEvent::FingerUp, Key::None, {640, 560}}});
  CHECK_MESSAGE(shows(), "a look to the side and back is no tap");
  ClickAt({640, 560});
  // The tap before has hidden the labels, and changing the group must bring them back by itself.
  Press("Groups/Aesthetics");
  CHECK_MESSAGE(shows(), "the other group would look empty");
  const Vector2 thruster = PixelOf("Slots/Thruster0"), camo = PixelOf("Slots/Camo0");
  Drag({640, 560}, {700, 560});
  CHECK(shows());
  // Turning the view carries the thruster's label along by more than 50 pixels, while the camo's
  // label has a place of its own and moves less than one.
  CHECK(Length(PixelOf("Slots/Thruster0") - thruster) > 50);
  CHECK(Length(PixelOf("Slots/Camo0") - camo) < 1);
}

TEST_CASE_FIXTURE(InGarage,
                  "Of two fingers that press at once, one leaves the page and the other does nothing") {
  Device::kind = DeviceKind::Phone;
  // Both places are read before anything is pressed, since the first finger's press takes the page
  // away.
  const Vector2 wheels = PixelOf("Slots/Movement0"), perk = PixelOf("Kinds/Perk 2");
  // Both fingers go down in one frame and up in the next, told apart by their numbers 0 and 1. The
  // wheels come first and open their page, so the perk under the second finger must do nothing.
  for (const auto kind : {InputEvent::FingerDown, InputEvent::FingerUp})
    FeedFrame({{kind, {}, wheels, {}, 0}, {kind, {}, perk, {}, 1}});
  CHECK(CustomizeScreen::Instance->ActivePart().customizationType == Kind::Movement);
  CHECK_FALSE(CustomizeScreen::Instance->selectedCustomization);
}

TEST_CASE_FIXTURE(InGarage, "A press does nothing where an answer has left its page in the same frame") {
  Press("Slots/Weapon0");
  PointAt(PixelOf("Kinds/Perk 2"));
  FeedFrame({{InputEvent::KeyDown, Key::Mouse0}});
  // Raised between press and release, this takes the player back to the body while the button is
  // still down. The release then must not open the perk that was pressed on the page before.
  SavedLoadout::ownerChanged.Raise();
  FeedFrame({{InputEvent::KeyUp, Key::Mouse0}});
  CHECK(CustomizeScreen::Instance->IsEditingBody());
  CHECK_FALSE(CustomizeScreen::Instance->selectedCustomization);
}

TEST_CASE_FIXTURE(InGarage, "A part on sale shows what is saved and for how long") {
  Body& body = PlayerCustomizables::Get(BodyType::Angled);
  body.cost = 630;
  // The old price of 900 and the new one of 630 make a saving of 270, which is 30%. The offer ends
  // 9000 seconds from now, two and a half hours, so the text starts with 2h and the minutes are
  // left unchecked.
  Offers::Current().sale = {&body, {900}, {630}, std::int64_t(Clock::Utc()) + 9000};
  ChoosePart(*this, "Doorstop");
  CHECK(TextAt("Price/Savings") == "-270 (30%)");
  CHECK(TextAt("Purchase/End").starts_with("ENDS IN 2h "));
  ChoosePart(*this, "Landlord");
  CHECK_FALSE(IsOnScreen("Price/Savings"));
}

TEST_CASE_FIXTURE(InGarage, "Each body has its own name, and the keys that type it do nothing else") {
  TypeInto("Class/BotName", "Ada");
  // The first Escape belongs to the field in which the name is typed, so the garage has to stay
  // open.
  Strike(Key::Escape);
  CHECK(IsGarageOpen());
  // A body without a name of its own is called after the player, whose name is refreshed before it
  // is compared.
  NetworkManager::RefreshNickName();
  ChoosePart(*this, "Errand");
  CHECK(TextAt("BotName/Frame/Text") == RoomClient::OwnName() + "'s bot");
  ChoosePart(*this, "Foreman");
  CHECK(TextAt("BotName/Frame/Text") == "Ada");
}

TEST_CASE_FIXTURE(InGarage, "Cards of camos show a robot that wears them") {
  const TestDisplay display{320, 180};
  Press("Groups/Aesthetics");
  Press("Slots/Camo0");
  Run(1);
  // Copies the picture off the card, so the two camos can be compared although the row may reuse
  // what it draws into. More than a tenth of the picture has to differ.
  const auto pictureOf = [](const std::string& camo) {
    const Asset<Texture> picture = PanelAt("Rows/" + camo).Object().Find<GarageCard>()->icon->texture;
    REQUIRE(picture);
    return Snapshot::Of(*picture);
  };
  CHECK(ShareThatDiffers(pictureOf("Cabbage"), pictureOf("Gym Membership")) > 0.1f);
}

TEST_CASE("On phones of any shape a finger reaches each control of the garage") {
  // The display outlives the test, so its size is put back at the end for those that follow.
  const Vector2 before = Display::Size();
  // Three shapes of equal height, 20:9, 16:9 and 4:3, so it is the width that gets scarce.
  for (const auto& [width, height] : {std::pair(2400, 1080), {1920, 1080}, {1440, 1080}}) {
    CAPTURE(width);
    Display::Resize(width, height);
    OfflineMatch match;
    Device::kind = DeviceKind::Phone;
    ReachRank(12);
    SpawnIn(match);
    OpenGarage(match);
    // Each step starts from the page that the one before has left open, so their order matters.
    // The 0.7 seconds let a page come to rest before its controls are measured.
    for (const char* step :
         {"Groups/Modules", "Groups/Chassis", "Groups/Aesthetics", "Slots/Camo0", "Groups/Modules",
          "Slots/Weapon0", "Kinds/Perk 1", "Groups/Modules", "Tools/Accessories"}) {
      Click(step);
      match.Run(0.7f);
      CAPTURE(step);
      CHECK(ControlsOutOfReach() == "");
    }
  }
  Display::Resize(int(before.x), int(before.y));
}

TEST_CASE("The garage follows a change of sides, and closes with the match") {
  OfflineMatch match({.bots = 1});
  SpawnIn(match).PublishTeam(0);
  REQUIRE(match.RunUntil(MatchManager::MatchInProgress, 30));
  OpenGarage(match);
  // The match changes the side here, not the player, so the stand must follow while the remembered
  // choice stays human.
  Player::LocalPlayer->PublishTeam(1);
  match.Run(0.1f);
  CHECK(Worn(Kind::Body) == "Chorister");
  CHECK_MESSAGE(SavedLoadout::ChosenTeam() == HumanTeam, "nobody has chosen the side that a match gives");
  RoomState::Set(&RoomState::TimeRemaining, 0.1f);
  CHECK(match.RunUntil([] { return !IsGarageOpen(); }, 3));
}

TEST_CASE(
    "In an air battle the stand wears what will fly, and what is chosen there leaves the wheels alone") {
  OfflineMatch match({.gamemode = Gamemode::AirBattles});
  ReachRank(12);
  Own(MovementType::Wings);
  // Asks the same question at two moments: for the movement that is saved for this side and body.
  // During the air battle it answers with the wings, and after leaving the match with something
  // else, because what is chosen for flying is kept apart.
  const auto savedHere = [] {
    return MovementType(
        SavedLoadout::GetSavedCustomizable(Kind::Movement, 0, HumanTeam, BodyType::StandardV2));
  };
  Player::LocalPlayer->PublishTeam(HumanTeam);
  OpenGarage(match);
  // Nothing has been chosen for the air yet, so the stand shows a part that flies instead of the
  // usual wheels.
  CHECK(Worn(Kind::Movement) == "Food Mixer");
  Click("Slots/Movement0");
  match.Run(0.3f);
  ChoosePart(match, "Borrowed Wings");
  CustomizeScreen::SetVisible(false);
  // The wings have to reach the match's robot as well, not only the stand.
  CHECK(SpawnIn(match).HasWings());
  CHECK(savedHere() == MovementType::Wings);
  NetworkManager::LeaveToMainMenu();
  CHECK(savedHere() != MovementType::Wings);
}

TEST_CASE("A perk that is only tried on never reaches the robot in the match") {
  OfflineMatch match;
  Player& robot = SpawnIn(match);
  OpenGarage(match);
  Click("Kinds/Perk 1");
  Click("Cells/Sharp Tongue");
  // Two robots are compared here, the one on the stand and the one in the match. The perk is not
  // paid for, so only the stand may have it.
  CHECK(CustomizeScreen::Instance->Robot().BodyClassCustomizationEquipped(Perk1Type::Deathify));
  CHECK_FALSE(robot.BodyClassCustomizationEquipped(Perk1Type::Deathify));
}

TEST_CASE_FIXTURE(InGarage, "It says why a purchase fails") {
  ReachRank(12);
  Press("Slots/Weapon0");
  ChoosePart(*this, "Overtime");
  // Presses again and reads the reason afresh, as each step below clears one obstacle to uncover
  // the next: the missing prices, then the login, then the credits.
  const auto refusal = [&] {
    Press("Purchase/Buy");
    return TextAt("Purchase/Reason");
  };
  CHECK(refusal() == "Cannot purchase offline");
  Offers::Current().GotPrices = true;
  CHECK(refusal() == "You must log in to buy items");
  AccountState::Current().loggedInUsername = "Ada";
  CHECK(refusal() == "Not enough credits!");
  CHECK_FALSE(IsOnScreen("NotEnoughGold/Window"));
  PlainStore().Write("credits", 900);
  // The credits are written straight to the store, past the page, so it must be told to look
  // again.
  CustomizeScreen::Instance->RefreshSoon();
  Run(0.1f);
  CHECK_FALSE(IsOnScreen("Purchase/Reason"));
  Press("Groups/Aesthetics");
  Press("Slots/Camo0");
  ChoosePart(*this, "Bad Taste");
  CHECK(refusal() == "Not enough gold!");
  // Only a lack of gold opens a pop-up, with the price of 180 and the 100 that the player has.
  CHECK(TextAt("NotEnoughGold/Window/Text") == "Bad Taste costs 180 gold. You have 100.");
}

TEST_CASE("A part that is bought is saved at once") {
  TestGame game;
  const LocalBackend backend;
  LoadGarage(game);
  OpenMainMenu(game);
  AcceptPrivacy();
  game.AwaitAnswers();
  game.Run(0.3f);
  const int credits = AccountManager::Credits();
  Click("Safe/Skins");  // leads straight to the camos
  ChoosePart(game, "Cabbage");
  // The press that follows is refused, yet by the time the answers are in, the prices are known
  // again and the second press succeeds.
  Offers::Current().GotPrices = false;  // their answer was lost
  Click("Purchase/Buy");
  CHECK(TextAt("Purchase/Reason") == "Cannot purchase offline");
  game.AwaitAnswers();
  Click("Purchase/Buy");
  game.AwaitAnswers();
  game.Run(0.1f);
  // The camo costs 200. The sight below costs 100 more, hence 300 less than at the start.
  CHECK(AccountManager::Credits() == credits - 200);
  CHECK(IsOnScreen("Cabbage/Saved"));
  CHECK(TextAt("Message/Text") == "Yours now: Cabbage");
  CHECK_FALSE(IsOnScreen("Purchase/Buy"));

  Click("Groups/Modules");
  game.Run(0.1f);
  Click("Slots/Weapon0");
  game.Run(0.1f);
  Click("Kinds/Sight");
  game.Run(0.1f);
  const std::string& sight =
      PlayerCustomizables::GetCustomization(WeaponCustomizationType::Sight, int(SightType::DotRed))->name;
  Click("Cells/" + sight);
  game.Run(0.1f);
  Click("Options/Plate/Purchase/Buy");
  Click("Options/Plate/Head/Close");  // before the shop has answered
  game.AwaitAnswers();
  game.Run(0.1f);
  CHECK(AccountManager::Credits() == credits - 300);
  // The purchase was answered after its list had been closed, and still the sight is fitted.
  CHECK(TextAt("Kinds/Sight/Texts/Note") == sight);
}

namespace {
// Garage with a shop that really answers. As the answers come only when they are awaited, a test
// can press Buy, do something else and then call Settle to let the purchase arrive late.
struct Shopping : TestGame {
  Shopping() {
    LoadGarage(*this);
    OpenMainMenu(*this);
    AcceptPrivacy();
    AwaitAnswers();
    Click("Safe/Garage");
    Run(0.1f);
  }
  void Settle() {
    AwaitAnswers();
    Run(0.1f);
  }
  // Puts the credits on the backend and logs in again, since the account takes up what has changed
  // there when it logs in.
  void BecomeRich() {
    backend.Put("backend/House.json", R"({"newCredits": 5000})");
    AccountLogin::LogOut();
    AccountLogin::LogInAsRemembered();
    Settle();
  }
  const LocalBackend backend;
};
}  // namespace

TEST_CASE("What is bought is fitted, wherever the player is by the time that the shop answers") {
  // Between the purchase and its answer the player goes back one page, leaves the garage, or opens
  // the same slot again. The gun must end up in the second weapon slot each time.
  const std::vector<std::string> ways[] = {
      {"Head/Back"}, {"Head/Back", "Head/Back"}, {"Head/Back", "Slots/Weapon1"}};
  for (const auto& way : ways) {
    CAPTURE(Join(way, ", "));
    Shopping game;
    Click("Slots/Weapon1");
    ChoosePart(game, "Broom");
    Click("Purchase/Buy");
    for (const std::string& button : way) Click(button);
    game.Settle();
    CHECK(NameIn(*Scenes::AllOf<Player>().at(0), Kind::Weapon, 1) == "Broom");
  }
}

TEST_CASE_FIXTURE(Shopping,
                  "A turret that arrives late has a gun on each mount, and no page for one it lacks") {
  BecomeRich();
  // Lifts the limits of rank and class in the catalogue, so that only the purchase itself stands
  // between the player and the turret. It returns before the shop has answered.
  const auto buy = [this](TurretType type) {
    Turret& turret = PlayerCustomizables::Get(type);
    turret.minLevel = 0;
    turret.supportedClasses.push_back(ClassType::Assault);
    Click("Slots/Turret0");
    ChoosePart(*this, turret.name);
    Click("Purchase/Buy");
  };
  buy(TurretType::Heavy);
  // The garage is closed while the purchase is still under way, so the turret has to be fitted to
  // the menu's robot, with a gun on its third mount too.
  CustomizeScreen::SetVisible(false);
  Settle();
  const Player& shown = *Scenes::AllOf<Player>().at(0);
  CHECK(NameIn(shown, Kind::Turret) == "Penthouse");
  CHECK(NameIn(shown, Kind::Weapon, 2) == "Plan B");

  CustomizeScreen::SetVisible(true);
  Run(0.1f);
  buy(TurretType::Square);
  CustomizeScreen& garage = *CustomizeScreen::Instance;
  // Opens the page of the third gun and tries one on while the next turret is on its way. That
  // turret has no such mount, so its arrival must close the page rather than leave it on a slot
  // that is gone.
  garage.SelectTopButton(*garage.Robot().playerCustomization->Slot(Kind::Weapon, 2));
  garage.SetCustomization(PlayerCustomizables::Get(WeaponType::RPG));  // to be bought next
  Settle();
  CHECK(Worn(Kind::Turret) == "Pantry");
  CHECK_FALSE(garage.IsEditingPart());
}

TEST_CASE_FIXTURE(Shopping, "A hull that arrives late brings its own gun, which keeps its own sight") {
  BecomeRich();
  const Weapon &onNew = PlayerCustomizables::Get(WeaponType::MachineGun),
               &onOld = PlayerCustomizables::Get(WeaponType::Hammer);
  Customization& redDot = *PlayerCustomizables::GetCustomization(Kind::Weapon, 0, int(SightType::DotRed));
  redDot.cost = 0;
  // The sight is saved for the old gun only. The hull brings another gun into the same mount, and
  // the sight must not pass over to it.
  SavedLoadout::SaveAsSelected(redDot, onOld);
  CustomizeScreen& garage = *CustomizeScreen::Instance;
  CustomizedPart& mount = *garage.Robot().playerCustomization->Slot(Kind::Weapon);
  garage.Editor().SetCustomization(mount, onOld);
  PlayerCustomizables::Get(BodyType::Angled).minLevel = 0;
  ChoosePart(*this, "Doorstop");
  Click("Purchase/Buy");
  garage.SelectTopButton(mount);
  // The list of sights is open when the hull arrives, which is when the new gun could most easily
  // be given the old one's sight.
  garage.ToggleOptions(redDot.customizationType);
  Settle();
  CHECK(Worn(Kind::Body) == "Doorstop");
  CHECK(&garage.ActivePart() == &onNew);
  // Number 0 means that no sight is saved for the new gun.
  CHECK(SavedOption(onNew, redDot.customizationType).customizationID == 0);
}

TEST_CASE_FIXTURE(Shopping,
                  "A hull or legs that arrive once the garage is closed stand there when it opens") {
  BecomeRich();
  CustomizeScreen& garage = *CustomizeScreen::Instance;
  // The page moves on to the weapon before the garage closes, so the arriving part can't rely on
  // its own slot being the open one.
  const auto buyAndLeave = [&](PlayerCustomizable& part) {
    const Kind kind = part.customizationType;
    part.minLevel = 0;
    garage.SelectTopButton(*garage.Robot().playerCustomization->Slot(kind));
    garage.SetCustomization(part);
    Run(0.1f);
    Click("Purchase/Buy");
    garage.SelectTopButton(*garage.Robot().playerCustomization->Slot(Kind::Weapon));
    CustomizeScreen::SetVisible(false);
    Settle();
    CustomizeScreen::SetVisible(true);
    Run(0.1f);
    CHECK(Worn(kind) == part.name);
  };
  buyAndLeave(PlayerCustomizables::Get(BodyType::Angled));
  buyAndLeave(PlayerCustomizables::Get(MovementType::LiftedWheels));
}

TEST_CASE_FIXTURE(Shopping, "What the shop refuses isn't fitted when it is bought for another slot") {
  PlayerCustomizables::Get(AddonType::Regen).cost = 100;  // since then it has become dearer
  const std::string before = Worn(Kind::Addon);
  // The same addon is bought for one slot after the other. The first purchase is refused and the
  // second goes through, so the addon must appear in the second slot only, and not in the first
  // because of the earlier press.
  for (const char* slot : {"Slots/Addon0", "Slots/Addon1"}) {
    Click(slot);
    ChoosePart(*this, "Slow Cooker");
    Click("Purchase/Buy");
    Settle();
    Click("Head/Back");
    Run(0.1f);
  }
  CHECK(Worn(Kind::Addon) == before);
  CHECK(Worn(Kind::Addon, 1) == "Slow Cooker");
}

TEST_CASE_FIXTURE(Shopping, "Whoever logs in while the garage is open finds their own robot there") {
  const std::string standard = Worn(Kind::Body);
  const auto buyBroom = [this] {
    Click("Slots/Weapon1");
    ChoosePart(*this, "Broom");
    Click("Purchase/Buy");
  };
  // Ada gets a body and a gun of her own, so that her robot can be told from that of the account
  // used before.
  AccountLogin::TryRegister("Ada", "", "long enough");
  Settle();
  ChoosePart(*this, "Errand");
  buyBroom();
  Settle();
  ChoosePart(*this, "Plan B");
  Click("Head/Back");

  AccountLogin::LogOut();
  // Logging in as remembered leads to the other account, not to Ada, so the standard body must be
  // back both on the stand and in the save.
  AccountLogin::LogInAsRemembered();
  Settle();
  CHECK(Worn(Kind::Body) == standard);
  CHECK(CustomizeScreen::Instance->SavedBody().name == standard);
  CHECK(SavedLoadout::GetSelectedCustomizationID(PlayerCustomizables::Get(WeaponType::Sniper), 0) ==
        int(SightType::Sniper));

  // Bought by one account, with the login of another sent before the shop answers. Ada must find
  // Plan B in that slot: the Broom isn't hers to get on this occasion.
  buyBroom();
  AccountLogin::TryGetAccountInfo("Ada", "long enough");
  Settle();
  CHECK(Worn(Kind::Body) == "Errand");
  CHECK(Worn(Kind::Weapon, 1) == "Plan B");
}

TEST_CASE("Over a match, the garage deploys the saved robot once its body is free") {
  for (const Gamemode mode : {Gamemode::TeamDeathmatch, Gamemode::Conquest}) {
    TestGame game;
    HUD::PlaceEvenUnseen();
    StartMatch(game, {.map = "NEWMARS", .gamemode = mode});
    LoadGarage(game);
    // Skips the choice of a side, so the garage opens without anyone pressing a button.
    HUD::Instance->choosesTeam = false;
    REQUIRE(game.RunUntil(IsGarageOpen, 5));
    game.Run(0.1f);
    Player& robot = *Player::LocalPlayer;
    CHECK_FALSE(IsOnScreen("Frame/Deploy"));
    // Over a match just one side is offered, the one on which the player stands.
    CHECK(IsOnScreen("Sides/Human") != IsOnScreen("Sides/Alien"));
    Click("Slots/Addon0");
    ChoosePart(game, "Birthday Candles");
    // Locked, so it is only tried on. The robot must be deployed with the candles that were kept
    // just before.
    ChoosePart(game, "Slow Cooker");
    Click("Head/Back");
    game.Run(0.1f);
    Click("Slots/Weapon0");
    game.Run(0.1f);
    PointAt(PixelOf("Column/Parts"));
    // Scrolls to another gun without pressing it. Deploying counts as going on with it, so it has
    // to reach the match.
    FeedFrame({{.kind = InputEvent::MouseWheel, .moved = {0, -1}}});
    game.Run(1);

    // The body is given a delay of 2 seconds and then declared dead, which makes it unavailable
    // from this moment.
    PlayerCustomizables::Get(SavedLoadout::GetSavedBodyTypeForTeam(robot.team)).hangarRespawnDelay = 2;
    CustomizeScreen::Instance->SavedBody().Died();
    // Pressed too early: after the next 2 seconds the garage must still be open and the robot not
    // alive. The Space that follows finds the body free.
    Strike(Key::Return);
    game.Run(2);
    CHECK((IsGarageOpen() && !robot.IsAlive()));
    Strike(Key::Space);
    game.Run(1);
    CHECK_FALSE(IsGarageOpen());
    // In Conquest, the garage leads on to the choice of a place on the map, so the robot lives
    // only after a second press there.
    CHECK(robot.IsAlive() == (mode != Gamemode::Conquest));
    if (mode == Gamemode::Conquest) Click("Frame/Deploy");
    REQUIRE(game.RunUntil([&] { return robot.IsAlive(); }, 2));
    CHECK(NameIn(robot, Kind::Addon) == "Birthday Candles");
    CHECK(NameIn(robot, Kind::Weapon) == "Percussive Maintenance");
  }
}

TEST_CASE("Who looks at the scores until the garage opens comes in without them") {
  TestGame game;
  HUD::PlaceEvenUnseen();
  StartMatch(game, {.bots = 1});
  LoadGarage(game);
  Player& robot = SpawnForFight(game);
  Destroy(robot, *robot.enemyList[0]);
  // Tab is held from before the garage opens until after it, so the release comes where the scores
  // no longer listen. They must not be found open once the robot is back.
  FeedFrame({{InputEvent::KeyDown, Key::Tab}});
  REQUIRE(HUD::Instance->ShowsScores());
  REQUIRE(game.RunUntil(IsGarageOpen, 10));
  FeedFrame({{InputEvent::KeyUp, Key::Tab}});
  // Long enough for the destroyed body to be free again before the key is tried.
  game.Run(10);
  Strike(Key::Space);
  REQUIRE(game.RunUntil([&] { return robot.IsAlive(); }, 2));
  CHECK_FALSE(HUD::Instance->ShowsScores());
}

TEST_CASE("The key that closes a pop-up leaves the garage as it is") {
  // Both keys have a meaning in the garage too: Escape goes back and Return deploys. The pop-up
  // must use the press up entirely.
  for (const Key key : {Key::Escape, Key::Return}) {
    TestGame game;
    HUD::PlaceEvenUnseen();
    StartMatch(game, {.map = "NEWMARS"});
    LoadGarage(game);
    HUD::Instance->choosesTeam = false;
    REQUIRE(game.RunUntil(IsGarageOpen, 5));
    game.Run(0.1f);
    Click("Slots/Weapon0");
    game.Run(0.1f);
    CustomizeScreen::Instance->SayNotEnoughGold("Doorbell", 1200);
    game.Run(0.1f);
    Strike(key);
    game.Run(0.1f);
    CHECK_FALSE(IsOnScreen("NotEnoughGold/Window"));
    CHECK(CustomizeScreen::Instance->IsEditingPart());
    // One more second, so that a deployment set off by the same key would have had time to close
    // the garage.
    game.Run(1);
    CHECK(IsGarageOpen());
  }
}

TEST_CASE("The others see the robot as it was changed in the garage") {
  // Both clients run this same function. Number 1 changes its robot before entering, and then both
  // check the result, so the owner's view is tested along with the other's.
  TestClients().Run(2, [](TestClient& me) {
    if (me.number == 1) {
      OpenGarage(me);
      // Both sides are dressed alike, so the checks hold whichever side the player is given in the
      // match.
      for (const char* side : {"Sides/Human", "Sides/Alien"}) {
        Click(side);
        ChoosePart(me, "Understudy");
        Click("Slots/Weapon0");
        ChoosePart(me, "Percussive Maintenance");
      }
      Own();
      AccountState::Current().accountInfo.unlockedAccessories = {1};
      Click("Groups/Modules");
      me.Run(0.1f);
      Click("Tools/Accessories");
      me.Run(1);
      const CustomizeScreen& garage = *CustomizeScreen::Instance;
      const Vector3 hull = garage.stage->cameraPan->camera->ToScreen(garage.Robot().bodyCenter->Position());
      Drag(PixelOf("Cells/Traffic Cone"), {hull.x, hull.y});
      me.Run(0.1f);
      CHECK(garage.Robot().Object().FindBelow<AccessoryOnBot>() != nullptr);
      // Closed before the match is entered, so that the ornament is saved by then.
      CustomizeScreen::SetVisible(false);
    }
    EnterMatchAlive(me);
    // Clients are counted from 0 and players in the room from 1, so client 1 is player 2.
    const Player& changed = *Players::Find(2);
    // The changes arrive over the network some time after the robot does, so they are awaited. The
    // body is compared only after the gun has come.
    me.Await([&] { return NameIn(changed, Kind::Weapon) == "Percussive Maintenance"; });
    CHECK(NameIn(changed, Kind::Body) == "Understudy");
    // Ornaments that are hidden at the moment count as well, as it is their arrival that matters
    // and not whether they are drawn.
    me.Await([&] { return changed.Object().FindBelow<AccessoryOnBot>(Which::InactiveToo) != nullptr; });
    me.Meet();
  });
}

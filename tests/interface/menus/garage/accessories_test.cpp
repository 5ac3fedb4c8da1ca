// LABELS real_time
#include "catalogue/robot_accessory.h"

#include <doctest/doctest.h>

#include "assembly/accessory_on_bot.h"
#include "backend/account/account_login.h"
#include "catalogue/body.h"
#include "catalogue/turret.h"
#include "catalogue/weapon.h"
#include "core/passwords.h"
#include "menus/garage/camera_pan.h"
#include "menus/garage/garage_stage.h"
#include "menus/garage/robot_surface.h"
#include "picture/camera.h"
#include "picture/visual.h"
#include "support/full_menu.h"
#include "support/local_backend.h"
#include "support/test_clients.h"
#include "support/test_garage.h"
#include "widgets/controls/slider.h"

using doctest::Approx;

namespace {
constexpr int Cone = 1, Duck = 7;

// At the rank that shows the editor, with two ornaments.
struct Decorating : TestGame {
  // The rank and the two ornaments are granted before the garage opens, so the page finds them
  // when it is built.
  Decorating() {
    Own();
    AccountState::Current().accountInfo.unlockedAccessories = {Cone, Duck};
    OpenGarage(*this);
    Press("Tools/Accessories");
    Run(1);  // the camera comes to rest
  }

  void Press(std::string_view path) {
    Click(path);
    Run(0.05f);
  }
  // Follows the robot's body centre through the garage's camera. The height is added in the scene,
  // before projecting, so the same value moves the pixel less when the camera is farther away. The
  // garage must be open.
  static Vector2 PixelOfRobot(float up = 0) {
    const CustomizeScreen& garage = *CustomizeScreen::Instance;
    const Vector3 seen =
        garage.stage->cameraPan->camera->ToScreen(garage.Robot().bodyCenter->Position() + Up * up);
    return {seen.x, seen.y};
  }
  // The default pixel is worked out anew for each call, so it fits the view of that moment. The
  // card is scrolled into sight and given 0.3 seconds to rest, since a drag from a moving card
  // would begin somewhere else.
  void PutOn(const std::string& name, Vector2 pixel = PixelOfRobot()) {
    Panel& card = PanelAt("Cells/" + name);
    card.Object().FindAbove<ScrollPanel>()->Reveal(card);
    Run(0.3f);
    Drag(PixelOf("Cells/" + name), pixel);
    Run(0.1f);
  }
  // Reads the saved record for the body that is worn, whereas Shown counts what hangs on the
  // robot. Checking both tells a lost save from a missing model.
  static AccessoryInfo In(int place) {
    return RobotAccessory::GetSavedAccessoryInfo(CustomizeScreen::Instance->Robot().body->customizationID,
                                                 place);
  }
  // Looks straight down from 0.1 above the first ornament and expects to hit the given slot within
  // 0.04 of the ornament's base. The ray is first shifted a twentieth of the horizontal way to the
  // middle of the part, so that it doesn't miss beside an edge.
  static void CheckStandsOn(const CustomizedPart& slot) {
    const Vector3 base = Scenes::AllOf<AccessoryOnBot>().at(0)->Object().Position();
    // It may be on the very edge.
    const Vector3 inwards = OnPlane(slot.Shape()->Bounds().Middle() - base, Up) * 0.05f;
    const std::optional<SurfacePoint> below = SurfaceOn(*slot.player, {base + inwards + Up * 0.1f, -Up});
    REQUIRE(below);
    CHECK(below->slot == &slot);
    CHECK(Distance(below->point, base) < 0.04f);
  }
  static int Shown() {
    return int(CustomizeScreen::Instance->Robot().Object().AllBelow<AccessoryOnBot>().size());
  }
};
}  // namespace

TEST_CASE_FIXTURE(Decorating,
                  "An ornament sticks where it is dropped, and can be turned, sized and removed") {
  PutOn("Traffic Cone");
  Run(0.3f);
  CHECK(In(0).accessoryID == Cone);
  CHECK(Shown() == 1);
  CHECK(TextAt("Head/Count") == "ACCESSORIES\n1/10");
  const Vector3 placed = Scenes::AllOf<AccessoryOnBot>().at(0)->Object().Position();
  const Ray seen = CustomizeScreen::Instance->stage->cameraPan->camera->Through(PixelOfRobot());
  // The length of this cross product with a unit direction is the distance from the ornament to
  // the line of sight, so it must lie within 0.02 of what was under the pointer, however deep in
  // the picture.
  CHECK(Length(Cross(placed - seen.start, Unit(seen.direction))) < 0.02f);

  const float frame = PanelAt("Accessories/Marks").Extent().x;
  WidgetAt<Slider>("Size/Slider").Set(2);
  Run(0.1f);
  // Twice the size has to widen the marks clearly, but not exactly twofold, so half as much again
  // is enough.
  CHECK(PanelAt("Accessories/Marks").Extent().x > 1.5f * frame);
  WidgetAt<Slider>("Turn/Slider").Set(-90);
  CHECK(In(0).scale == 2);
  const Rotation before = Euler(In(0).eulerAngles);
  Press("Steps/Over");
  const Rotation over = Euler(In(0).eulerAngles);
  // The quarter turn is multiplied on the right, so it is about the ornament's own axis as it then
  // stands, not about the world's. The angle between expected and found turn must stay under 1
  // degree. The next step builds on this one in the same way with 45 degrees.
  CHECK(Angle(over, before * About(Right, 90)) < 1);
  Press("Steps/Aside");
  CHECK(Angle(Euler(In(0).eulerAngles), over * About(Up, 45)) < 1);

  Press("Controls/Remove");
  CHECK(Shown() == 0);
  CHECK_FALSE(IsOnScreen("Controls/Remove"));
}

TEST_CASE_FIXTURE(Decorating,
                  "An ornament stands on any turret and gun, and is back in its place with its own") {
  Own(TurretType::Armored, WeaponType::Shotgun);
  // Puts a part on the garage's robot and returns its slot. checkStays goes on using that slot
  // after other parts have been worn in it, so the slot has to outlast its parts.
  const auto wear = [](auto part) {
    const CustomizeScreen& garage = *CustomizeScreen::Instance;
    const PlayerCustomizable& worn = PlayerCustomizables::Get(part);
    CustomizedPart& slot = *garage.Robot().playerCustomization->Slot(worn.customizationType);
    garage.Editor().SetCustomization(slot, worn);
    return &slot;
  };
  // Saves an ornament on one part, changes to another and back. On the other part the model must
  // move to that part's surface while the record stays as chosen, and on the return the model must
  // stand exactly where the record says.
  const auto checkStays = [&](auto own, auto other) {
    CustomizedPart& slot = *wear(own);
    // Two above the middle of the part lies outside it, so the ray downwards meets its surface
    // from above. The check that follows makes sure that nothing of another slot is in between.
    const Vector3 top = slot.Shape()->Bounds().Middle() + Up * 2;
    const std::optional<SurfacePoint> below = SurfaceOn(*slot.player, {top, -Up});
    REQUIRE((below && below->slot == &slot));
    // The place is stored relative to the slot, with no turn and a scale of 1.
    const AccessoryInfo chosen{Cone, slot.Object().ToLocal(below->point), {}, 1, slot.customizationType};
    RobotAccessory::SaveAccessoryInfo(slot.player->body->customizationID, 0, chosen);
    wear(other);
    CheckStandsOn(slot);
    CHECK(In(0) == chosen);
    wear(own);
    CHECK(Scenes::AllOf<AccessoryOnBot>().at(0)->Object().local.position == chosen.position);
  };
  checkStays(TurretType::Mini, TurretType::Armored);
  checkStays(TurretType::Armored, TurretType::Mini);
  checkStays(WeaponType::MachineGun, WeaponType::Shotgun);
  checkStays(WeaponType::Shotgun, WeaponType::MachineGun);
  // Fitting the ornament to other parts must not count as an edit by the player.
  CHECK_FALSE(RobotAccessory::editedAccessories());
}

TEST_CASE_FIXTURE(Decorating,
                  "An ornament on the robot follows the pointer that pulls it, and the view stays") {
  PutOn("Traffic Cone");
  Run(0.3f);
  const CameraPan& view = *CustomizeScreen::Instance->stage->cameraPan;
  const auto base = [&] {
    const Vector3 seen = view.camera->ToScreen(Scenes::AllOf<AccessoryOnBot>().at(0)->Object().Position());
    return Vector2{seen.x, seen.y};
  };
  const Vector3 angles = view.lookAngles;
  // The ornament is taken 0.15 above the robot's centre and not at its base, so it must move by
  // the same way as the pointer instead of jumping to it.
  const Vector2 before = base(), way{-40, 10}, held = PixelOfRobot(0.15f);
  // The new size is set before the drag, to show that pulling keeps it.
  WidgetAt<Slider>("Size/Slider").Set(2);
  Drag(held, held + way);
  Run(0.1f);
  CHECK(Length(base() - before - way) < 2);
  CHECK(In(0).scale == 2);
  CHECK(view.lookAngles == angles);
  // The same gesture on empty ground turns the view, and the ornament stays selected meanwhile.
  Drag({1100, 120}, {1150, 120});  // beside the robot
  CHECK(view.lookAngles != angles);
  CHECK(IsOnScreen("Controls/Remove"));
}

TEST_CASE_FIXTURE(Decorating, "An ornament that is still held when the page closes leaves the robot") {
  const Vector2 card = PixelOf("Cells/Traffic Cone");
  // Pressed and moved without a release, so the ornament is still in the hand while the page
  // closes.
  FeedFrame({{InputEvent::MouseMove, Key::None, card}, {InputEvent::KeyDown, Key::Mouse0, card}});
  FeedFrame({{InputEvent::MouseMove, Key::None, PixelOfRobot()}});
  // Counted while the held ornament already hangs on the robot, so exactly one child must be gone
  // at the end, even though the button is released only after the page has closed.
  const size_t parts = CustomizeScreen::Instance->Robot().Object().Children().size();
  Strike(Key::Escape);
  FeedFrame({{InputEvent::KeyUp, Key::Mouse0, PixelOfRobot()}});
  Run(0.1f);
  CHECK(CustomizeScreen::Instance->Robot().Object().Children().size() == parts - 1);
}

TEST_CASE_FIXTURE(Decorating, "A drag over the picture of an ornament turns and tilts it") {
  Press("Cells/Traffic Cone");
  SceneObject& tilt = *CustomizeScreen::Instance->stage->Object().At("Showcase/Thing/Tilt");
  const Vector2 picture = PixelOf("Info/Preview");
  Drag(picture, picture + Vector2{100, 20});
  // The drag of 100 across and 20 up gives 60 and 12 degrees, which is 0.6 degrees for each pixel.
  CHECK(Angle(tilt.local.rotation, {}) == Approx(12).epsilon(0.01));
  CHECK(Angle(tilt.At("Turn")->local.rotation, {}) == Approx(60).epsilon(0.01));
  Drag(picture, picture + Vector2{0, 300});
  // Another 300 pixels would bring the tilt from 12 to 192 degrees, so 60 is the limit at which it
  // stops.
  CHECK(Angle(tilt.local.rotation, {}) == Approx(60).epsilon(0.01));
}

TEST_CASE_FIXTURE(Decorating, "Ten fit on a body, the lowest free place is filled, and a tap selects") {
  // Eleven tries, each 0.03 higher than the last, of which the eleventh finds no place.
  for (int i = 0; i < 11; i++) PutOn("Rubber Duck", PixelOfRobot(0.03f * i));
  CHECK(Shown() == 10);
  PutOn("Garden Gnome");  // not owned
  CHECK(IsOnScreen("Info/Buy"));
  // Empties a place in the middle of the row directly in the record. The next ornament must go
  // there and not behind the last one.
  RobotAccessory::SaveAccessoryInfo(CustomizeScreen::Instance->Robot().body->customizationID, 3, {});
  PutOn("Traffic Cone", PixelOfRobot(0.2f));
  CHECK(In(3).accessoryID == Cone);
  CHECK(IsOnScreen("Controls/Remove"));
  ClickAt({1100, 120});  // beside the robot
  Run(0.05f);
  CHECK_FALSE(IsOnScreen("Controls/Remove"));
  ClickAt(PixelOfRobot(0.25f));
  Run(0.05f);
  CHECK(IsOnScreen("Controls/Remove"));

  // One goes with the gun that is taken off, and then leaves its place to another.
  Player& robot = CustomizeScreen::Instance->Robot();
  // Hands the ornament in place 5 over to the gun, so that it disappears along with the gun. The
  // count falls to 9, and the next cone takes place 5 and brings it back to 10.
  AccessoryInfo onGun = In(5);
  onGun.parentCustomizationType = CustomizationType::Weapon;
  RobotAccessory::SaveAccessoryInfo(robot.body->customizationID, 5, onGun);
  robot.playerCustomization->SetCustomization(PlayerCustomizables::Get(WeaponType::None), 0);
  Run(0.5f);
  CHECK(TextAt("Head/Count") == "ACCESSORIES\n9/10");
  PutOn("Traffic Cone", PixelOfRobot(0.1f));
  CHECK(In(5).accessoryID == Cone);
  CHECK(Shown() == 10);
  Press("Accessories/Clear");
  CHECK(Shown() == 0);
}

namespace {
// Starts with a fresh account on a local backend and a rank that shows the ornaments. The backend
// is a member, so it exists before the constructor's body sends its first request, although it is
// declared last.
struct Registered : TestGame {
  Registered() {
    LoadGarage(*this);
    OpenMainMenu(*this);
    AcceptPrivacy();
    AwaitAnswers();
    Run(0.3f);
    ReachRank(12);
    Click("Safe/Garage");
    Run(0.1f);
  }
  const LocalBackend backend;
};
}  // namespace

TEST_CASE("Who has decorated a robot on another machine goes on from there, though the game was open here") {
  Registered game;
  const AccountState& account = AccountState::Current();
  // Builds the record as the account keeps it: the number of the body, a separator and the
  // ornament's own text.
  const std::string there = Text(CustomizeScreen::Instance->Robot().body->customizationID, "%SEP%",
                                 AccessoryInfo{.accessoryID = Duck, .scale = 1}.GetSaveStringForAccount());
  // Sent past the game, as another machine would do it, so the game here knows nothing of it until
  // it asks.
  game.backend.Ask("save_accessories.php", WebForm{{"username", account.loggedInUsername},
                                                   {"password", PasswordHash(account.password)},
                                                   {"accessories", there}});
  Click("Tools/Accessories");
  game.AwaitAnswers();
  CHECK(Decorating::In(0).accessoryID == Duck);
}

TEST_CASE("Bought ornaments reach the account, whose older record doesn't undo what is being edited") {
  Registered game;
  Click("Tools/Accessories");
  game.Run(1);
  Click("Cells/Antenna Ball");
  game.Run(0.1f);
  CHECK(TextAt("Info/Price/Cost") == "60");
  Click("Info/Buy");
  game.AwaitAnswers();
  game.Run(0.1f);
  CHECK_FALSE(IsOnScreen("Info/Buy"));

  Drag(PixelOf("Cells/Antenna Ball"), Decorating::PixelOfRobot());
  game.Run(0.1f);
  CHECK(Decorating::In(0).accessoryID == 3);
  // The account's record dates from before the drag. Applying it now must leave the edited
  // ornament alone.
  AccountManager::ApplyAccountInfoToGame();
  CHECK(Decorating::In(0).accessoryID == 3);
  // Closing the garage is what sends the edit. Once the answer is there, nothing counts as edited
  // and the account holds the ornament.
  CustomizeScreen::SetVisible(false);
  game.AwaitAnswers();
  CHECK_FALSE(RobotAccessory::editedAccessories());
  CHECK(AccountManager::Info().savedAccessories.size() > 0);
}

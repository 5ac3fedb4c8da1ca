/*
 * Checks that a player can move and resize the parts of the HUD and finds them so again. A layout
 * is a text with a name and three numbers for each part; it is kept in the machine's stores and in
 * the account, and is sent to the backend when arranging ends. The tests play whole matches with
 * different stores and layouts and compare where the parts appear on the screen. They also feed in
 * layouts that no player could have made.
 */
#include <doctest/doctest.h>

#include "backend/account/account_manager.h"
#include "backend/account/account_state.h"
#include "backend/backend_protocol.h"
#include "base/store.h"
#include "core/screen_state.h"
#include "device/device.h"
#include "hud/arranging/customizable_hud_item.h"
#include "hud/hud.h"
#include "input/pilot.h"
#include "network/web/web.h"
#include "picture/display.h"
#include "support/hud_tour.h"
#include "support/temporary_folder.h"
#include "support/test_match.h"

using doctest::Approx;

namespace {
constexpr const char* Fire = "Fighting/Fire";

// On a machine with these stores, by a player whose account has this layout.
struct ArrangedMatch : TestGame {
  // The device, stores and account are set up before the match starts, so that its HUD is built
  // from them.
  explicit ArrangedMatch(const std::string& stores, const std::string& layout = "",
                         DeviceKind device = DeviceKind::Phone) {
    Device::kind = device;
    OpenStores(stores);
    AccountState::Current().loggedInUsername = "Ada";
    AccountState::Current().accountInfo.hudCustomization = layout;
    AccountManager::ApplyAccountInfoToGame();
    HUD::PlaceEvenUnseen();
    StartMatch(*this, {.bots = 1});
    SpawnIn(*this);
    Run(0.8f);
  }
  // The kind of device is shared by all tests, so it is put back for the next one.
  ~ArrangedMatch() { Device::kind = DeviceKind::Desktop; }
};
}  // namespace

TEST_CASE("a player arranges the HUD, and finds it so in the next match and on another machine") {
  const TemporaryFolder machine;
  std::string sent;
  // Keeps the layout that is sent, for use as another machine's account further down. Other
  // requests fail as if there were no connection.
  const auto keepLayout = [&](const WebRequest& request) {
    if (!request.address.ends_with("save_hud.php")) return WebAnswer{.error = "No route"};
    sent = request.Field("hud");
    return WebAnswer{Success};
  };
  Vector2 usual, chosen;
  float usualWidth = 0;
  {
    ArrangedMatch match(machine.path);
    Web::standIn = keepLayout;
    usual = PixelOf(Fire);
    usualWidth = PanelAt(Fire).OnScreen().Size().x;
    Click("Corner/Pause");
    Click("Pause/Frame/Arrange");
    match.Run(0.1f);
    Drag(usual, usual + Vector2{-300, 200});
    match.Run(0.1f);
    chosen = PixelOf(Fire);
    CHECK(chosen.x == Approx(usual.x - 300).epsilon(0.01));
    CHECK(chosen.y == Approx(usual.y + 200).epsilon(0.01));
    ClickAt(PixelOf("Size/Slider", {0.98f, 0.5f}));
    match.Run(0.1f);
    CHECK(PanelAt(Fire).OnScreen().Size().x > usualWidth * 1.3f);
    // The drag began on the fire button, which must not fire while it is being arranged.
    CHECK(!Pilot::Current().shootButtonDown);

    const Vector2 window = Display::Size();
    Display::Resize(1, 1);  // narrower than the slider
    match.Run(0.1f);
    Display::Resize(int(window.x), int(window.y));
    match.Run(0.1f);

    // Aims far past the screen's edge. A rectangle equals its overlap with the screen exactly when
    // it lies wholly inside.
    Drag(PixelOf("Minimap"), {-500, 5000});
    match.Run(0.1f);
    CHECK(PanelAt("Minimap").OnScreen().Within({{}, Display::Size()}) == PanelAt("Minimap").OnScreen());
    Click("Bar/Done");
    CHECK(IsOnScreen("Pause/Frame/Resume"));
    CHECK(!ScreenState::Current().arrangingHud);
    match.AwaitAnswers();
  }
  Web::standIn = nullptr;
  // Positions are sent as fractions of the screen, hence the 0. at the start.
  CHECK(sent.find("Fire,0.") != sent.npos);
  {
    // The account has no layout here, so it must come from the stores.
    ArrangedMatch match(machine.path);
    CHECK(Length(PixelOf(Fire) - chosen) < 2);
  }
  {
    // Zeros mean the usual place. They come from the account and must win over the layout still in
    // the stores.
    ArrangedMatch match(machine.path, "Fire,0,0,0;");  // as it was put back on another machine
    CHECK(Length(PixelOf(Fire) - usual) < 2);
  }
  // Empty stores: now the account alone brings the layout.
  ArrangedMatch match("", sent);
  CHECK(Length(PixelOf(Fire) - chosen) < 2);

  Click("Corner/Pause");
  Click("Pause/Frame/Arrange");
  match.Run(0.1f);
  Click("Bar/Reset");
  match.Run(0.1f);
  CHECK(Length(PixelOf(Fire) - usual) < 2);

  sent.clear();
  Web::standIn = keepLayout;
  // Done is never pressed, yet leaving the match has to save the reset and end the arranging.
  match.Load("raycasts");  // the match ends meanwhile
  match.Run(0.1f);
  CHECK(sent.find("Fire,0,0,0;") != sent.npos);
  CHECK(!ScreenState::Current().arrangingHud);
  Web::standIn = nullptr;
}

TEST_CASE("who arranges the HUD while looking through a sight finds all of it") {
  HUDMatch match({.bots = 1}, DeviceKind::Phone);
  match.Deploy();
  TakeGun(match, WeaponType::Sniper);
  Click("Fighting/Aim");
  match.Run(1);
  REQUIRE_FALSE(IsOnScreen("Minimap"));
  Click("Corner/Pause");
  Click("Pause/Frame/Arrange");
  match.Run(0.5f);
  CHECK(IsOnScreen("Minimap"));
  const float width = PanelAt("Vehicle/Weapon").OnScreen().Size().x;
  // Choosing a part brings up a slider near the pointer, and the same click must not move it, so
  // the width stays.
  ClickAt(PixelOf("Vehicle/Weapon", {0.5f, 0.9f}));  // beside the slider that this brings
  match.Run(0.1f);
  CHECK(PanelAt("Vehicle/Weapon").OnScreen().Size().x == Approx(width));
  Strike(Key::Escape);
  match.Run(0.1f);
  CHECK(IsOnScreen("Pause/Frame/Resume"));
  Device::kind = DeviceKind::Desktop;
}

TEST_CASE("no stored layout takes a control off the screen") {
  for (const DeviceKind device : {DeviceKind::Phone, DeviceKind::Desktop})
    for (const std::string layout :
         {"Fire,9,9,50;Jump,0.5",
          "Fire,0.0001,0.9999,0.0001;Stick,1,1,1e30;Minimap,1,0,-4;DesktopWeapon,1,1,99",
          "Weapon,0,0,0;;;,,,;Vitals,1e-30,1,1;DesktopVitals,0,1,7"}) {
      CAPTURE(layout);
      ArrangedMatch match("", layout, device);
      // One pixel of leeway for rounding.
      const Rectangle screen = Rectangle{{}, Display::Size()}.Grown(1);
      for (CustomizableHUDItem* item : HUD::Instance->Object().AllBelow<CustomizableHUDItem>()) {
        CAPTURE(item->hudItemName);
        const Rectangle seen = Panel::Of(item->Object()).OnScreen();
        CHECK(seen.Within(screen) == seen);
        // Being on the screen is not enough: a part shrunk to almost nothing couldn't be used.
        CHECK(seen.Size().y > 30);
      }
    }
}

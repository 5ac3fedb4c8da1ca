// The HUD in fights as they come: bots fight each other, and the player stands among them.
#include "base/text.h"
#include "hud/hud.h"
#include "input/pilot.h"
#include "picture/display.h"
#include "room/players.h"
#include "sheets/sheet.h"
#include "support/staging.h"

namespace {
// Lets thinking bots fight for a while, then puts the player close to an enemy and photographs the
// HUD. Take repeats the round: respawn if dead, find the busiest enemy, engage it, take the
// picture, and let the fight go on. The display is kept tiny except during a picture, as many
// frames pass in between. The kind of device is shared by the whole program, so the constructor
// sets it before the match starts and the destructor puts it back to Desktop.
class Fight : public TestGame {
 public:
  Fight(std::string name, const DirectStart& start, DeviceKind device = DeviceKind::Desktop)
      : name(std::move(name)) {
    Device::kind = device;
    HUD::PlaceEvenUnseen();
    StartMatch(*this, start, Bots::Thinking);
    SpawnIn(*this);
    Run(SecondsToMeet);
    // Created after the 25 seconds of approach, which thus run without a display.
    display.emplace(int(Tiny.x), int(Tiny.y));
    frameTime = 0.05f;
  }
  ~Fight() { Device::kind = DeviceKind::Desktop; }

  void Take(int pictures) {
    for (int number = 1; number <= pictures; number++) {
      if (!Player::LocalPlayer->IsAlive()) {
        Picture(Text(number, "_dead"));
        // A respawn is asked for once the HUD offers the choice of a spawn. Both waits have a
        // limit, 15 and 5 seconds.
        RunUntil([] { return HUD::Instance->Stage() == HUDStage::ChoosingSpawn; }, 15);
        Pilot::Current().RequestRespawnNoDelay();
        RunUntil([] { return Player::LocalPlayer->IsAlive(); }, 5);
        Run(0.5f);
      }
      // With no living enemy the picture is taken from where the player stands.
      if (Player* enemy = BusiestEnemy()) Engage(*enemy);
      Picture(Text(number));
      Run(3);
    }
  }

 private:
  static constexpr Vector2 Full{1280, 720}, Tiny{160, 90};
  static constexpr float SecondsToMeet = 25;
  std::string name;
  std::optional<TestDisplay> display;  // only once there is something to see

  // The one with most robots around.
  static Player* BusiestEnemy() {
    Player* busiest = nullptr;
    // Below any possible count, so the first candidate is taken. A robot counts itself and both
    // teams' robots within 50; on a tie the earlier one stays.
    long most = -1;
    for (Player* robot : Players::All()) {
      if (!robot->IsAlive() || robot->isMine || robot->SameTeamAs(*Player::LocalPlayer)) continue;
      const long near = std::ranges::count_if(Players::All(), [&](const Player* other) {
        return other->IsAlive() && Distance(other->centerPosition, robot->centerPosition) < 50;
      });
      if (near > most) most = near, busiest = robot;
    }
    return busiest;
  }

  void Engage(Player& enemy) {
    Player& me = *Player::LocalPlayer;
    // Flattened to the ground plane, and pointing from the enemy to the player, so the player
    // stays on its side and is moved to 28 away.
    const Vector3 way = Unit(Scale(me.centerPosition - enemy.centerPosition, {1, 0, 1}));
    PutOnGround(me, enemy.centerPosition + way * 28, HeadingOf(Along(-way)));
    Run(0.3f);
    AimAt(*this, enemy.centerPosition);
    Pilot::Current().SetShooting(true);
    Run(0.8f);
    // Aims again, because the enemy may have moved during the .8 seconds of fire.
    AimAt(*this, enemy.centerPosition);
  }

  void Picture(const std::string& what) {
    Display::Resize(int(Full.x), int(Full.y));
    // Three frames of .05 at full size, so the HUD is up to date with it before the picture.
    Run(0.15f);
    Display::SavePicture(SheetFile(Text(name, "_", what, ".png")));
    Display::Resize(int(Tiny.x), int(Tiny.y));
    FeedFrame({});
    // Engage leaves the trigger held so that the picture shows the shooting; it is let go here,
    // before the next run.
    Pilot::Current().SetShooting(false);
  }
};
}  // namespace

SHEET(fight_pictures) {
  constexpr int Pictures = 3;
  Fight("fight_red", {.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 15}).Take(Pictures);
  Fight("fight_white", {.map = "NEWWINTER", .bots = 15}).Take(Pictures);
  Fight("fight_violet", {.map = "Rift", .bots = 15}).Take(Pictures);
  Fight("fight_phone", {.map = "LastGarden", .bots = 15}, DeviceKind::Phone).Take(Pictures);
}

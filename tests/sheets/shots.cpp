// Each kind of shot as it leaves, flies and ends: from behind, through the sights, and as another robot fires
// it. GUN=name draws that gun alone, whichever it is.
#include <cstdlib>

#include "base/log.h"
#include "base/text.h"
#include "objects/scene.h"
#include "picture/quality.h"
#include "room/players.h"
#include "sheets/sheet.h"
#include "support/gun_range.h"
#include "support/pictures.h"
#include "support/staging.h"
#include "support/test_fight.h"
#include "weapons/bullets/bullet_pass_effect.h"

namespace {
// Fires a gun in three ways, with three pictures each, so nine for a gun. The logs it inherits
// tell when a shot has left and when it has ended, and the pictures are timed by them.
class Duel : HUDMatch, HitLog, ShotLog {
 public:
  Duel() : HUDMatch({.map = "NEWMARS", .gamemode = Gamemode::TeamDeathmatch, .bots = 1}) {
    frameTime = .1f;
    Deploy();
    EndProtection(*this);
    for (const BulletPassEffect* fire : Scenes::AllOf<BulletPassEffect>()) fire->Object().Destroy();
  }

  void Show(WeaponType type, const std::string& prefix) {
    Player &me = *Player::LocalPlayer, &enemy = Other(false);
    const Weapon& weapon = PlayerCustomizables::Get(type);
    // The first match counts: a punch needs the enemy within reach at 5.5, guided bullets get 80
    // to fly, beams and BlazeB0 get 16, and other guns 32.
    const float range = weapon.punch                                 ? 5.5f
                        : weapon.UsesGuidedBullets()                 ? 80
                        : weapon.beam || type == WeaponType::BlazeB0 ? 16
                                                                     : 32;
    PutOnGround(me, {-35, 0, 32}, 90);  // on the flat in the middle of the map
    Run(frameTime);
    PutAhead(enemy, 0, range, 130);
    for (Player* robot : {&me, &enemy}) robot->ActiveCarGun()->SetWeaponType(type);
    Run(.8f);
    FireOwn(enemy, prefix + "behind");
    Pilot::Current().ToggleAiming();
    FireOwn(enemy, prefix + "sights");
    Pilot::Current().ToggleAiming();

    // Now the enemy fires, and stands to the side at 22 at most, so that it is large enough to
    // see: 80 becomes 22, while 5.5 stays.
    PutAhead(enemy, -25, std::min(range, 22.f), 130);
    Run(.5f);
    AimAt(*this, Blend(me.centerPosition, enemy.centerPosition, .9f));
    // A punch has to reach the player. Other shots go to a point 5 ahead and 7 to the side, so
    // they cross the view instead of hitting the camera's robot.
    enemy.gunTarget = weapon.punch ? me.centerPosition : me.Object().ToWorld({7, 0, 5});
    Run(1);
    // Guided bullets are launched directly, with the player named as their target. Other guns fire
    // through the trigger, which is let go after the last picture.
    if (weapon.UsesGuidedBullets()) {
      enemy.FireExplosive(0, {.firePosition = enemy.ActiveCarGun()->MuzzlePosition(),
                              .muzzleForward = Unit(enemy.gunTarget - enemy.centerPosition),
                              .weaponType = type,
                              .targetPlayerID = me.playerID});
    } else {
      shots.clear();
      enemy.shooting = true;
    }
    Follow(weapon, 22, prefix + "other");
    enemy.shooting = false;
  }

 private:
  // The gun is filled and the aim settled before the log is emptied, so the first entry in it
  // belongs to this trigger pull.
  void FireOwn(const Player& target, const std::string& prefix) {
    CarGun& gun = *Player::LocalPlayer->ActiveCarGun();
    gun.RechargeNow();
    Run(.5f);
    AimAt(*this, target.centerPosition);
    Run(1);
    shots.clear();
    Pilot::Current().SetShooting(true);
    Follow(*gun.weapon, Distance(gun.MuzzlePosition(), target.centerPosition), prefix);
    Pilot::Current().SetShooting(false);
  }

  // Takes a shot as it leaves, half-way and at its end. Short frames are needed to catch these
  // moments, and the longer frame time is put back afterwards.
  void Follow(const Weapon& weapon, float range, const std::string& prefix) {
    Quality::current = Quality::Of(QualityLevel::High);  // the game lowers it on seeing such long frames
    const float usual = std::exchange(frameTime, 1 / 60.f);
    for (Player* robot : Players::All()) robot->SetMaxHealth();
    RunUntil([&] { return !shots.empty(); }, 2);
    // Ends of earlier shots must not count, or the last picture would come too soon.
    ends.clear();
    SheetScreen::Take(prefix + "_1.png");
    const bool flies = !weapon.punch && !weapon.beam;
    // Half the time of flight, but at least one frame: a range of 32 at a speed of 160 gives 0.1
    // s. Punches and beams don't fly and get a fixed time.
    Run(!flies ? .16f : std::max(frameTime, range / weapon.MuzzleVelocity() / 2));
    SheetScreen::Take(prefix + "_2.png");
    // Punches and beams are done at once. Mortars get up to 9 s because of their high arc.
    RunUntil([&] { return !flies || !ends.empty(); }, weapon.firesLikeMortar ? 9 : 2);
    Run(weapon.explosive ? .15f : .05f);
    SheetScreen::Take(prefix + "_3.png");
    frameTime = usual;
  }
};
}  // namespace

SHEET(shot_pictures) {
  using enum WeaponType;
  std::vector<WeaponType> guns{MachineGun, HeavyMachineGun, Shotgun,   Sniper,          Minigun, PlasmaRifle,
                               CrackL2,    BlazeB0,         RPG,       GrenadeLauncher, TigerT0, Doom,
                               RPG11,      S43TriRocket,    AirMortar, HealingBeam,     Hammer,  T2Sword,
                               Puncher};
  if (const char* name = std::getenv("GUN")) {
    const std::optional<WeaponType> gun = EnumeratorOf<WeaponType>(std::string_view(name));
    // An unknown name ends here, before a match is started.
    if (!gun) return Log::Error("there is no gun ", name);
    guns = {*gun};
  }
  // Comes before the duel, so the match already starts on the small screen.
  const SheetScreen screen;
  Duel duel;
  for (const WeaponType type : guns) duel.Show(type, SheetFile(Text(NameOf(type), "_")));
}

// Each addon in use on the own robot, and on another that stands ahead. ADDON=name draws that one alone.
#include <cstdlib>

#include "addons/airstrike.h"
#include "assembly/addon_on_vehicle.h"
#include "assembly/player_customization.h"
#include "base/text.h"
#include "catalogue/addon.h"
#include "catalogue/player_customizables.h"
#include "input/pilot.h"
#include "objects/scene.h"
#include "picture/quality.h"
#include "sheets/sheet.h"
#include "support/pictures.h"
#include "support/staging.h"
#include "support/test_fight.h"
#include "weapons/bullets/bullet_pass_effect.h"

namespace {
// Photographs addons in use on a staged match with one bot. The addon sheet goes through the named
// addon types and hands each fitting one to Show, which lets both robots use it in turn, or to
// Grind, which stands the own robot before a wall. The airstrike sheet stages a match of its own
// and plays the strike through the pilot's controls. Pictures are taken at set moments, so what
// runs between two of them decides what they show.
class Stage : HUDMatch {
 public:
  Stage() : HUDMatch({.map = "NEWMARS", .gamemode = Gamemode::TeamDeathmatch, .bots = 1}) {
    Deploy();
    EndProtection(*this);
    for (const BulletPassEffect* fire : Scenes::AllOf<BulletPassEffect>()) fire->Object().Destroy();
  }

  // Both robots carry the addon in slot 0 throughout. The first round has the own robot use it and
  // the second the enemy, while the view stays with the own robot.
  void Show(const Addon& addon, const std::string& prefix) {
    Player &me = *Player::LocalPlayer, &enemy = Other(false);
    for (Player* robot : {&me, &enemy}) robot->playerCustomization->SetCustomization(addon, 0);
    for (Player* user : {&me, &enemy}) {
      PutOnGround(me, {-35, 0, 32}, 90);  // on the flat in the middle of the map
      Run(.1f);
      // The enemy stands 30 ahead while the own robot is the user, but 14 ahead when its own addon
      // is the subject.
      PutAhead(enemy, -12, user == &me ? 30.f : 14, 130);
      for (Player* robot : {&me, &enemy}) robot->SetMaxHealth();
      Run(.8f);
      AimAt(*this, enemy.centerPosition);
      Quality::current = Quality::Of(QualityLevel::High);  // the game lowers it on seeing such long frames
      user == &me ? Pilot::Current().UseAddon(0) : user->GetAddonOnSlot(0)->Use();
      float shown = 0;
      for (const float moment : {.25f, .8f, 3.4f}) {
        // Moments count from the use, so each run covers just the difference: .25, then .55, then
        // 2.6 seconds.
        Run(moment - std::exchange(shown, moment));
        SheetScreen::Take(Text(prefix, user == &me ? "own_" : "other_", moment, ".png"));
        // Comes after the picture, so the one at .25 s still shows the addon held; the later
        // rounds merely repeat the release.
        Pilot::Current().AddonRelease(0);
      }
    }
  }

  // With its nose at the nearest wall, seen from the side.
  void Grind(const Addon& addon, const std::string& prefix) {
    constexpr float NoseToWall = 2.2f;
    Player& me = *Player::LocalPlayer;
    me.playerCustomization->SetCustomization(addon, 0);
    PutOnGround(me, {-35, 0, 32}, 90);
    Run(.1f);
    std::optional<Hit> wall;
    float heading = 0;
    // Tries 72 headings, 5 degrees apart, and keeps the nearest hit that is faced squarely: a dot
    // product of .95 allows about 18 degrees off the normal.
    for (int yaw = 0; yaw < 360; yaw += 5) {
      const Ray way{me.centerPosition, About(Up, yaw) * Forward};
      const std::optional<Hit> hit = CastRay(way, 200, {Layers::Mask({"Default"})});
      if (!hit || std::abs(Dot(hit->normal, way.direction)) < .95f ||
          (wall && wall->distance < hit->distance))
        continue;
      wall = hit;
      heading = yaw;
    }
    if (!wall) return;
    // Steps back from the hit point along the heading, so the robot's position is 2.2 short of the
    // wall and its nose points at it.
    PutAt(me, {wall->point - About(Up, heading) * Forward * NoseToWall, About(Up, heading)});
    me.movedSinceSpawned = true;
    Run(.3f);
    // Looks 60 degrees away from the heading, which gives the view from the side.
    AimAt(*this, me.centerPosition + About(Up, heading + 60) * Forward * 30);
    Quality::current = Quality::Of(QualityLevel::High);
    for (const float moment : {.2f, .4f, .6f}) {
      // The steps are equal, so moment serves for the file's name alone.
      Run(.2f);
      SheetScreen::Take(Text(prefix, moment, ".png"));
    }
  }
};
}  // namespace

SHEET(airstrike_pictures) {
  const SheetScreen screen;
  HUDMatch match({.map = "NEWMARS", .gamemode = Gamemode::Campaign, .bots = 1});
  match.Deploy();
  PutOnGround(*Player::LocalPlayer, {-35, 0, 32}, 90);
  match.Run(.5f);
  AimAt(match, Player::LocalPlayer->Object().ToWorld({0, -1, 45}));
  Airstrike::Instance->UseAirstrike();
  match.Run(.2f);
  Quality::current = Quality::Of(QualityLevel::High);
  SheetScreen::Take(SheetFile("airstrike_aim.png"));
  Pilot::Current().SetShooting(true);
  match.Run(.2f);
  Pilot::Current().SetShooting(false);
  // Starts at .2 because the trigger was already held that long; the first run is therefore 2
  // seconds.
  float shown = .2f;
  for (const float moment : {2.2f, 2.6f, 2.9f, 3.5f, 4.5f, 6.f}) {
    match.Run(moment - std::exchange(shown, moment));
    SheetScreen::Take(SheetFile(Text("airstrike_", moment, ".png")));
  }
}

SHEET(addon_pictures) {
  // Null when the variable is unset, and then no addon is filtered out by name.
  const char* only = std::getenv("ADDON");
  const SheetScreen screen;
  Stage stage;
  for (const auto& [name, number] : NamesOf(AddonType{}).All()) {
    const Addon& addon = PlayerCustomizables::Get(AddonType(number));
    if (addon.usesPerLife > 0 && addon.TypeOfAddon != AddonType::SelfDestruct && (!only || name == only))
      stage.Show(addon, SheetFile(Text("addon_", name, "_")));
    // Stands apart from the test above, so the Shredder gets its wall pictures whatever its
    // usesPerLife.
    if (addon.TypeOfAddon == AddonType::Shredder && (!only || name == only))
      stage.Grind(addon, SheetFile(Text("addon_", name, "_wall_")));
  }
}

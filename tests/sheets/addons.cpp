// Each addon in use on the own robot, and on another that stands ahead. ADDON=name draws that one alone.
#include <cstdlib>

#include "assembly/addon_on_vehicle.h"
#include "assembly/player_customization.h"
#include "base/text.h"
#include "catalogue/addon.h"
#include "catalogue/player_customizables.h"
#include "input/pilot.h"
#include "objects/scene.h"
#include "picture/display.h"
#include "picture/quality.h"
#include "sheets/sheet.h"
#include "support/pictures.h"
#include "support/staging.h"
#include "support/test_fight.h"
#include "weapons/bullets/bullet_pass_effect.h"
#include "widgets/canvas.h"

namespace {
constexpr int Width = 960, Height = 540, Shrunk = 12;  // between pictures, which saves most of the time

class Stage : HUDMatch {
 public:
  Stage() : HUDMatch({.map = "NEWMARS", .gamemode = Gamemode::TeamDeathmatch, .bots = 1}) {
    Deploy();
    EndProtection(*this);
    for (const BulletPassEffect* fire : Scenes::AllOf<BulletPassEffect>()) fire->Object().Destroy();
  }

  void Show(const Addon& addon, const std::string& prefix) {
    Player &me = *Player::LocalPlayer, &enemy = Other(false);
    for (Player* robot : {&me, &enemy}) robot->playerCustomization->SetCustomization(addon, 0);
    for (Player* user : {&me, &enemy}) {
      PutOnGround(me, {-35, 0, 32}, 90);  // on the flat in the middle of the map
      Run(.1f);
      PutAhead(enemy, -12, user == &me ? 30.f : 14, 130);
      for (Player* robot : {&me, &enemy}) robot->SetMaxHealth();
      Run(.8f);
      AimAt(*this, enemy.centerPosition);
      Quality::current = Quality::Of(QualityLevel::High);  // the game lowers it on seeing such long frames
      user == &me ? Pilot::Current().UseAddon(0) : user->GetAddonOnSlot(0)->Use();
      float shown = 0;
      for (const float moment : {.25f, .8f, 3.4f}) {
        Run(moment - std::exchange(shown, moment));
        Take(Text(prefix, user == &me ? "own_" : "other_", moment, ".png"));
        Pilot::Current().AddonRelease(0);
      }
    }
  }

 private:
  static void Take(const std::string& file) {
    Display::Resize(Width, Height);
    Canvas::LayOutAll();
    Display::Cull();
    Display::Draw();
    Display::SavePicture(file);
    Display::Resize(Width / Shrunk, Height / Shrunk);
  }
};
}  // namespace

SHEET(addon_pictures) {
  const char* only = std::getenv("ADDON");
  const TestDisplay display(Width / Shrunk, Height / Shrunk);
  Stage stage;
  for (const auto& [name, number] : NamesOf(AddonType{}).All()) {
    const Addon& addon = PlayerCustomizables::Get(AddonType(number));
    if (addon.usesPerLife > 0 && addon.TypeOfAddon != AddonType::SelfDestruct && (!only || name == only))
      stage.Show(addon, SheetFile(Text("addon_", name, "_")));
  }
}

// Who destroyed the own robot and with what, and how long it is until the return.
#include "assembly/shape_icon.h"
#include "backend/account/rank_tables.h"
#include "catalogue/body.h"
#include "catalogue/customization.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "robot/player.h"
#include "weapons/guns/car_gun.h"
#include "widgets/bar_gauge.h"
#include "widgets/image.h"
#include "widgets/label.h"

namespace {
// Finds the gun by its type among those the killer carries; if several match, the last one counts.
// Gives null for None and for a weapon that none of these guns is, so callers must check.
const Customization* OptionOf(const Player& killer, WeaponType weaponType, int optionKind) {
  const CarGun* used = nullptr;
  for (const CarGun* gun : killer.carGuns)
    if (gun->weaponType == weaponType && weaponType != WeaponType::None) used = gun;
  if (!used) return nullptr;
  return PlayerCustomizables::GetCustomization(
      CustomizationType::Weapon, optionKind,
      killer.GetSelectedCustomizationIDForCustomization(*used, optionKind));
}

// An empty name switches the image off, and a later one with a picture switches it on again, so
// one image can serve killer after killer.
void ShowIcon(Image& image, const std::string& icon) {
  image.picture = icon;
  image.SetEnabled(!icon.empty());
}
}  // namespace

// Show and ShowDamages fill separate parts and don't need each other, so the damages can be listed
// when there is no killer to show. Neither is repeated while the panel is open: the numbers stay
// as they were at the call. Show reads the killer's body without a check, so it must be set.
class KillerPanel : public Component {
  MEMBERS(KillerPanel);
  FIELD(Ref<Label>, killerText);
  FIELD(Ref<Label>, killerHealthText);
  FIELD(Ref<Label>, killerTotalHealthText);
  FIELD(Ref<Label>, killerShieldText);
  FIELD(Ref<BarGauge>, healthBar);
  FIELD(Ref<BarGauge>, shieldBar);
  FIELD(std::vector<Ref<Image>>, killerGraphics);  // in the colour of the killer's side
  FIELD(Ref<Image>, killerWeaponImage);
  FIELD(Ref<Label>, killerWeaponText);
  FIELD(std::vector<Ref<SceneObject>>, killerCustomizations);  // by the kind of option
  FIELD(Ref<Image>, killerBodyIcon);
  FIELD(Ref<Label>, killerBodyName);
  FIELD(Ref<Label>, killerClassText);
  FIELD(Ref<SceneObject>, killerDamagesReceivedParent);  // its children are the rows

  void Show(const Player& killer, WeaponType weaponType) {
    killerText->text = ShownName(killer);
    killerText->color = healthBar->color = ColorOf(killer);
    for (Image* graphic : killerGraphics) graphic->color = ColorOf(killer);
    ShowVitals(killer);
    ShowWeapon(killer, weaponType);
    killerBodyIcon->texture = PartIcon(*killer.body, killer.team);
    // Also switches the icon on again after a killer whose body had none.
    killerBodyIcon->SetEnabled(killerBodyIcon->texture != nullptr);
    killerBodyName->Say(killer.body->name);
    killerClassText->Say(std::string(NameOf(killer.body->classType)));
  }

  // Works on its own copy, as it drops and sorts entries. Those whose damager is gone are dropped
  // because ShowDamage reads the damager unchecked. The greatest damage comes first, equal ones
  // keep their order, and what exceeds the number of rows isn't shown.
  void ShowDamages(std::vector<DamageReceived> damages) {
    std::erase_if(damages, [](const DamageReceived& one) { return !one.damager || one.damage < 1; });
    std::ranges::stable_sort(damages, std::greater(), &DamageReceived::damage);
    for (size_t i = 0; const auto& row : killerDamagesReceivedParent->Children()) {
      row->SetActive(i < damages.size());
      // The index moves on only while entries are left, so the rows after that are hidden: 2
      // entries on 5 rows hide the last 3.
      if (i < damages.size()) ShowDamage(*row, damages[i++]);
    }
  }

 private:
  // Finds its parts by the names of the row's children, so the layout must keep Name, Picture,
  // Weapon and Damage. The damager must still exist.
  static void ShowDamage(SceneObject& row, const DamageReceived& received) {
    const Weapon& weapon = PlayerCustomizables::Get(received.weaponType);
    Label& name = *row.At("Name")->Find<Label>();
    name.text = ShownName(*received.damager);
    name.color = ColorOf(*received.damager);
    ShowIcon(*row.At("Picture")->Find<Image>(), weapon.sprite);
    row.At("Weapon")->Find<Label>()->Say(weapon.name);
    row.At("Damage")->Find<Label>()->text = Text(int(Round(received.damage)));
  }

  void ShowVitals(const Vitals& killer) {
    // Rounded up, so that a killer with 0.3 left reads 1 and not 0. Health and shield are added
    // before that: 80.2 and 20.5 give 101. The lower bound keeps a sum below zero from being
    // shown.
    killerHealthText->text = Text(int(std::ceil(std::max(killer.health + killer.shield, 0.f))));
    killerTotalHealthText->text = Text("/ ", int(std::ceil(killer.maxHealthCached + killer.maxShieldCached)));
    healthBar->share = ShareOfMost(killer.health, killer.maxHealthCached);
    shieldBar->share = ShareOfMost(killer.shield, killer.maxShieldCached);
    // This is a share of the full shield and not its points: 30 of 80 gives 37.5 and reads 38%.
    killerShieldText->text = Text(int(std::ceil(shieldBar->share * 100)), "%");
  }

  void ShowWeapon(const Player& killer, WeaponType weaponType) {
    const Weapon& weapon = PlayerCustomizables::Get(weaponType);
    ShowIcon(*killerWeaponImage, weapon.sprite);
    // The weapon is looked up for None as well, so its name has to be blanked here.
    killerWeaponText->Say(weaponType == WeaponType::None ? "" : weapon.name);
    for (int optionKind = 0; SceneObject * cell : killerCustomizations) {
      // The cell's place in the list is the kind of option, so the number must go up for hidden
      // cells too, before the loop skips the rest.
      const Customization* option = OptionOf(killer, weaponType, optionKind++);
      // An option with the ID 0 counts as no change and hides its cell, just as a missing option
      // does.
      const bool isChange = option && option->customizationID != 0;
      cell->SetActive(isChange);
      if (!isChange) continue;
      cell->FindBelow<Label>(Which::InactiveToo)->Say(option->name);
      Image& icon = *cell->FindBelow<Image>(Which::InactiveToo);
      ShowIcon(icon, option->icon);
      icon.color = option->iconColor;
    }
  }
};
COMPONENT(KillerPanel);

// What is known at the moment of death is filled in once by Enabled; only the fade and the
// countdown run on in LateUpdate. The HUD's lastDeath and the local player must be set before this
// is enabled, as both are read there unchecked.
class KilledScreen : public Component {
  MEMBERS(KilledScreen);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<PanelGroup>, fade);
  FIELD(Ref<KillerPanel>, killerPanel);
  FIELD(Ref<SceneObject>, countdown);
  FIELD(Ref<Label>, timeUntilRespawnText);
  FIELD(Ref<BarGauge>, respawnLoadingBar);
  FIELD(Ref<SceneObject>, newClassScreen);
  FIELD(Ref<Label>, newClassText);

 private:
  static constexpr float FadeStart = 0.8f, FadeEnd = 1;  // the wreck is seen first

  void Enabled() override {
    const LastDeath& death = HUD::Instance->lastDeath;
    const Player& robot = *Player::LocalPlayer;
    // A robot that destroyed itself has no killer to show, but the damages it received are still
    // listed below.
    const bool hasKiller = death.killer && death.killer != &robot;
    killerPanel->Object().SetActive(hasKiller);
    if (hasKiller) killerPanel->Show(*death.killer, death.weaponType);
    killerPanel->ShowDamages(robot.damagesReceived);
    countdown->SetActive(MatchManager::MayComeIn());

    const int level = ProjectedClassLevel(robot);
    // Compares with the level that the HUD holds from the spawn: 4 against 3 shows the news, 4
    // against 4 doesn't. The text is set either way.
    newClassScreen->SetActive(level > HUD::Instance->classLevelOnSpawn);
    newClassText->text = Text(Upper(Translate(std::string(NameOf(robot.body->classType)))), "\n<color=gold>",
                              Translate("LEVEL [x]", RankTables::GetRankName(level, true)), "</color>");
  }

  void LateUpdate() override {
    const LastDeath& death = HUD::Instance->lastDeath;
    // Nothing is seen for the first 0.8 s, then the screen comes in within 0.2 s: at 0.9 s it is
    // half there.
    fade->alpha = ShareOf(death.SecondsAgo(), FadeStart, FadeEnd);
    // The garage may hold the robot back for longer than this screen stays.
    const float wait = std::max(death.SecondsLeft(), HUD::SecondsUntilRobotIsReady());
    timeUntilRespawnText->text = CountdownText(wait);
    // The whole is the time gone and the time left together, so the bar is full just when the wait
    // ends. After 3 s with 2 s to go it stands at 3 / 5 = 0.6, and it falls back if the wait
    // grows.
    respawnLoadingBar->share = ShareOfMost(death.SecondsAgo(), death.SecondsAgo() + wait);
  }
};
COMPONENT(KilledScreen);

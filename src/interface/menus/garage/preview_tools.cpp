// For a closer look at the garage's robot: where it takes how much damage, and a match to try it in.
#include "assembly/player_part_collider.h"
#include "base/easing.h"
#include "catalogue/body.h"
#include "catalogue/ownership.h"
#include "catalogue/player_part_stats.h"
#include "menus/garage/customize_screen.h"
#include "menus/main/main_screen.h"
#include "objects/component_entry.h"
#include "objects/layers.h"
#include "objects/scene.h"
#include "physics/collider.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "widgets/controls/button.h"
#include "widgets/controls/toggle.h"

class PreviewTools : public GarageSection {
  MEMBERS(PreviewTools);
  FIELD(Ref<Toggle>, showCollisionToggle);
  FIELD(Ref<Button>, testButton);
  FIELD(Ref<SceneObject>, labels);  // these would hide what is shown
  FIELD(Ref<SceneObject>, legend);

  void Refresh() override {
    const CustomizeScreen& garage = Garage();
    const bool isThere = garage.selectedCustomizationGroup == CustomizationGroup::Modules;
    showCollisionToggle->Object().SetActive(isThere);
    testButton->Object().SetActive(!CustomizeScreen::IsInMatch());
    testButton->isOff = !Ownership::Unlocked(*garage.Robot().body);  // another one would come into the match
    if (!isThere || garage.IsEditingAccessories()) showCollisionToggle->Set(false);
    if (showingCollision) SetCollisionVisible(true);
  }

  void SetCollisionVisible(bool visible) {
    showingCollision = visible;
    Player& robot = Garage().Robot();
    robot.figure->coat.opacity = visible ? 0.5f : 1;
    robot.figure->coat.saturation = visible ? 0 : 1;
    if (labels->IsActive() == visible) Garage().RefreshSoon();
    labels->SetActive(!visible);
    legend->SetActive(visible);
    for (Ref<SceneObject>& shown : visibleCollision)
      if (shown) shown->Discard();
    visibleCollision.clear();
    if (!visible) return;
    for (PlayerPartCollider* part : robot.activePPCs)
      if (part && part->collider && part->collider->isHitBox && part->partType != PartType::ShootThrough)
        Draw(*part);
  }
  OPERATION(SetCollisionVisible)

  void TestRobot() {
    Garage().KeepTriedOn();
    Scenes::AllOf<MainScreen>().at(0)->BotPractice();
  }
  OPERATION(TestRobot)

 private:
  bool showingCollision = false;
  std::vector<Ref<SceneObject>> visibleCollision;

  void Enabled() override { showCollisionToggle->Set(false); }

  // Green takes little damage, red the most.
  void Draw(const PlayerPartCollider& part) {
    constexpr float MostDamage = 1.4f, Opacity = 0.3f;  // less hardly shows in linear light
    const auto* box = dynamic_cast<const BoxCollider*>(part.collider.Get());
    if (!box) return;
    const float factor =
        part.totalDamageMultiplier * PlayerPartStats::Current().GetPartInfo(part.partType).damageMultiplier;
    const float harm = Clamp01(factor / MostDamage);
    SceneObject& shown = part.Object().AddChild("VisibleCollider");
    shown.tag = "VisibleCollider";
    shown.layer = Layers::Number("Effect");
    shown.local.position = box->middle;
    shown.localScale = box->size;
    shown.Add<MeshVisual>([&](MeshVisual& visual) {
      visual.mesh = Assets::Find<Mesh>("Cube");
      visual.material = Assets::Find<Material>("Tint");
      visual.values["color"] = Color{harm * harm, (1 - harm) * (1 - harm), 0, Opacity};  // as seen
    });
    visibleCollision.push_back(shown);
  }
};
COMPONENT(PreviewTools);

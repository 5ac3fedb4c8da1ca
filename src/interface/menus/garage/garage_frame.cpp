// What lies round the garage's pages: title, sides, groups, and the buttons along the bottom.
#include "backend/account/account_manager.h"
#include "catalogue/body.h"
#include "device/device.h"
#include "language/language_manager.h"
#include "menus/garage/camera_pan.h"
#include "menus/garage/garage_stage.h"
#include "menus/garage/garage_texts.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "widgets/controls/button.h"
#include "widgets/controls/slider.h"
#include "widgets/label.h"

class GarageFrame : public GarageSection {
  MEMBERS(GarageFrame);
  FIELD(Ref<Label>, topTitle);
  FIELD(Ref<SceneObject>, teamButtons);
  FIELD(Ref<SceneObject>, groupButtons);
  FIELD(Ref<SceneObject>, classColumn);  // these two make way for the sub-options
  FIELD(Ref<SceneObject>, partColumn);
  FIELD(Ref<SceneObject>, statsPlate);
  FIELD(Ref<SceneObject>, randomizeButton);
  FIELD(Ref<SceneObject>, accessoriesButton);
  FIELD(Ref<SceneObject>, testFireButton);
  FIELD(Ref<Panel>, middle);  // of what the page leaves free
  FIELD(Ref<Slider>, zoomSlider);
  FIELD(Ref<Panel>, bodyStrip);
  FIELD(Ref<Button>, respawnButton);
  FIELD(Ref<SceneObject>, chatButton);
  FIELD(Ref<Label>, delayUntilNextRespawnText);

  void Refresh() override {
    const CustomizeScreen& garage = Garage();
    const bool isInMatch = CustomizeScreen::IsInMatch();
    const bool isOverview = !garage.IsEditingPart() && !garage.IsEditingAccessories();
    topTitle->Say(garage.IsEditingAccessories() ? "Accessories"
                  : isOverview                  ? "Garage"
                                                : garage.activeCustomizedPart->partName);
    Choose(*teamButtons, garage.Robot().team, isInMatch);
    Choose(*groupButtons, int(garage.selectedCustomizationGroup), false);

    const bool isAesthetics = garage.selectedCustomizationGroup == CustomizationGroup::Aesthetics;
    statsPlate->SetActive(garage.IsEditingPart() || (isOverview && !isAesthetics));
    zoomSlider->Object().SetActive(!isOverview);
    const int leastRank = GameSettings::General().minLevelToShowAccessories;
    accessoriesButton->SetActive(AccountManager::Rank() >= leastRank);

    middle->PlaceAs(isOverview ? "C -14,-30" : garage.IsEditingAccessories() ? "C 230,-20" : "C 22,-50");
    constexpr float BesideIcon = 24;
    zoomSlider->OwnPanel().position.x = middle->position.x + BesideIcon;

    classColumn->SetActive(!garage.selectedCustomization);
    partColumn->SetActive(!garage.selectedCustomization);
    randomizeButton->SetActive(garage.selectedCustomizationGroup == CustomizationGroup::Modules);
    testFireButton->SetActive(garage.activeCustomizedPart->customizationType == CustomizationType::Weapon);
    bodyStrip->Object().SetActive(!garage.selectedCustomization);
    respawnButton->Object().SetActive(isInMatch);
    chatButton->SetActive(isInMatch);
    const std::string_view width = isInMatch ? "*-420" : "*-96";
    bodyStrip->PlaceAs(Device::kind == DeviceKind::Phone ? Text("BL 48,20 ", width, "x160")
                                                         : Text("BL 48,28 ", width, "x176"));
  }

  void TestFire(bool isDown) { Garage().stage->isTestFiring = isDown; }
  OPERATION(TestFire)
  void Zoom(float share) { Pan().Zoom(CameraPan::Farthest - share * ZoomRange); }
  OPERATION(Zoom)

 private:
  static constexpr float ZoomRange = CameraPan::Farthest - CameraPan::Nearest;

  CameraPan& Pan() const { return *Garage().stage->cameraPan; }

  static void Choose(SceneObject& row, int chosen, bool hidesOthers) {
    for (int i = 0; const auto& child : row.Children()) {
      const bool isChosen = i++ == chosen;
      child->Find<Button>()->isOn = isChosen;
      child->SetActive(isChosen || !hidesOthers);
    }
  }

  void Update() override {
    zoomSlider->Show((CameraPan::Farthest - Pan().lookDistance) / ZoomRange);
    if (!respawnButton->IsRunning()) return;
    const float delay = Garage().BodyToDeploy().DelayUntilNextRespawn();
    const float lock = Garage().deployWaitCounter;
    respawnButton->isOff = delay > 0 || lock > 0 || Garage().IsDeploying();
    delayUntilNextRespawnText->text = lock > 0                 ? Translate("WAIT [x]s", Text(std::ceil(lock)))
                                      : Garage().IsDeploying() ? Translate("Loading")
                                      : delay > 0              ? RespawnCountdown(delay)
                                                               : MatchStartText();
  }
};
COMPONENT(GarageFrame);

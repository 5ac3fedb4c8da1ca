// Shows off the camos on a robot of its own, which wears another one every few seconds. It stands where
// nobody sees it, and is there only while its picture is taken.
#include "assembly/player_customization.h"
#include "assembly/robot_parts.h"
#include "base/clock.h"
#include "base/random.h"
#include "catalogue/cosmetics.h"
#include "catalogue/player_customizables.h"
#include "core/screen_state.h"
#include "objects/component_entry.h"
#include "objects/template.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "player/player.h"
#include "widgets/image.h"

class ItemImageRenderer : public Component {
  MEMBERS(ItemImageRenderer);
  FIELD(Ref<Camera>, renderCamera);
  FIELD(Ref<Image>, picture);
  FIELD(RobotParts, parts);
  FIELD(bool, randomizeSkins) = true;
  FIELD(float, timeBetweenSkinRandomization) = 5;  // seconds

 private:
  Ref<Player> player;
  double timeLastRandomizedSkin = -INFINITY;

  void Update() override {
    constexpr double SettlingTime = 0.4;
    if (!randomizeSkins || !Display::IsOpen()) return;
    const double since = Clock::Unscaled() - timeLastRandomizedSkin;
    const bool isSeen = picture->OwnPanel().IsShown() && !ScreenState::Current().garageVisible;
    if (player && player->Object().IsActive()) {
      if (!isSeen)
        GiveUp();
      else if (since > SettlingTime)
        TakePicture();
    } else if (since > timeBetweenSkinRandomization && isSeen) {
      WearAnother();
    }
  }

  void WearAnother() {
    timeLastRandomizedSkin = Clock::Unscaled();
    std::vector<const PlayerCustomizable*> camos;
    for (const PlayerCustomizable* camo : PlayerCustomizables::All(CustomizationType::Camo))
      if (camo->enabledForUse && !camo->isNone()) camos.push_back(camo);
    if (camos.empty()) return;
    if (!player) PlaceRobot();
    player->Object().SetActive(true);
    player->playerCustomization->Slot(CustomizationType::Camo)->SetCustomization(*OneOf(camos));
    player->FinishAssembly();
  }

  void PlaceRobot() {
    const auto prepare = [&](SceneObject& robot) {
      robot.Find<Player>()->isCustomizationPlayer = true;
      robot.Find<PlayerCustomization>()->firstParts = parts;
    };
    player = Assets::Find<Template>("Player")->PlaceUnder(Object(), prepare).Find<Player>();
  }

  // The garage has enough to draw as it opens. The next look at the menu begins with a new picture.
  void GiveUp() {
    player->Object().SetActive(false);
    timeLastRandomizedSkin = -INFINITY;
  }

  void TakePicture() {
    constexpr int Size = 128;
    const std::shared_ptr<Texture> taken = Texture::Blank(Size, Size);
    renderCamera->DrawTo(*taken);
    picture->texture = taken;
    player->Object().SetActive(false);
  }
};
COMPONENT(ItemImageRenderer);

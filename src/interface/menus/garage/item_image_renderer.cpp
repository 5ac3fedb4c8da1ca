// Shows off the camos: a hull that wears another one every few seconds.
#include "assembly/shape_icon.h"
#include "base/clock.h"
#include "base/random.h"
#include "catalogue/cosmetics.h"
#include "catalogue/player_customizables.h"
#include "core/screen_state.h"
#include "objects/component_entry.h"
#include "widgets/image.h"

class ItemImageRenderer : public Component {
  MEMBERS(ItemImageRenderer);
  FIELD(bool, randomizeSkins) = true;
  FIELD(float, timeBetweenSkinRandomization) = 5;  // seconds

 private:
  double timeLastRandomizedSkin = -INFINITY;

  void Update() override {
    const ScreenState& screens = ScreenState::Current();
    if (!randomizeSkins || screens.garageVisible ||
        Clock::Unscaled() - timeLastRandomizedSkin <= timeBetweenSkinRandomization)
      return;
    timeLastRandomizedSkin = Clock::Unscaled();
    std::vector<const PlayerCustomizable*> camos;
    for (const PlayerCustomizable* camo : PlayerCustomizables::All(CustomizationType::Camo))
      if (camo->enabledForUse && !camo->isNone()) camos.push_back(camo);
    if (!camos.empty()) Object().Find<Image>()->texture = PartIcon(*OneOf(camos), screens.garageTeam);
  }
};
COMPONENT(ItemImageRenderer);

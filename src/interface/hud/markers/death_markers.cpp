// Skulls that mark for a while where robots fell. There is one set over the view and one on the minimap.
#include "base/clock.h"
#include "base/easing.h"
#include "hud/hud_look.h"
#include "hud/markers/widget_pool.h"
#include "hud/markers/world_screen_item.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "tuning/game_settings.h"
#include "tuning/game_ui_settings.h"
#include "widgets/image.h"

class DeathMarker : public Component {
  MEMBERS(DeathMarker);
  FIELD(Ref<WorldScreenItem>, item);
  FIELD(Ref<Image>, skull);

  void Show(const Death& death) {
    timeDied = Clock::Now();
    robot = death.victim;
    wreck = death.victim.destroyedBody;
    item->targetPos = death.position + Up * Height;
    item->fullAlpha = 0;
    skull->color = ColorOf(death.victim);
  }

 private:
  static constexpr float Height = 3;  // clear of the wreck
  float timeDied = 0;
  Ref<Player> robot;
  Ref<SceneObject> wreck;  // an aircraft's comes down far from where it was hit

  // Over the view it waits until the blast has cleared.
  void Update() override {
    constexpr float FadeStart = 0.5f, FadeEnd = 1.25f;
    const float age = Clock::Since(timeDied);
    // The next wreck may be made of the same pieces before the mark is gone, even this robot's own.
    if (!robot || robot->destroyedBody != wreck) wreck = nullptr;
    if (wreck) item->targetPos = wreck->Position() + Up * Height;
    item->fullAlpha = item->onMinimap ? 1 : ShareOf(age, FadeStart, FadeEnd);
    Object().SetActive(age < GameSettings::UI().timeToShowDeathMarker);
  }
};
COMPONENT(DeathMarker);

class DeathMarkers : public Component {
  MEMBERS(DeathMarkers);
  FIELD(Asset<Template>, layout);
  FIELD(bool, showsOwnKills) = false;

 private:
  WidgetPool<DeathMarker> markers;

  void Created() override {
    markers.Use(layout, Object());
    Player::died.Subscribe(*this, &DeathMarkers::ShowDeathMarker);
  }

  void ShowDeathMarker(const Death& death) {
    constexpr size_t MostMarkers = 5;
    const Player* local = Player::LocalPlayer;
    if (!local || (death.killer == local && !showsOwnKills)) return;
    const GameUISettings& tuning = GameSettings::UI();
    if (death.victim.SameTeamAs(*local) ? tuning.showDeathMarkerForTeammates
                                        : tuning.showDeathMarkerForEnemies)
      markers.ShowNextOf(MostMarkers).Show(death);
  }
};
COMPONENT(DeathMarkers);

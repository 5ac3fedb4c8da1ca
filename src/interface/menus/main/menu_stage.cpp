// Puts the player's own robot behind the main menu. Its object is where the camera stands.
#include "assembly/customizable_turret.h"
#include "assembly/player_customization.h"
#include "backend/account/account_manager.h"
#include "base/clock.h"
#include "base/easing.h"
#include "camera/camera_manager.h"
#include "catalogue/saved_loadout.h"
#include "core/screen_state.h"
#include "objects/component_entry.h"
#include "objects/reference.h"
#include "objects/update_order.h"
#include "robot/player.h"
#include "widgets/theme.h"

class MenuStage : public Component {
  MEMBERS(MenuStage);
  static constexpr int order = UpdateOrder::Screens;  // the robot that the garage leaves is there at once
  FIELD(Ref<Player>, robot);
  FIELD(float,
        usualTurretHeight) = 1.5f;  // the place in the scene suits such a robot; for taller ones it backs off

 private:
  static constexpr float BackingRate = 6;
  bool isShown = false;
  Vector3 usualPlace;

  void FirstFrame() override {
    usualPlace = Object().Position();
    AccountManager::recordApplied.Subscribe(*this, [this] { isShown = false; });
    CameraManager::SetMenuViewpoint(Object());
  }

  void LateUpdate() override {
    if (!std::exchange(isShown, !ScreenState::Current().garageVisible) && isShown)
      Present(SavedLoadout::ChosenTeam());
    const float tallness =
        std::max(robot->customizableTurret->Object().Position().y / usualTurretHeight, 1.f);
    // Less than in proportion: a walker is tall, but no wider than a car.
    const Vector3 wanted = usualPlace * std::sqrt(tallness);
    const Vector3 place = Damp(Object().Position(), wanted, BackingRate, Clock::FrameTime());
    Object().MoveTo({place, Object().WorldRotation()});
  }

  void Present(int team) {
    robot->team = team;
    robot->paintOutsideRooms = SavedLoadout::PaintForTeam(team);
    robot->RefreshCamoEtc();
    robot->playerCustomization->ResetToSaved(team);
    Theme::UseAccents(team == AlienTeam ? "alien" : "human");
  }
};
COMPONENT(MenuStage);

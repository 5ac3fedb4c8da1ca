// Corner marks round the enemy that the player has spotted and aims at.
#include "base/clock.h"
#include "base/easing.h"
#include "camera/look_angles.h"
#include "effects/sound_player.h"
#include "hud/hud_look.h"
#include "hud/markers/name_tag.h"
#include "hud/markers/name_tags.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

// Width and height are clamped apart, so a robot far off ends in a square of 44 units whatever its
// shape. If half the view's height spans 10 metres at the robot's distance and the view is 1080
// units high, a metre is 1.1 * 1080 / 20 = 59.4 units, and a robot 2 metres wide gets about 119.
static Vector2 SizeOnScreen(const Player& robot, const HudView& view) {
  constexpr float Air = 1.1f, Least = 44, Most = 600;
  const Vector2 metres = SizeSeenBy(view.eye.pose.rotation, robot);
  const float unitsPerMetre = Air * view.Size().y / (2 * view.eye.HalfHeightAt(robot.distanceFromCamera));
  return {Clamp(metres.x * unitsPerMetre, Least, Most), Clamp(metres.y * unitsPerMetre, Least, Most)};
}

class EnemyBox : public OverView {
  MEMBERS(EnemyBox);
  FIELD(Ref<Image>, enemyBoxImage);
  FIELD(Ref<Label>, enemyBoxDistance);
  FIELD(Ref<SoundPlayer>, soundPlayer);
  FIELD(Asset<Sound>, enemyBoxSound);

 protected:
  void Place(const HudView& view) override {
    constexpr float PopScale = 2.2f, ShrinkSpeed = 8, SizeRate = 20;
    const Player* target = Target(view);
    // Whether a target was framed last time is kept nowhere but in the image's active state, so it
    // must be read before SetActive changes it. A straight change from one target to another
    // doesn't count as new and brings neither the pop nor the sound.
    const bool isNew = !enemyBoxImage->Object().IsActive();
    enemyBoxImage->Object().SetActive(target != nullptr);
    if (!target) return;
    if (isNew) soundPlayer->PlayAudioClip(enemyBoxSound);

    const float seconds = Clock::FrameTime();
    enemyBoxScalar = isNew ? PopScale : Toward(enemyBoxScalar, 1, ShrinkSpeed * seconds);
    // A new box takes its size at once, as the old value belongs to an earlier target. Otherwise
    // it covers a share of the gap, a third at 60 frames a second, and the clamp stops a frame
    // longer than 0.05 s from overshooting.
    size = size + (SizeOnScreen(*target, view) - size) * (isNew ? 1 : Clamp01(SizeRate * seconds));
    enemyBoxImage->color = ColorOf(*target);
    enemyBoxImage->OwnPanel().size = size * enemyBoxScalar;
    enemyBoxImage->OwnPanel().position = view.Of(target->centerPosition);
    enemyBoxDistance->text = Metres(target->distanceFromCamera);
  }

 private:
  float enemyBoxScalar = 1;
  Vector2 size;

  static const Player* Target(const HudView& view) {
    constexpr float WidestAngle = 3.5f;
    const Player* robot = view.local.playerAimAssistAimingAt;
    if (!robot || !robot->spottedByMe || !view.local.IsAlive() || !GameSettings::General().showEnemyBox)
      return nullptr;
    const NameTag* tag = NameTags::Instance->Find(*robot);
    const bool isInSight = tag && tag->visible && view.IsAhead(robot->centerPosition);
    return isInSight && robot->angleFromCamera <= WidestAngle ? robot : nullptr;
  }
};
COMPONENT(EnemyBox);

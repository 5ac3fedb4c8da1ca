// What the player sees and hears of locking on, and hears of being locked on.
#include "base/easing.h"
#include "hud/hud_look.h"
#include "hud/markers/follow_world_transform.h"
#include "hud/markers/widget_pool.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "room/players.h"
#include "sound/sound_source.h"
#include "weapons/bullets/bullet.h"
#include "weapons/bullets/guided_shots.h"
#include "weapons/guns/lock_on_system.h"
#include "widgets/image.h"

class EnemyLockon : public Component {
  MEMBERS(EnemyLockon);
  FIELD(Ref<FollowWorldTransform>, pin);
  FIELD(Ref<Image>, mark);
  FIELD(Ref<Image>, scaleDown);
  FIELD(Ref<SceneObject>, readyToFire);
  FIELD(float, lockedSize) = 84;
  FIELD(float, scaleDownSizeWhenNotReady) = 2;

  // Needs a marker that has a target, which Place checks before calling. The marker's state
  // decides which pieces show: the plain mark gives way to readyToFire once the gun may fire.
  void Show(const LockOnSystem::Marker& marker) {
    static const Tint locked = "gold";
    const Player& target = *marker.targetPlayer;
    // The frame closes in on the target as the lock progresses: 84 * 2 = 168 at progress 0, and 84
    // at 1.
    const float size = lockedSize * Blend(scaleDownSizeWhenNotReady, 1, marker.progress);
    pin->worldTransform = target.bodyCenter;
    mark->color = ColorOf(target);
    mark->Object().SetActive(!marker.ReadyToFire());
    scaleDown->color = marker.ReadyToFire() ? locked : mark->color;
    scaleDown->OwnPanel().size = {size, size};
    scaleDown->Object().SetActive(marker.lockingOn);
    readyToFire->SetActive(marker.ReadyToFire());
  }
};
COMPONENT(EnemyLockon);

class LockOnDisplay : public OverView {
  MEMBERS(LockOnDisplay);
  FIELD(Asset<Template>, layout);
  FIELD(Ref<SoundSource>, lockingOnSound);
  FIELD(Ref<SoundSource>, lockedOnSound);
  FIELD(Ref<SoundSource>, enemyLockingOnAudio);
  FIELD(Ref<SoundSource>, missileInboundAudio);

 protected:
  void Created() override {
    OverView::Created();
    enemyLockons.Use(layout, Object(), 8);
  }

  void Place(const HudView& view) override {
    const LockOnSystem& system = LockOnSystem::Current();
    size_t count = 0;
    // Only markers with a target advance the count, so the widgets in use stay together at the
    // front and HideFrom can clear the rest. The first Show fetches a widget from the pool, the
    // second fills it.
    for (const LockOnSystem::Marker& marker : system.Markers())
      if (marker.targetPlayer) enemyLockons.Show(count++).Show(marker);
    enemyLockons.HideFrom(count);

    // The two sounds exclude each other: the locking sound needs a target that is not locked yet,
    // and stops in the frame in which the lock is made.
    lockedOnSound->PlayWhile(system.LockedTarget());
    lockingOnSound->PlayWhile(system.CurrentTarget() && !system.LockedTarget());
    Warn(view.local);
  }

 private:
  WidgetPool<EnemyLockon> enemyLockons;

  // A missile on its way outranks an enemy still locking on, so only one warning sounds at a time.
  // Both sources are told in each frame, since a false condition matters as much as a true one.
  void Warn(const Player& local) {
    const auto isIncoming = [&](const Bullet* missile) { return GuidedShots::IsAimedAt(missile, local); };
    const auto isHunting = [&](const Player* robot) { return LockOnSystem::IsLockingOnto(*robot, local); };
    const bool isFiredAt = std::ranges::any_of(GuidedShots::Current().guidedBullets, isIncoming);
    missileInboundAudio->PlayWhile(isFiredAt);
    enemyLockingOnAudio->PlayWhile(!isFiredAt && std::ranges::any_of(Players::All(), isHunting));
  }
};
COMPONENT(LockOnDisplay);

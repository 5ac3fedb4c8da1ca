// What the guided launcher of this machine's robot may lock on, and how far each lock has come.
#pragma once
#include <vector>

#include "base/clock.h"
#include "objects/ref.h"

class CarGun;
class Player;

class LockOnSystem {
 public:
  static constexpr float SecondsToLock = 1.4f;

  // An enemy in sight, near the crosshair.
  struct Marker {
    Ref<Player> targetPlayer;
    bool lockingOn = false;  // it is the nearest to the crosshair
    float progress = 0;      // winds back while it isn't

    bool ReadyToFire() const { return lockingOn && progress == 1; }
  };

  static LockOnSystem& Current();
  const std::vector<Marker>& Markers() const { return markers; }
  const Marker* CurrentTarget() const;
  Player* LockedTarget() const;  // none until the lock is complete

  void Track(const CarGun& activeGun);  // in each frame

  static bool IsLockingOnto(const Player& hunter, const Player& prey);

 private:
  std::vector<Marker> markers;
  float timeLastRaycasted = LongAgo;

  void RefreshMarkers(const CarGun& gun);
  void ChooseTarget();
};

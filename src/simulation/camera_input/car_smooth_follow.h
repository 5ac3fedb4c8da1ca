// The game's one camera: behind the robot, through its sights, on its killer, in the menu and the garage.
#pragma once
#include "base/event.h"
#include "camera_input/follow_state.h"
#include "objects/component.h"

class CarSmoothFollow : public Component,
                        public FollowPlacement,
                        public LookState,
                        public SightView,
                        public ShakeState,
                        public DeathView {
  MEMBERS(CarSmoothFollow, FollowPlacement, DeathView);
  static constexpr int order = 10;  // once all that it may follow has moved
  static inline Ref<CarSmoothFollow> Instance;
  static inline Event<> viewPlaced;  // what is drawn over the view is placed now

  // look_input.cpp
  void DoLooking();  // at most once a frame
  void AddToLookDelta(Vector3 delta);

  // gun_target.cpp
  Vector3 GetGunTarget(bool setAndUseLimits, bool useSpherecast);
  void ApplyCameraRotationInGun(bool addShake);

  // spectating.cpp
  void StartSpectating();
  void StopSpectating();
};

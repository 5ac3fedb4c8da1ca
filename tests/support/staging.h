// Sets robots before the camera of a match, for what the HUD draws over the view.
#pragma once
#include "base/easing.h"
#include "camera/aim_ray.h"
#include "camera/car_smooth_follow.h"
#include "locomotion/headings.h"
#include "physics/cast.h"
#include "robot/player.h"
#include "support/test_hud.h"

inline void PutOnGround(Player& robot, Vector3 place, float heading = 0) {
  const std::optional<Hit> ground = CastRay({place + Up * 30, -Up}, 200, {Layers::Mask({"Default"})});
  PutAt(robot, {(ground ? ground->point : place) + Up, About(Up, heading)});
}

// So many degrees to the right of where the local robot faces.
inline void PutAhead(Player& robot, float degrees, float metres, float heading = 0) {
  const SceneObject& own = Player::LocalPlayer->Object();
  const float facing = HeadingOf(own.WorldRotation());
  PutOnGround(robot, own.Position() + About(Up, facing + degrees) * Forward * metres, facing + heading);
}

inline void AimAt(EmptyGame& game, Vector3 place) {
  for (int attempt = 0; attempt < 6; attempt++) {
    const Ray ray = CrosshairRay();
    const Vector3 missing = EulerOf(Along(place - ray.start)) - EulerOf(Along(ray.direction));
    CarSmoothFollow::Instance->AddToLookDelta({NormalizeAngle(missing.x), NormalizeAngle(missing.y), 0});
    game.Run(0.1f);
  }
}

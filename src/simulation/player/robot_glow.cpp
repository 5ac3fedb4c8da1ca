#include "player/robot_glow.h"

#include "base/easing.h"
#include "core/colors.h"
#include "core/frame_context.h"
#include "core/screen_state.h"
#include "objects/component_entry.h"
#include "picture/visual.h"
#include "robot/player.h"

COMPONENT(PlayerVisiblitiyThing);

void PlayerVisiblitiyThing::FirstFrame() {
  player = Object().FindAbove<Player>();
  renderer = Object().Find<MeshVisual>();
}

void PlayerVisiblitiyThing::LateUpdate() {
  constexpr float Reach = 3, FullSizeFrom = 50, LeastSize = .8f, MetresBehind = 3;
  constexpr float Strength = .65f, FriendsStrength = .3f, NeededFrom = 10, Brightness = 1.15f;
  const bool isShown = player->renderersShown && player->IsAlive() && !player->isMine &&
                       Player::LocalPlayer && !player->IsOnDisplay() &&
                       RendererTest::Draws(RendererTest::Priority::OtherPlayer);
  renderer->SetEnabled(isShown);
  if (!isShown) return;
  if (player->bodyCenter)
    dimensions =
        player->dimensionsCached * (Reach * Clamp(player->distanceFromCamera / FullSizeFrom, LeastSize, 1) *
                                    ScreenState::Current().whiteGlowSize);

  const Pose& view = FrameContext::Current().cameraPose;
  const SceneObject& robot = player->Object();
  const Vector3 ahead = view.rotation * Forward;
  const float alongRight = Dot(ahead, robot.World().rotation * Right), alongWay = Dot(ahead, robot.Ahead()),
              alongTop = Dot(ahead, robot.Above());
  const auto [x, y, z] = dimensions;
  Object().localScale = {Length({z * alongRight, x * alongWay, x * alongTop}),
                         Length({y * alongRight, y * alongWay, z * alongTop}), 1};
  const Vector3 angles = EulerOf(view.rotation);
  Object().MoveTo({player->centerPosition + Unit(player->centerPosition - view.position) * MetresBehind,
                   Euler({angles.x, angles.y, 0})});
  const bool isFriend = player->SameTeamAsLocalPlayer;
  Color color = isFriend ? Colors::Current().teamColor : Colors::Current().enemyColor;
  for (float* channel : {&color.r, &color.g, &color.b})
    *channel *= Brightness;  // or it drowns in like ground
  color.a =
      (isFriend ? FriendsStrength : Strength) * ShareOf(player->distanceFromCamera, NeededFrom, FullSizeFrom);
  renderer->values["color"] = color;
}

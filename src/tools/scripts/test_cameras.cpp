// Cameras and a turntable for test scenes, such as ./play --scene orbit.
#include "base/clock.h"
#include "base/easing.h"
#include "device/input.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "physics/rigid_body.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "picture/surroundings.h"
#include "widgets/label.h"

// Looks about while the right button is held.
class LookCamera : public Component {
  MEMBERS(LookCamera);
  FIELD(float, mouseSensitivityX) = 5;
  FIELD(float, mouseSensitivityY) = 5;

 private:
  // The tilt, positive when looking up, is kept here rather than read back from the rotation. It
  // starts at 0, so the first look replaces any tilt the object was placed with.
  float rotY = 0;

  void FirstFrame() override {
    // Otherwise physics could turn the camera against the mouse.
    if (RigidBody* body = Object().Find<RigidBody>()) body->freezesRotation = true;
  }
  void Update() override {
    constexpr float Steepest = 89.5f;
    constexpr Vector3 Aloft{0, 3500, 0};
    if (Input::IsDown(Key::Mouse1)) {
      const float yaw =
          EulerOf(Object().local.rotation).y + Input::Axis(InputAxis::MouseX) * mouseSensitivityX;
      // Stops just short of straight up and down, where the yaw would lose its meaning.
      rotY = Clamp(rotY + Input::Axis(InputAxis::MouseY) * mouseSensitivityY, -Steepest, Steepest);
      Object().local.rotation = Euler({-rotY, yaw, 0});
    }
    if (Input::WasPressed(Key::U)) Object().local.position = Aloft;
  }
};
COMPONENT(LookCamera);

class CameraController : public Component {
  MEMBERS(CameraController);

 private:
  void Update() override {
    constexpr float DegreesPerSecond = 20;
    constexpr Vector3 Away{0, 1, -4};
    // The place follows from the clock alone, so it doesn't depend on the frame rate. At 20
    // degrees a second a round takes 18 seconds, and the opposite of the place looks at the
    // origin.
    const Vector3 place = About(Up, Clock::Now() * DegreesPerSecond) * Away;
    Object().MoveTo({place, Along(-place)});
  }
};
COMPONENT(CameraController);

class RotateController : public Component {
  MEMBERS(RotateController);

 private:
  void Update() override {
    constexpr Vector3 DegreesPerSecond{45, 30, 20};
    // Multiplied on the right, the turn goes about the object's own axes, which move along with
    // it.
    Object().local.rotation = Object().local.rotation * Euler(DegreesPerSecond * Clock::FrameTime());
  }
};
COMPONENT(RotateController);

// Circles a planet: the left button turns it, the right one its light, and the middle one moves it aside.
class CameraCtrl : public Component {
  MEMBERS(CameraCtrl);
  // The limits take effect when the wheel turns, so a distance set outside them stays until then.
  FIELD(float, MIN_DIST) = 200;
  FIELD(float, MAX_DIST) = 5000;
  FIELD(float, dist) = 400;
  FIELD(Ref<SceneObject>, light);  // whose forward axis is the way of the sun's rays

 private:
  Rotation rotation;
  Vector2 targetOffCenter;

  // Only the direction of the starting place counts, as Update sets the distance from dist.
  void FirstFrame() override { rotation = Along(-Object().Position()); }

  void Update() override {
    constexpr float Nearer = 0.87f, Farther = 1.15f, LightGain = -2, ShiftGain = -10;
    // Each step scales the distance, so it is finer close by: from 400 it goes to 348 or to 460.
    if (const float wheel = Input::Axis(InputAxis::MouseScrollWheel); wheel != 0)
      dist = Clamp(dist * (wheel > 0 ? Nearer : Farther), MIN_DIST, MAX_DIST);
    const Vector2 moved{Input::Axis(InputAxis::MouseX), Input::Axis(InputAxis::MouseY)};
    if (Input::IsDown(Key::Mouse0) && Length(moved) > 0) {
      // Turns more slowly near the planet: 1.2 at a distance of 200, rising to the limit of 2 at
      // about 267.
      const float gain = std::min((dist - 100) / 100 * 1.2f, 2.f);
      rotation = rotation * About(Up, moved.x * gain) * About(-Right, moved.y * gain);
    } else if (Input::IsDown(Key::Mouse1)) {
      // Multiplied on the left, unlike the camera's turn, so the light goes about a fixed upright
      // axis whatever its tilt.
      if (light) light->local.rotation = About(Up, moved.x * LightGain) * light->local.rotation;
    } else if (Input::IsDown(Key::Mouse2)) {
      targetOffCenter = targetOffCenter + moved * ShiftGain;
    }
    // Passed on in each frame, so the sky follows the light even when something else turns it.
    if (light) ShineAlong(light->Ahead());
    Object().MoveTo({rotation * (-Forward * dist + OffCenter()), rotation});
  }

  Vector3 OffCenter() const {
    constexpr float Wide = 0.5625f;
    const Vector2 screen = Display::Size();
    const float view = std::tan(Object().Find<Camera>()->fieldOfView / 2 / DegreesPerRadian);
    // Grows with the distance and the field of view, so a drag looks equally long at any zoom. At
    // 1920 by 1080 the first part is 1080 / 1080 = 1, and with a field of view of 60 and a
    // distance of 400 one unit comes to about 0.086.
    const Vector2 shift = targetOffCenter * (screen.x * Wide / screen.y * view * dist / screen.y / 2.5f);
    return {shift.x, shift.y, 0};
  }

  // The caller makes sure there is a light. Its rays run away from the sun, hence the minus.
  void ShineAlong(Vector3 way) {
    if (Surroundings* surroundings = light->Find<Surroundings>()) surroundings->towardsSun = -way;
  }
};
COMPONENT(CameraCtrl);

// Swaps a clear sky for a hazy one.
class SkyboxController : public Component {
  MEMBERS(SkyboxController);
  FIELD(Ref<Surroundings>, surroundings);
  FIELD(Ref<Label>, buttonText);

  void Switch() {
    isBlurred = !isBlurred;
    surroundings->clouds = isBlurred ? 0 : 1;
    // The clear haze is read from the lighting at each switch rather than remembered from the
    // start.
    surroundings->haze = isBlurred ? 0.02f : Lighting().haze;
    buttonText->text = isBlurred ? "Blurred cubemap" : "Original cubemap";
  }
  OPERATION(Switch)

 private:
  bool isBlurred = false;
};
COMPONENT(SkyboxController);

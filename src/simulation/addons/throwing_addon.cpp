// Throws a grenade where the person at this machine aims while they hold its button.
#include "addons/robot_addons.h"
#include "addons/throw_path.h"
#include "addons/throwable.h"
#include "addons/usable.h"
#include "base/clock.h"
#include "catalogue/addon.h"
#include "core/frame_context.h"
#include "objects/component_entry.h"
#include "robot/player.h"

// Aims while the button is down and throws on release, through the robot's RobotAddons. Use starts
// the aim, Update keeps the shared ThrowPath up to date and at last throws, and Stop gives the
// throw up. On machines where the robot isn't isMine, used stays true and Update does nothing.
class ThrowingAddon : public Usable {
  MEMBERS(ThrowingAddon, Usable);

  void Use() override {
    Usable::Use();
    if (!owner->isMine) return;
    down = true;
    used = false;
    timePressed = Clock::Now();
    ThrowPath& path = ThrowPath::Current();
    // The path is shared, so values left by another user have to be put back.
    path.gravityMultiplier = path.sphereScale = 1;
    Aim();
    path.Show();
  }

  void ReleaseButton() override { down = false; }

  void Stop() override {
    // Hides the path only if this addon was aiming, since it may be showing someone else's throw.
    if (!std::exchange(used, true)) ThrowPath::Hide();
  }

 private:
  bool down = false, used = true;  // used: nothing waits to be thrown
  float timePressed = LongAgo;

  // A little above the line of sight.
  static Vector3 Direction() {
    const Rotation view = FrameContext::Current().cameraPose.rotation;
    return Unit(view * Forward + view * Up / 2);
  }

  void Aim() const {
    ThrowPath& path = ThrowPath::Current();
    path.origin = Object().Position();
    path.velocity = Direction() * Throwable::ThrowSpeed;
  }

  void Update() override {
    constexpr float ShortestAim = .25f;
    if (used) return;
    // A short tap keeps aiming until .25 seconds are over, then throws.
    if (down || Clock::Since(timePressed) <= ShortestAim) return Aim();
    // Sets used before the throw, or the next Update would throw again.
    Stop();
    owner->Object().Find<RobotAddons>()->Throw(Definition().TypeOfAddon, Object().Position(), Direction());
  }
};
COMPONENT(ThrowingAddon);

// Lifts its robot for some seconds. Two of them that turn together lift more than twice as well.
#include "addons/usable.h"
#include "assembly/addon_on_vehicle.h"
#include "base/clock.h"
#include "base/easing.h"
#include "objects/component_entry.h"
#include "physics/rigid_body.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "sound/sound_source.h"

class AddonPropeller : public Usable {
  MEMBERS(AddonPropeller, Usable);
  FIELD(Ref<SoundSource>, audioSource);

  void Use() override {
    Usable::Use();
    if (blades.empty()) FindBlades();
    owner->timeLastDidVerticalMovement = Clock::Now();
    owner->forceHandbrake = false;  // or who hasn't driven since the start would be held down
  }

  void Stop() override { timeUsableLastUsed = LongAgo; }

 private:
  enum Values : size_t { Duration, Lift, LiftOfTwo };
  struct Blade {
    Ref<SceneObject> object;
    Rotation folded;
  };
  Ref<SceneObject> rotor;
  std::vector<Blade> blades;
  float speed = 0;  // of its turning, from 0 to 1

  bool IsActive() const { return Clock::Since(timeUsableLastUsed) <= Value(Duration); }

  void FindBlades() {
    Visual* shape = Object().Find<Visual>();
    if (!shape || shape->Unfold().empty()) return;
    Visual& hub = *shape->Unfold().front();
    rotor = hub.Object();
    for (const Visual* blade : hub.Unfold())
      blades.push_back({blade->Object(), blade->Object().local.rotation});
  }

  bool HasActiveTwin() const {
    const AddonOnVehicle* twin = owner->GetAddonOnSlot(1 - addonOnVehicle->slotNumber);
    return twin && &twin->Definition() == &Definition() && Clock::Since(twin->timeLastUsed) < Value(Duration);
  }

  // Its lift outweighs gravity, so a leap that it caught would go on rising until it stops.
  bool IsLeapRising() const {
    constexpr float JumpRises = 1, ThrowRises = 2, Slow = 5;
    const bool leaps = Clock::Since(owner->timeLastJumped) < JumpRises ||
                       Clock::Since(owner->timeLastThrownAhead) < ThrowRises;
    return leaps && owner->rigidbody->Velocity().y > Slow;
  }

  void PhysicsStep() override {
    if (!IsActive() || !ActsHere() || IsLeapRising()) return;
    owner->rigidbody->Push(Up * Value(HasActiveTwin() ? LiftOfTwo : Lift), PushKind::Acceleration);
  }

  void Update() override {
    const bool isActive = IsActive();
    if (audioSource) audioSource->PlayWhile(isActive);
    if (!isActive && speed == 0) return;
    speed = isActive ? 1 : Toward(speed, 0, Clock::FrameTime());
    Turn();
  }

  // The blades fold up like a flower as it comes to rest.
  void Turn() {
    constexpr float TurnsASecond = 4;
    if (!rotor) return;
    rotor->local.rotation =
        Unit(rotor->local.rotation * About(Up, 360 * TurnsASecond * speed * Clock::FrameTime()));
    for (const Blade& blade : blades) {
      const Vector3 outward = OnPlane(blade.folded * Right, Up);
      const Rotation level = Along(Cross(outward, Up), Up);
      blade.object->local.rotation = Slerp(blade.folded, level, speed);
    }
  }
};
COMPONENT(AddonPropeller);

/*
 * Turns a helicopter's rotors, sounds them and blows up dust beneath, all from the one spin speed
 * that Animate reads from the car controller before it calls Spin and RaiseDust. Prepare must have
 * gathered the rotors and added the sound and the dust by then.
 */
#include "running_gear/helicopter.h"

#include "base/easing.h"
#include "camera/follow_sizes.h"
#include "objects/component_entry.h"
#include "picture/particles.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "running_gear/ground_around.h"
#include "sound/sound_source.h"

COMPONENT(Helicopter);

namespace {
constexpr float IdleSpin = 70, FullSpin = 1300;  // degrees a second
constexpr float WashReach = 12, WashScale = 3;

float WashSpeed(float climb) {
  // Hovering gives 1, a climb of 30 m/s or more gives 4, and a fall of 20 or more about 0.11.
  const float share = 1 + Clamp(climb, -20, 30) / 30;
  return share * share;
}
}  // namespace

void Helicopter::Prepare() {
  for (const char* anchor : {"rotor_0", "rotor_1"})
    for (Visual* piece : PiecesOn(Shape(), anchor)) rotors.push_back(piece);
  for (Visual* piece : PiecesOn(Shape(), "tail_rotor")) tailRotor = piece->Object();
  helicopterAudio = AddSound(sound);
  wash = AddParticles(Object().AddChild("Wash"), "HoverPad");
  wash->scale = WashScale;
  wash->rateFactor = 2;
}

void Helicopter::Animate(const GearFrame& frame) {
  const Player& player = frame.player;
  currentSpinSpeed = player.carController->helicopterBladeRotateSpeed;
  if (frame.isSeen) Spin(frame);
  RaiseDust(frame);

  // Falling changes the pitch less than climbing does: -10 m/s counts as -3.
  const float climb = frame.velocity.y * (frame.velocity.y < 0 ? 0.3f : 1);
  helicopterAudio->pitch = Clamp(1 + pitchByClimb * climb, 0.1f, 10) * Blend(0.5f, 1, currentSpinSpeed);
  helicopterAudio->volume = currentSpinSpeed;
  frame.Spread(*helicopterAudio);
  KeepPlaying(*helicopterAudio, frame.isHeard && currentSpinSpeed > 0);
}

void Helicopter::Spin(const GearFrame& frame) {
  // They would fill the sights, and beat through the view from the driver's seat.
  const bool isInTheWay = (frame.player.isMine && frame.player.aiming) || IsInFirstPerson(frame.player);
  float angle = Blend(IdleSpin, FullSpin, currentSpinSpeed) * frame.seconds;
  const auto turn = [&](SceneObject& rotor) {
    // Made a unit again, since rounding errors would add up over the many small turns.
    rotor.local.rotation = Unit(rotor.local.rotation * About(Up, angle));
  };
  for (Visual* rotor : rotors) {
    turn(rotor->Object());
    // Neighbouring rotors turn against each other. At half spin and 0.02 s a frame, one turns by
    // 13.7 degrees and the next by -13.7.
    angle = -angle;
    rotor->shape = currentSpinSpeed >= fastSpinSpeed ? fastShape : slowShape;
    rotor->castsShadow = currentSpinSpeed < fastSpinSpeed;
    rotor->Object().SetActive(!isInTheWay);
  }
  angle *= 2;
  if (tailRotor) turn(*tailRotor);
}

void Helicopter::RaiseDust(const GearFrame& frame) {
  const bool blows = frame.ShowsParticles() && currentSpinSpeed >= fastSpinSpeed;
  // No ray is cast unless dust could be shown, and without ground in reach the wash stops.
  const std::optional<Hit> ground = blows ? GroundAround(Object().Position(), 1, WashReach) : std::nullopt;
  if (ground) {
    wash->Object().MoveTo({ground->point, Along(ground->normal, Forward)});
    wash->speedFactor = WashSpeed(frame.velocity.y);
    // Full up to a distance of 4, gone at 13; 8.5 gives a half.
    wash->opacity = 1 - ShareOf(ground->distance, WashReach / 3, WashReach + 1);
  }
  KeepPlaying(*wash, ground.has_value());
}

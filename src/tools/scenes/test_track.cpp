/*
 * Drives one robot through a test scene while keys swap its parts. M and N step through the kinds
 * of movement and B through the bodies, each time keeping the other part as it is. Update reads
 * the keys first and writes both labels afterwards, so they show the new parts in the same frame.
 * Backspace, or a fall below the track, brings the robot back to the pose noted in the first
 * frame.
 */
#include "assembly/player_customization.h"
#include "base/clock.h"
#include "base/text.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "device/input.h"
#include "locomotion/turbo.h"
#include "objects/component_entry.h"
#include "physics/rigid_body.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "widgets/label.h"

// Lets a person change the parts of their robot as they drive, and shows how fast it goes.
class TestTrack : public Component {
  MEMBERS(TestTrack);
  FIELD(Ref<Player>, robot);
  FIELD(Ref<Label>, parts);
  FIELD(Ref<Label>, figures);

 private:
  Pose start;

  void FirstFrame() override {
    start = robot->Object().World();
    Clock::SetStepTime(GameSettings::General().fixedUpdateTime);
  }

  void Update() override {
    constexpr float BelowEverything = -100;
    if (Input::WasPressed(Key::M)) Fit(robot->body->TypeOfBody, Next(robot->movement->TypeOfMovement, 1));
    if (Input::WasPressed(Key::N)) Fit(robot->body->TypeOfBody, Next(robot->movement->TypeOfMovement, -1));
    if (Input::WasPressed(Key::B)) Fit(Next(robot->body->TypeOfBody, 1), robot->movement->TypeOfMovement);
    if (Input::WasPressed(Key::Backspace) || robot->Object().Position().y < BelowEverything) BackToStart();
    parts->text = Text(robot->body->name, " on ", robot->movement->name);
    figures->text = Text(Fixed(Length(robot->Velocity()), 0), " <size=24>m/s</size>   ",
                         Fixed(Turbo::Current().TurboRemaining(), 0), " <size=24>turbo</size>");
  }

  // Adding the size keeps the index from going below zero: from the first of five, a step of -1
  // gives (0 - 1 + 5) % 5 = 4, the last.
  template <class Type>
  static Type Next(Type type, int way) {
    const std::vector<Type> all = Enumerators<Type>();
    return all[(std::ranges::find(all, type) - all.begin() + way + all.size()) % all.size()];
  }

  // Upright and a little above the ground, since legs can't right themselves and larger wheels need room.
  void Fit(BodyType body, MovementType movement) {
    robot->playerCustomization->Fit({.bodyType = body, .movementType = movement});
    const Pose pose = robot->rigidbody->Exact();
    // Laying the forward axis flat drops any tilt but keeps the heading.
    robot->rigidbody->Place({pose.position + Up * 0.5f, Along(OnPlane(pose.rotation * Forward, Up))});
  }

  void BackToStart() {
    robot->rigidbody->Place(start);
    // Speed and spin go too, so that nothing of the fall is left at the start.
    robot->rigidbody->SetVelocity({});
    robot->rigidbody->SetSpin({});
    Turbo::Current().ResetTurbo();
  }
};
COMPONENT(TestTrack);

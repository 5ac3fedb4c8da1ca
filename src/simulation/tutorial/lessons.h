// What the tutorial teaches, and how it sees that it has been learnt.
#pragma once
#include <span>
#include <string>

#include "input/keybind_mapper.h"

class Player;

// What on a phone's screen the lesson is about.
enum class TutorialHint { None, LeftSide, RightSide, ShootButton, WeaponButton, AimButton, TurboButton };

struct Lesson {
  const char *picture, *text;
  bool (*isLearnt)(const Player& learner);  // with none it takes five seconds
  const char* event;                        // for analytics; may be none
  TutorialHint hint = TutorialHint::None;
  Controls control{};
  Key key = Key::None;  // that the text speaks of
  const char* textIfRebound = nullptr;
};

std::string TextOf(const Lesson& lesson);
std::span<const Lesson> LessonsFor(bool isTouch);

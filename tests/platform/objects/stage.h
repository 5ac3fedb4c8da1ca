// For tests of objects: an empty game, and a component that writes down what happens to it.
#pragma once
#include <doctest/doctest.h>

#include "base/clock.h"
#include "base/content.h"
#include "objects/component_entry.h"
#include "objects/game.h"
#include "objects/scene.h"
#include "support/test_game.h"

class Diary : public Component {
  MEMBERS(Diary);
  FIELD(std::string, page);
  FIELD(Ref<Diary>, friendly);
  static inline std::string written;
  static std::string Read() { return std::exchange(written, ""); }
  void Note(std::string what) { written += page + what + " "; }
  OPERATION(Note)

 private:
  void Created() override { Note(friendly ? "created+" + friendly->page : "created"); }
  void Enabled() override { Note("on"); }
  void FirstFrame() override { Note("first"); }
  void PhysicsStep() override { Note("step"); }
  void Update() override { Note("update"); }
  void LateUpdate() override { Note("late"); }
  void Disabled() override { Note("off"); }
  void Destroyed() override { Note("destroyed"); }
};

struct Stage : EmptyGame, Trackable {
  ~Stage() {
    Scenes::Clear();
    Diary::Read();
  }
};

/*
 * Plays a small animator graph on a puppet with one arm and checks fades, events, blending and bad
 * input by exact numbers. Parameters and Play choose the states, Run or Advance moves time on, and
 * the results are read from the arm's place and turn, the puppet's fields and the steps it logs.
 * The last test needs no scene: it reads graphs from JSON and compares the faults noted.
 */
#include "motion/animator.h"

#include <doctest/doctest.h>

#include "base/clock.h"
#include "base/files.h"
#include "motion/animator_graph.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "support/test_game.h"

using doctest::Approx;

class Puppet : public Component {
  MEMBERS(Puppet);
  FIELD(float, alpha) = 1;
  FIELD(Color, tint);
  FIELD(std::string, label);
  // Logs the foot when the clip that calls has at least half the weight, and a dash otherwise, so
  // the text shows both the order and the strength of events.
  void Step(int foot) { steps += Object().Find<Animator>()->EventWeight() >= 0.5f ? Text(foot) : "-"; }
  OPERATION(Step)
  std::string steps;
};
COMPONENT(Puppet);

namespace {
struct Theatre : EmptyGame {
  // Members are made in this order, and the later ones need object to exist.
  SceneObject& object = Scenes::Active().Add("puppet");
  SceneObject& arm = object.AddChild("Arm");
  Puppet& puppet = object.Add<Puppet>();
  Animator& animator = object.Add<Animator>();

  Theatre() {
    frameTime = 0.01f;
    Put("animators/Puppet", R"j({
      "numbers": {"Speed": 1, "x": 0, "y": 1}, "bools": {"Up": false}, "triggers": ["Close"],
      "clips": {
        "Up": {"tracks": [{"object": "Arm", "moves": "position", "isRelative": true, "keys": [[0, [0, 2, 0]]]}]},
        "Close": {"tracks": [{"moves": "Puppet.alpha", "keys": [[0, 1], [1, 0]]},
                             {"moves": "Puppet.tint", "keys": [[0, "#ff0000"]]},
                             {"moves": "active", "keys": [[0, true], [1, false]]}]},
        "Spin": {"loops": true, "tracks": [{"object": "Arm", "moves": "rotation", "keys": [[0, [0, 0, 0]], [1, [0, 360, 0]]]}]},
        "Left": {"loops": true, "length": 1, "tracks": [{"object": "Arm", "moves": "rotation", "keys": [[0, [0, 350, 0]]]}],
                 "events": [{"time": 0, "call": "Puppet.Step(0)"}, {"time": 0.5, "call": "Puppet.Step(1)"}]},
        "Right": {"loops": true, "length": 1, "tracks": [{"object": "Arm", "moves": "rotation", "keys": [[0, [0, 30, 0]]]}],
                  "events": [{"time": 0, "call": "Puppet.Step(0)"}, {"time": 0.5, "call": "Puppet.Step(1)"}]}},
      "layers": [
        {"states": [{"name": "Idle"}, {"name": "Up"}, {"name": "Close"}, {"name": "Once", "clip": "Spin"},
                    {"name": "Walk", "speedBy": "Speed", "blendBy": ["x", "y"],
                     "blend": [{"clip": "Left", "at": [-1, 1]}, {"clip": "Right", "at": [1, 1]}]}],
         "transitions": [{"to": "Close", "when": ["Close"]}, {"to": "Up", "when": ["Up"], "fade": 1},
                         {"from": "Up", "to": "Idle", "when": ["!Up"], "fade": 1},
                         {"from": "Once", "to": "Walk", "after": 1, "when": ["Speed > 0.5"]}]},
        {"weight": 0, "states": [{"name": "Spin"}]}]})j");
    // Must follow Put, which supplies the graph under this name.
    animator.states = Assets::Find<AnimatorGraph>("Puppet");
  }
  float Yaw() const { return EulerOf(arm.local.rotation).y; }
};
}  // namespace

TEST_CASE_FIXTURE(Theatre, "A fade that is interrupted goes on from where it is, and ends at rest") {
  arm.local.position.y = 5;
  animator.SetBool("Up", true);
  Run(0.5f);
  CHECK((animator.State() == "Idle" && animator.NextState() == "Up"));
  // Up adds 2 to the arm's own 5. Half of its one-second fade gives 5 + 1 = 6.
  CHECK(arm.local.position.y == Approx(6));
  animator.SetBool("Up", false);
  Run(0.5f);
  // The fade back starts from 6, not from 7, so half of it leaves 5.5.
  CHECK(arm.local.position.y == Approx(5.5));
  Run(0.6f);
  CHECK((animator.State() == "Idle" && animator.NextState().empty()));
  CHECK(arm.local.position.y == 5);
  // With no fade left, the animator must not write the position, or this 9 would be overwritten.
  arm.local.position.y = 9;
  Run(0.1f);
  CHECK(arm.local.position.y == 9);
}

TEST_CASE_FIXTURE(Theatre, "A panel fades out, hides itself, and is whole when it is shown again") {
  // Game time stands still here, so the panel moves only because its animator ignores the time
  // scale.
  animator.isUnscaled = true;
  Clock::timeScale = 0;
  animator.Trigger("Close");
  Run(0.5f);
  CHECK(puppet.alpha == Approx(0.5));
  CHECK(puppet.tint == Color{1, 0, 0, 1});
  animator.SetEnabled(false);
  Run(1);
  animator.SetEnabled(true);
  // The second spent disabled does not count.
  CHECK(animator.Progress() == Approx(0.5));
  // One leap beyond the end must still apply the last key, which switches the object off.
  animator.Advance(10);
  CHECK(!object.IsActive());
  Run(0.1f);
  object.SetActive(true);
  Run(0.1f);
  // Being shown again starts the graph afresh and undoes what the clip did to alpha.
  CHECK((object.IsActive() && puppet.alpha == 1 && animator.State() == "Idle"));
}

TEST_CASE_FIXTURE(Theatre, "Each step is heard once, at any frame rate and in one leap") {
  for (const float seconds : {0.01f, 0.1f, 1.2f}) {
    puppet.steps.clear();
    animator.Set("Speed", 2);
    animator.Play("Walk");
    for (int frame = 0; frame < Round(1.2f / seconds); frame++) animator.Advance(seconds);
    // At speed 2, 1.2 seconds cover 2.4 seconds of the clip, with events at 0, 0.5, 1, 1.5 and 2.
    // Left and Right both carry them at equal weight, yet each step may be logged only once.
    CHECK(puppet.steps == "01010");
  }
  puppet.steps.clear();
  animator.SetBool("Up", true);
  Run(2);
  // Walk goes on from 2.4 while it fades out over a second. Its next events come after 0.05, 0.3,
  // 0.55 and 0.8 seconds, at weights of 0.95, 0.7, 0.45 and 0.2, so the last two become dashes.
  CHECK(puppet.steps == "10--");
}

TEST_CASE_FIXTURE(Theatre, "Rotations blend the short way, but keys may make a whole turn") {
  animator.Play("Once");
  Run(0.75f);
  // Three quarters of the way from 0 to 360. Taking the short way between these keys would mean no
  // turn at all.
  CHECK(Yaw() == Approx(270).epsilon(0.001));
  Run(0.5f);
  CHECK(animator.State() == "Walk");
  // Left at 350 and Right at 30 meet at 10 across zero; a plain average would give 190.
  CHECK(Yaw() == Approx(10).epsilon(0.01));
  animator.Set("x", 7);
  animator.SetLayerWeight(1, 0.5f);
  animator.Advance(0);
  // An x beyond the last clip counts as that clip alone, so Walk gives 30. Spin has run on its
  // layer for 1.25 seconds even at weight 0 and stands at 90. Advance(0) applies the new values
  // without moving time.
  CHECK(Yaw() == Approx((30 + 90) / 2).epsilon(0.01));
}

TEST_CASE_FIXTURE(Theatre, "Wrong names, wrong numbers and lost limbs harm nothing") {
  animator.Play("Walk");
  animator.Play("Nothing");
  animator.Play("Idle", 7);
  animator.Set("Nothing", 1);
  animator.Set("Speed", NAN);
  Run(0.1f);
  arm.Destroy();
  Run(0.5f);
  // Steps at 0 and 0.5 within 0.6 seconds show that Walk still plays at speed 1: the unknown
  // state, the missing layer and the NaN changed nothing, and the events outlived the arm.
  CHECK(puppet.steps == "01");
  animator.states = nullptr;
  Run(0.1f);
  CHECK(animator.State().empty());
}

static std::string FaultsOf(const std::string& text) {
  AnimatorGraph graph;
  JsonNotes notes;
  ReadJson(Json::Parse(text).value(), graph, notes);
  std::string faults;
  for (const JsonNotes::Note& note : notes.All()) faults += note.place + " " + note.text;
  return faults;
}

TEST_CASE("The manual's animator is sound, and each mistake in it is named") {
  // Takes the text between the first two fences of the manual and skips the four characters after
  // the opening one, so the example must stay the first block there.
  const std::string sound = Split(ReadFile(SourcePath("docs/animators.md")).value(), "```")[1].substr(4);
  CHECK(FaultsOf(sound) == "");
  struct Case {
    std::string old, with, fault;
  };
  // Each case swaps one piece of the manual's example for a wrong one. If that piece is no longer
  // in the manual, the graph stays sound and the check fails, so both must change together.
  for (const Case& one : {Case{"SoundSource.pitch", "Puppet.label", "/clips/Jump/tracks/0 can't move"},
                          {"[0.4, 2]", "[0.4, [1, 2]]", "keys of 1 numbers"},
                          {"[0.4, 2]", "[0, 2]", "rising time"},
                          {"Speed > 0.1", "Sped > 0.1", "/transitions/2 names no parameter"},
                          {"> 0.1", "> fast", "can't understand"},
                          {"\"to\": \"Walk\"", "\"to\": \"Run\"", "names no state"},
                          {"\"clip\": \"Back\"", "\"clip\": \"Bak\"", "names no clip"}})
    CHECK_MESSAGE(FaultsOf(Replaced(sound, one.old, one.with)).find(one.fault) != std::string::npos,
                  one.with);
}

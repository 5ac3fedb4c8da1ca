/*
 * Holds the lessons for touch screens and for keyboards, the tests that tell when each is learnt,
 * and the choice of wording. The tests only read the state of the player they are given and are
 * meant to be asked again and again until one holds. A lesson's text is put together on demand, so
 * it follows the current key bindings and settings.
 */
#include "tutorial/lessons.h"

#include "base/clock.h"
#include "core/ui_settings.h"
#include "device/keyboard.h"
#include "language/language_manager.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "weapons/guns/car_gun.h"

namespace {
// Shots and boosts leave only a time stamp, so a window of half a second lets a repeated test
// notice them.
bool IsRecent(float time) {
  return Clock::Since(time) < 0.5f;
}

// Only a push forwards of more than half counts here, while Drives accepts the same strength in
// any direction.
bool DrivesForward(const Player& learner) {
  return learner.carController->inputLastFrame.y > 0.5f;
}

bool Drives(const Player& learner) {
  return Length(learner.carController->inputLastFrame) > 0.5f;
}

bool Fires(const Player& learner) {
  return learner.ActiveCarGun() && IsRecent(learner.ActiveCarGun()->timeLastShot);
}

// A robot with a single gun has nothing to switch to.
bool HoldsSecondary(const Player& learner) {
  // With fewer than two usable guns the lesson counts as learnt at once; otherwise the tutorial
  // would wait for a switch that cannot happen.
  const auto isUsable = [](const CarGun* gun) { return gun->enabledForUse; };
  return learner.activeCarGunIndex == 1 || std::ranges::count_if(learner.carGuns, isUsable) < 2;
}

bool HoldsPrimary(const Player& learner) {
  return learner.activeCarGunIndex == 0;
}

bool Aims(const Player& learner) {
  return learner.aiming;
}

// True for anyone who is not aiming, so it proves something only straight after the lesson that
// waits for Aims.
bool AimsNoMore(const Player& learner) {
  return !learner.aiming;
}

bool UsesTurbo(const Player& learner) {
  return IsRecent(learner.timeLastUsedTurbo);
}

using enum TutorialHint;

// The order is the order of teaching, and some entries depend on it: switching back follows
// switching, and zooming out follows zooming in. The entry without a test is shown for a fixed
// time. No entry has a text for rebound keys, so TextOf leaves their wording alone.
constexpr Lesson ForTouch[] = {
    {"hand_drag",
     "Drag on the <color=orange>left side</color> of your screen to move your robot. Try it now.",
     DrivesForward, "tutorial_moved", LeftSide},
    {"hand_drag", "Drag on the <color=orange>right side</color> of the screen to aim your weapon.", nullptr,
     nullptr, RightSide},
    {"fire", "Hold the <color=orange>shoot button</color> to fire your weapon. Try it now.", Fires,
     "tutorial_fired_primary", ShootButton},
    {"swap",
     "<color=orange>Swipe</color> the weapon button to switch to your <color=orange>secondary "
     "weapon.</color>",
     HoldsSecondary, "tutorial_switched_to_secondary", WeaponButton},
    {"swap",
     "Now switch back to your <color=orange>primary weapon</color>. <color=orange>Swipe</color> the weapon "
     "button again.",
     HoldsPrimary, "tutorial_switched_back_to_primary", WeaponButton},
    {"sight", "Tap the <color=orange>aim button</color> to zoom into your aim.", Aims,
     "tutorial_aimed_down_sights", AimButton},
    {"sight", "Tap the <color=orange>aim button</color> again to zoom back out.", AimsNoMore, nullptr,
     AimButton},
    {"turbo", "Tap the <color=orange>turbo</color> to boost.", UsesTurbo, "tutorial_boosted", TurboButton},
};

// The key in an entry must be the one its first text speaks of, because TextOf compares it with
// the binding to choose between the two texts. The second text needs [x] where the key's label
// goes. The lesson on moving has no second text and names W, A, S and D whatever is bound.
constexpr Lesson ForKeyboard[] = {
    {"keyboard", "Press <color=orange>[w], [a], [s] and [d]</color> to move your robot. Try it now.", Drives,
     "tutorial_moved"},
    {"mouse", "Use your <color=orange>mouse</color> to aim and fire your weapon. Try it now.", Fires,
     "tutorial_fired_primary", None, Controls::Shoot, Key::Mouse0,
     "Use your <color=orange>mouse</color> to aim, and <color=orange>[x]</color> to fire your weapon. Try it "
     "now."},
    {"keyboard",
     "Press <color=orange>2</color> on your keyboard to switch to your <color=orange>secondary "
     "weapon.</color>",
     HoldsSecondary, "tutorial_switched_to_secondary", None, Controls::SwitchToWeapon2, Key::Alpha2,
     "Press <color=orange>[x]</color> to switch to your <color=orange>secondary weapon.</color>"},
    {"keyboard",
     "Now switch back to your <color=orange>primary weapon</color>. Press <color=orange>1</color>",
     HoldsPrimary, "tutorial_switched_back_to_primary", None, Controls::SwitchToWeapon1, Key::Alpha1,
     "Now switch back to your <color=orange>primary weapon</color>. Press <color=orange>[x]</color>"},
    {"mouse", "Hold down <color=orange>right click</color> to zoom into your aim and increase your accuracy.",
     Aims, "tutorial_aimed_down_sights", None, Controls::AimDownSights, Key::Mouse1,
     "Hold down <color=orange>[x]</color> to zoom into your aim and increase your accuracy."},
    {"keyboard", "Press <color=orange>SHIFT</color> on your keyboard to boost.", UsesTurbo,
     "tutorial_boosted", None, Controls::Turbo, Key::LeftShift, "Press <color=orange>[x]</color> to boost."},
};
}  // namespace

std::string TextOf(const Lesson& lesson) {
  const auto label = [](Key key) { return Translate(KeyLabel(key)); };
  const Key bound = KeybindMapper::KeyOf(lesson.control);
  // With boost on left shift the text says SHIFT; once it is bound to another key, the second text
  // is taken and [x] becomes that key's label.
  std::string text = lesson.textIfRebound && bound != lesson.key ? lesson.textIfRebound : lesson.text;
  // The lesson is recognised by its test function. The touch lesson shares that function but has
  // no second text, which keeps it out of here. When aiming toggles, "Hold down" would be wrong,
  // so this wording replaces both texts, even with the default key.
  if (lesson.isLearnt == Aims && lesson.textIfRebound && UISettings::Current().toggleAds)
    text = "Press <color=orange>[x]</color> to zoom into your aim and increase your accuracy.";
  return TranslateWith(text, {{"[x]", label(bound)},
                              {"[w]", label(Key::W)},
                              {"[a]", label(Key::A)},
                              {"[s]", label(Key::S)},
                              {"[d]", label(Key::D)}});
}

// The two arrays differ in length and so in type; the explicit span gives both branches a common
// one. Both tables last as long as the program, so callers may keep pointers to their lessons.
std::span<const Lesson> LessonsFor(bool isTouch) {
  return isTouch ? std::span<const Lesson>(ForTouch) : ForKeyboard;
}

// A newcomer's first match: one lesson after the other, each until it has been learnt, and then three kills.
// What it says and points at stands here, for the screen to show.
#pragma once
#include "objects/component.h"
#include "objects/routine.h"
#include "tutorial/lessons.h"

class Tutorial : public Component {
  MEMBERS(Tutorial);
  static inline Ref<Tutorial> Instance;

  // Completed or declined: it is not offered again.
  static bool TutorialCompleted();
  static void SetTutorialCompleted();
  static void StartTutorial();
  static bool NeedsCursor();

  enum class Popup { None, Timed, Confirm };
  Popup popup = Popup::None;
  bool isLearnt = false;  // what the pop-up asks for
  TutorialHint Hint() const { return lesson && !isLearnt ? lesson->hint : TutorialHint::None; }
  const char* Picture() const { return lesson ? lesson->picture : "skull"; }  // an icon
  std::string TextPopupMessage() const { return lesson ? TextOf(*lesson) : message; }

  void TextPopupPressed() { textPopupConfirmed = true; }

 private:
  std::string message;  // unless a lesson has its own
  const Lesson* lesson = nullptr;
  bool textPopupConfirmed = false;

  void Created() override;
  Routine DoTutorial();
  void Show(Popup kind, std::string text = "");
};

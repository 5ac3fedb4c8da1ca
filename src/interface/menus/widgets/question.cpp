#include "menus/widgets/question.h"

#include "base/clock.h"
#include "objects/component_entry.h"
#include "widgets/controls/popup.h"
#include "widgets/label.h"

COMPONENT(Question);

void Question::Ask(const std::string& what, const std::string& more, std::function<void()> wanted) {
  wish = std::move(wanted);
  timeAsked = Clock::Unscaled();
  title->Say(what);
  text->text = more;
  answer->Say(what);
  Object().Find<Popup>()->Open();
}

// The answer may lie where the button was that asked, and a double click is none.
void Question::Agree() {
  constexpr double SecondsToRead = 0.4;
  if (Clock::Unscaled() - timeAsked < SecondsToRead) return;
  Object().Find<Popup>()->Close();
  wish();
}

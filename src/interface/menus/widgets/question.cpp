/*
 * Keeps the wish while the window is open, and runs it only on Agree.
 */
#include "menus/widgets/question.h"

#include "objects/component_entry.h"
#include "widgets/controls/popup.h"
#include "widgets/label.h"

COMPONENT(Question);

void Question::Ask(const std::string& what, const std::string& more, std::function<void()> wanted) {
  wish = std::move(wanted);
  title->Say(what);
  text->text = more;
  answer->Say(what);
  Object().Find<Popup>()->Open();
}

void Question::Agree() {
  // Closed first, so the wish runs with the window already gone.
  Object().Find<Popup>()->Close();
  wish();
}

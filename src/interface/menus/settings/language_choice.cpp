// Makes the choice beside it offer the game's languages, each under its own name for itself.
#include <algorithm>

#include "language/language_manager.h"
#include "objects/component_entry.h"
#include "widgets/controls/choice.h"

class LanguageChoice : public Component {
  MEMBERS(LanguageChoice);
  using Names = std::map<std::string, std::string>;
  FIELD(Names, ownNames);

 private:
  // In the same order as the options, so that a place in the choice is also an index here. This
  // needs the choice to start without options of its own.
  std::vector<std::string> languages;

  void Created() override {
    Choice& choice = *Object().Find<Choice>();
    languages = LanguageManager::Languages();
    for (const std::string& language : languages)
      choice.options.push_back(ownNames.contains(language) ? ownNames[language] : language);
    choice.changed.Subscribe(*this, [this](int place) { LanguageManager::Choose(languages[place]); });
    LanguageManager::changed.Subscribe(*this, &LanguageChoice::ShowSpoken);
    ShowSpoken();
  }

  void ShowSpoken() {
    const auto spoken = std::ranges::find(languages, LanguageManager::SavedLanguage());
    // A saved language that isn't in the list shows as the first option; nothing is chosen or
    // saved by that here.
    Object().Find<Choice>()->Show(spoken == languages.end() ? 0 : int(spoken - languages.begin()));
  }
};
COMPONENT(LanguageChoice);

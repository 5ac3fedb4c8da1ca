// The scene that shows every widget, so that a change to the kit or the theme can be seen at once.
#include "base/content.h"
#include "base/text.h"
#include "objects/component_entry.h"
#include "objects/game.h"
#include "widgets/controls/choice.h"
#include "widgets/controls/popup.h"
#include "widgets/controls/toggle.h"
#include "widgets/label.h"

static const bool galleriesAreEntered =
    StartOption::Enter({"--gallery-page", "NAME", "the tab with which the scene 'gallery' opens"}) &&
    StartOption::Enter({"--gallery-language", "N", "its language, from 0 to 5"});

constexpr const char* Words = "gallery_words";
static const bool wordsAreKnown = ContentKind::Enter<std::map<std::string, std::vector<std::string>>>(Words);

// The first language is English, in which the layouts are written.
static std::function<std::string(const std::string&)> Translation(int language) {
  return [language, words = Content::Find(Words).value_or(Json())](const std::string& source) {
    const Json& translated = words[source][language - 1];
    return translated.IsText() ? translated.AsText() : source;
  };
}

class Gallery : public Component {
  MEMBERS(Gallery);
  FIELD(Ref<SceneObject>, tabs);
  FIELD(Ref<Choice>, language);

  void Speak(int number) { Label::TranslateWith(Translation(number)); }
  OPERATION(Speak)
  void TakeSide(int number) { Theme::UseAccents(number == 0 ? "human" : "alien"); }
  OPERATION(TakeSide)
  void OpenPopup() { Object().FindBelow<Popup>(Which::InactiveToo)->Open(); }
  OPERATION(OpenPopup)

 private:
  void FirstFrame() override {
    SceneObject* tab = tabs->At(Lower(Game::Options().Last("--gallery-page").value_or("buttons")));
    if (Toggle* toggle = tab ? tab->Find<Toggle>() : nullptr) toggle->Set(true);
    language->Set(NumberIn<int>(Game::Options().Last("--gallery-language").value_or("")).value_or(0));
  }
  void Destroyed() override {
    Label::TranslateWith(nullptr);
    TakeSide(0);
  }
};
COMPONENT(Gallery);

// Keeps the labels below it in one language, whichever the gallery speaks.
class GallerySpeaker : public Component {
  MEMBERS(GallerySpeaker);
  FIELD(int, language) = 0;

 private:
  void Created() override {
    const auto translate = Translation(language);
    for (Label* label : Object().AllBelow<Label>(Which::InactiveToo)) {
      label->translates = false;
      label->text = translate(label->text);
    }
  }
};
COMPONENT(GallerySpeaker);

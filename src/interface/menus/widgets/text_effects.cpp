// Texts that move a little, on the label beside them.
#include "base/clock.h"
#include "language/language_manager.h"
#include "menus/widgets/ui_sounds.h"
#include "objects/component_entry.h"
#include "widgets/label.h"
#include "widgets/text/letters.h"

// "Searching", with one dot more every moment.
class TextEndAppender : public Component {
  MEMBERS(TextEndAppender);
  FIELD(std::string, originalText);
  FIELD(std::string, endCharacter) = ".";
  FIELD(float, delay) = 0.2f;

 private:
  int currentEndCount = 0;
  double timeLastChanged = 0;

  void Update() override {
    constexpr int MostEnds = 3;
    if (Clock::Unscaled() - timeLastChanged < delay) return;
    timeLastChanged = Clock::Unscaled();
    currentEndCount = (currentEndCount + 1) % (MostEnds + 1);
    std::string text = Translate(originalText);
    for (int i = 0; i < currentEndCount; i++) text += endCharacter;
    Object().Find<Label>()->text = text;
  }
};
COMPONENT(TextEndAppender);

// Comes into view from its last letter backwards.
class RolloutText : public Component {
  MEMBERS(RolloutText);
  FIELD(float, textSpeed) = 80;  // letters a second

 private:
  std::string source;
  std::u32string letters;  // of the text in the player's language
  float textIndex = 0;     // of the first letter that shows

  void Created() override { source = Object().Find<Label>()->text; }
  void Enabled() override {
    Label& label = *Object().Find<Label>();
    label.Say(source);
    letters = LettersOf(label.Shown());
    textIndex = static_cast<float>(letters.size());
  }
  void Update() override {
    constexpr int LettersForASound = 4;
    if (textIndex <= 0) return;
    const int before = static_cast<int>(textIndex) / LettersForASound;
    textIndex = std::max(0.f, textIndex - textSpeed * Clock::UnscaledFrameTime());
    const auto start = static_cast<size_t>(textIndex);
    if (static_cast<int>(start) / LettersForASound != before) UISounds::Play("type");
    Label& label = *Object().Find<Label>();
    start > 0 ? void(label.text = TextOf(letters.substr(start)))
              : label.Say(source);  // which follows the language
  }
};
COMPONENT(RolloutText);

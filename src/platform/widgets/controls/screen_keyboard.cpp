// Keys for thumbs, where the device has none. They type as a keyboard does: into whatever has the focus.
#include "base/clock.h"
#include "base/text.h"
#include "device/input.h"
#include "objects/component_entry.h"
#include "objects/template.h"
#include "widgets/controls/button.h"
#include "widgets/controls/text_field.h"
#include "widgets/focus.h"
#include "widgets/label.h"
#include "widgets/text/letters.h"

class ScreenKeyboard : public Component {
  MEMBERS(ScreenKeyboard);
  FIELD(Asset<Template>, key);
  FIELD(Ref<Label>, letters);  // rows with blanks between them, as the language has them
  FIELD(Ref<Label>, latin);
  FIELD(Ref<Label>, signs);
  FIELD(Ref<Label>, digits);  // all that a number needs
  FIELD(std::vector<Ref<SceneObject>>, rows);
  FIELD(std::vector<Ref<SceneObject>>, forWords);
  FIELD(Ref<Button>, shift);
  FIELD(Ref<Button>, backspace);
  FIELD(Ref<Label>, typed);  // since the field itself may lie below the keys

  void Shift() { Show(page, !shift->isOn); }
  OPERATION(Shift)
  void TurnPage() {
    const bool hasLatin = letters->Shown().find('a') != std::string::npos;
    const bool isAtSigns = page == signs, isAtLatin = page == latin;
    Show(isAtSigns ? letters : isAtLatin || hasLatin ? signs : latin, false);
  }
  OPERATION(TurnPage)
  void Type(std::string text) { Input::Feed({{.kind = InputEvent::Typed, .text = std::move(text)}}); }
  OPERATION(Type)
  void Return() { Strike(Key::Return); }
  OPERATION(Return)

 private:
  static constexpr size_t KeysInRow = 12;
  Ref<Label> page;
  float untilRepeat = 0;

  static void Strike(Key key) { Input::Feed({{InputEvent::KeyDown, key}, {InputEvent::KeyUp, key}}); }
  static TextField* Field() { return dynamic_cast<TextField*>(KeyboardFocus::Holder()); }

  void Created() override {
    for (const Ref<SceneObject>& row : rows)
      for (size_t i = 0; i < KeysInRow; i++) AddKey(*row).name = Text(i);
    backspace->held.Subscribe(*this, [this](bool isHeld) {
      constexpr float Pause = 0.4f;
      untilRepeat = Pause;
      if (isHeld) Strike(Key::Backspace);
    });
    const bool isNumber = Field() && Field()->isNumber;
    for (const Ref<SceneObject>& part : forWords) part->SetActive(!isNumber);
    Show(isNumber ? digits : letters, false);
  }

  SceneObject& AddKey(SceneObject& row) {
    SceneObject& added = key->PlaceUnder(row);
    const Label& letter = *added.FindBelow<Label>(Which::InactiveToo);
    added.Find<Button>()->held.Subscribe(*this, [this, &letter](bool isHeld) {
      if (!isHeld) return;
      Type(letter.text);
      if (shift->isOn) Show(page, false);
    });
    return added;
  }

  void Show(const Ref<Label>& wanted, bool isUpper) {
    page = wanted;
    shift->isOn = isUpper;
    const std::vector<std::string> lines = Split(isUpper ? Upper(page->Shown()) : page->Shown(), " ");
    for (size_t row = 0; row < rows.size(); row++) {
      const std::u32string line = row < lines.size() ? LettersOf(lines[row]) : U"";
      rows[row]->SetActive(!line.empty());
      for (size_t i = 0; i < KeysInRow; i++) {
        SceneObject& shown = *rows[row]->Children()[i];
        shown.SetActive(i < line.size());
        if (i < line.size()) shown.FindBelow<Label>(Which::InactiveToo)->text = TextOf(line.substr(i, 1));
      }
    }
  }

  void Update() override {
    constexpr float BetweenRepeats = 0.06f;
    if (const TextField* field = Field()) {
      const bool isHinted = field->hint && field->hint->IsEnabled();
      typed->text = field->WithCaret() + (isHinted ? field->hint->Shown() : "");
      typed->color = isHinted ? "off" : "text";
    }
    if (!backspace->IsHeld() || (untilRepeat -= Clock::UnscaledFrameTime()) > 0) return;
    untilRepeat = BetweenRepeats;
    Strike(Key::Backspace);
  }
};
COMPONENT(ScreenKeyboard);

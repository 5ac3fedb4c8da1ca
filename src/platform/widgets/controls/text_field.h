// A text that a person types. It has several lines if its label wraps.
#pragma once
#include "objects/template.h"
#include "widgets/controls/control.h"

class Label;

class TextField : public Control<std::string> {
  MEMBERS(TextField, Control<std::string>);
  FIELD(int, longest) = 100;  // letters
  FIELD(bool, isSecret) = false;
  FIELD(bool, isNumber) = false;  // takes digits only
  FIELD(CallWith<std::string>, onSubmit);
  FIELD(Ref<Label>, label);          // within a panel that clips
  FIELD(Ref<Label>, hint);           // while it is empty
  FIELD(Ref<Panel>, caret);          // within the label
  FIELD(Asset<Template>, keyboard);  // for phones whose system brings none
  Event<std::string> submitted;      // by Return, which also ends the typing
  Event<bool> focusChanged;

  void Focus();
  OPERATION(Focus)
  void Submit();
  OPERATION(Submit)
  std::string WithCaret() const;  // as a text, for where the field itself can't be seen

  bool TakesText() const override { return true; }
  bool TakeKey(const InputEvent& event) override;
  void FocusChanged(bool hasFocus) override;
  void Pressed(const PointerMove& move) override;
  Dragging Drags() const override { return HasFocus() ? Dragging::AtOnce : Dragging::Never; }
  void Dragged(const PointerMove& move) override;

 private:
  std::u32string letters;
  int place = 0, anchor = 0;  // the selection lies between them
  double movedAt = 0;
  Ref<SceneObject> openedKeyboard;

  std::u32string Seen() const { return isSecret ? std::u32string(letters.size(), U'•') : letters; }
  int Count() const { return static_cast<int>(letters.size()); }
  void ShowKeyboard(bool isWanted);
  void MoveCaret(int to, bool selects);
  int NextStop(int way) const;
  void Replace(std::string_view typed);  // the selection
  bool TakeShortcut(const InputEvent& event);
  void FollowCaret();
  TextField* NextInForm() const;
  std::string Allowed(std::string wanted) const override;
  void ValueShown() override;
  void LateUpdate() override;
};

// A text in a panel. One that is too long shrinks to the theme's smallest size and then ends in an ellipsis.
#pragma once
#include <functional>

#include "widgets/graphic.h"

class TextBlock;

class Label : public Graphic {
  MEMBERS(Label, Graphic);
  FIELD(std::string, text);            // with the tags of text/letters.h
  FIELD(std::string, style) = "text";  // of the theme; in content it also brings its colour
  FIELD(float, size) = 0;              // instead of the style's
  FIELD(std::string, font);            // of the theme, instead of the style's
  FIELD(Compass, align) = Compass::L;  // left is right for a text that reads from the right
  FIELD(float, lineHeight) = 1.25f;
  FIELD(bool, wraps) = false;
  FIELD(bool, shrinks) = true;
  FIELD(bool, cuts) = true;
  FIELD(bool, readsTags) = true;
  FIELD(bool, translates) = true;

  Label();
  ~Label() override;

  // What content wrote, and what is given to Say, goes through the translation, also anew when the language
  // changes. What code writes into text is shown as it is: names, chat, numbers.
  void Say(std::string source);
  // Or with none. Figures that code writes have the language's digits too, which begin with this zero.
  static void TranslateWith(std::function<std::string(const std::string&)> translation, char32_t zero = '0');

  const std::string& FontName() const;  // its own, or its style's
  std::string Shown();                  // translated and without tags, but whole
  const TextBlock& Block();
  // The upright line before a letter, in the panel's units; and the letter whose line is nearest to a point.
  Rectangle CaretAt(int letter);
  int LetterNear(Vector2 point);
  std::pair<int, int> selection;  // letters from and up to

  Vector2 Wanted(float width) override;
  void Paint(InterfacePainter& painter) override;

 private:
  friend void ReadJson(const Json& json, Label& label, JsonNotes& notes);
  struct Kept;
  std::unique_ptr<Kept> kept;
  std::string authored;

  void Reshape();
  Vector2 LineOrigin(size_t line) const;
  void PaintGlyphs(InterfacePainter& painter, Color plain, const Rim* asRim);
  void PaintSelection(InterfacePainter& painter);
};

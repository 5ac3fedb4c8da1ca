// Gives all texts of one font another, once, when it is told to: to see how the screens look in it.
#pragma once
#include "objects/component.h"

struct ReplacementFont {
  MEMBERS(ReplacementFont);
  FIELD(std::string, oldFont);  // of the theme
  FIELD(std::string, newFont);
};

class FontReplacer : public Component {
  MEMBERS(FontReplacer);
  FIELD(std::vector<ReplacementFont>, replacementFonts);
  FIELD(bool, replace) = false;

 private:
  void Update() override;
};

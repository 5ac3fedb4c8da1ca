// One font file. It is opened when a letter is first looked for in it, and stays.
#pragma once
#include <span>
#include <string>

#include "widgets/draw/coverage.h"

struct FT_FaceRec_;
struct hb_font_t;

// Measures are shares of the text's size.
struct ShapedGlyph {
  std::uint16_t index;  // 0 where the font has no such letter
  int letter;           // the first of those that it shows
  float advance;
  Vector2 offset;
};

class FontFace {
 public:
  // The first of the files that has the letter, or else the first that can be read at all.
  static FontFace* For(char32_t letter, const std::vector<std::string>& files);

  bool Has(char32_t letter) const;
  // Of the letters from first up to end, in the order of reading. Those around them decide how they join.
  std::vector<ShapedGlyph> Shape(std::u32string_view letters, int first, int end, bool isRightToLeft) const;
  Coverage Drawn(int glyph, float pixelSize, float shiftRight) const;
  std::uint32_t Number() const { return number; }

 private:
  FT_FaceRec_* outlines = nullptr;
  hb_font_t* shaper = nullptr;
  std::uint32_t number = 0;
  void Open(const std::string& file);
};

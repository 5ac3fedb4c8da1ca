// A text that is shaped once and then set in lines of some width. Measures are units of the canvas, whatever
// the size of the window; places count from the top left of the block, +y up.
#pragma once
#include "widgets/text/letters.h"

class FontFace;

struct TextGlyph {
  const FontFace* face;
  std::uint16_t index;
  int letter;
  int level;  // odd where it reads from the right
  float size, advance;
  Vector2 offset;
  float x = 0;  // from the start of its line
};

struct TextLine {
  int first, end;  // of the glyphs, which stand from left to right
  int firstLetter, endLetter;
  float width, top, height, baseline;
  bool isRightToLeft;
};

struct TextRoom {
  Vector2 size{INFINITY, INFINITY};
  bool wraps = false;
  bool cuts = false;     // what still doesn't fit ends in an ellipsis
  float leastScale = 1;  // to which it may shrink before that
  float lineHeight = 1.25f;
  bool operator==(const TextRoom&) const = default;
};

class TextBlock {
 public:
  void Shape(std::vector<StyledLetter> newLetters, const FontFiles& font, float plainSize);
  void Set(const TextRoom& room);
  Vector2 Measure(const TextRoom& room) const;  // neither shrunk nor cut

  std::vector<StyledLetter> letters;
  std::vector<TextGlyph> glyphs;
  std::vector<TextLine> lines;
  Vector2 extent;
  float scale = 1;
  bool isCut = false;

 private:
  struct Span {
    int first, end;  // of the shaped glyphs
    float width, size;
    bool isRightToLeft;
    bool endsInWord = false;  // which is too long for a line
  };
  std::vector<TextGlyph> shaped;  // in the order of reading
  std::vector<Span> paragraphs;
  std::optional<TextGlyph> ellipsis;
  float emptySize = 0;

  void ShapeParagraph(std::u32string_view codes, int first, int end, const FontFiles& font);
  bool MayBreakBefore(int glyph) const;
  Span SpanOf(int first, int end, bool isRightToLeft) const;
  template <class Take>
  Vector2 Break(const TextRoom& room, float factor, Take&& take) const;
  void AddLine(Span span, const TextRoom& room, bool endsInEllipsis);
};

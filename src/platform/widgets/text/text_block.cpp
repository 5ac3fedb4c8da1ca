/*
 * Shapes a text once into glyphs in the order of reading, then sets them in lines for a given
 * room. Shape comes first and fills the shaped glyphs, the paragraphs and the ellipsis; Set can
 * then run again for other rooms without shaping anew. Set tries scales until the lines from Break
 * fit, and AddLine copies each line's glyphs, scales them and puts them in the order of sight.
 * Measure uses the same Break, so it wraps as Set does at full scale.
 */
#include "widgets/text/text_block.h"

#include <fribidi.h>

#include "widgets/text/font_face.h"

constexpr float Slack = 0.01f;  // a box that was fitted to its text must hold it, however sums round

// Letters that a line may break beside without a blank. The ranges take in kana and full-width
// forms, but not Hangul syllables, which start at U+AC00.
static bool IsIdeograph(char32_t code) {
  return (code >= 0x2E80 && code <= 0x9FFF) || (code >= 0xF900 && code <= 0xFAFF) ||
         (code >= 0xFF00 && code <= 0xFFEF);
}

// Blanks, marks and joiners stay in the font of the letter before, or its word would fall apart.
static bool ClingsToLetterBefore(char32_t code, const FontFace& face) {
  const FriBidiCharType type = fribidi_get_bidi_type(code);
  // A joiner clings even if the face lacks it; a mark or a blank only if the face has it.
  return type == FRIBIDI_TYPE_BN || ((type == FRIBIDI_TYPE_NSM || code == ' ') && face.Has(code));
}

// One level per letter, even where it reads from the left and odd from the right. The paragraph's
// direction follows from its letters. If the levels can't be worked out, all of it reads from the
// left.
static std::vector<FriBidiLevel> LevelsOf(std::u32string_view codes, bool& isRightToLeft) {
  const auto* text = reinterpret_cast<const FriBidiChar*>(codes.data());
  const auto count = static_cast<FriBidiStrIndex>(codes.size());
  std::vector<FriBidiCharType> types(count);
  std::vector<FriBidiBracketType> brackets(count);
  std::vector<FriBidiLevel> levels(count);
  FriBidiParType direction = FRIBIDI_PAR_ON;
  fribidi_get_bidi_types(text, count, types.data());
  fribidi_get_bracket_types(text, count, types.data(), brackets.data());
  if (!fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &direction, levels.data()))
    std::ranges::fill(levels, 0);
  isRightToLeft = direction == FRIBIDI_PAR_RTL;
  return levels;
}

// Cuts the paragraph into runs of one level, size, weight and face, and shapes each by itself. An
// empty paragraph is still added, with no glyphs, and becomes a blank line.
void TextBlock::ShapeParagraph(std::u32string_view codes, int first, int end, const FontFiles& font) {
  Span paragraph{static_cast<int>(shaped.size())};
  const std::vector<FriBidiLevel> levels =
      LevelsOf(codes.substr(first, end - first), paragraph.isRightToLeft);
  const auto faceOf = [&](int i) {
    return FontFace::For(codes[i], letters[i].isBold && !font.bold.empty() ? font.bold : font.regular);
  };
  for (int from = first, to; from < end; from = to) {
    const FontFace* face = faceOf(from);
    const int level = levels[from - first];
    const float size = letters[from].size;
    const auto goesOn = [&](int i) {
      return levels[i - first] == level && letters[i].size == size &&
             letters[i].isBold == letters[from].isBold &&
             (ClingsToLetterBefore(codes[i], *face) || faceOf(i) == face);
    };
    // No font can be read, so the rest of the paragraph gets no glyphs.
    if (!face) break;
    for (to = from + 1; to < end && goesOn(to);) to++;
    // The whole text is passed, so each glyph's letter is an index into letters.
    for (const ShapedGlyph& glyph : face->Shape(codes, from, to, level % 2))
      shaped.push_back(
          {face, glyph.index, glyph.letter, level, size, glyph.advance * size, glyph.offset * size});
  }
  paragraph.end = static_cast<int>(shaped.size());
  paragraphs.push_back(paragraph);
}

void TextBlock::Shape(std::vector<StyledLetter> newLetters, const FontFiles& font, float plainSize) {
  constexpr size_t MostLetters = 8000;  // more than any screen shows; a peer may send anything
  letters = std::move(newLetters);
  letters.resize(std::min(letters.size(), MostLetters));
  emptySize = plainSize;
  shaped.clear();
  paragraphs.clear();
  std::u32string codes;
  for (const StyledLetter& letter : letters) codes += letter.code;
  // Up to and including the size, so that an empty text has one paragraph and "a\n" has two, the
  // second empty.
  for (size_t first = 0, end; first <= codes.size(); first = end + 1) {
    end = std::min(codes.find('\n', first), codes.size());
    ShapeParagraph(codes, static_cast<int>(first), static_cast<int>(end), font);
  }
  if (const FontFace* face = FontFace::For(U'…', font.regular)) {
    const ShapedGlyph dots = face->Shape(U"…", 0, 1, false).front();
    ellipsis = {face, dots.index, 0, 0, plainSize, dots.advance * plainSize, {}};
  }
}

// Needs a glyph before this one in shaped. The joiner is in both lists, so it holds its neighbours
// together unless a blank comes before it.
bool TextBlock::MayBreakBefore(int glyph) const {
  constexpr std::u32string_view NeverFirst = U" ，。、：；！？）》」』”…,.:;!?)\u2060",
                                NeverLast = U"（《「『“(\u2060";
  const char32_t before = letters[shaped[glyph - 1].letter].code, after = letters[shaped[glyph].letter].code;
  // Blanks stay at the end of their line: of several, only the last may be followed by a break.
  if (before == ' ') return after != ' ';
  if (NeverFirst.find(after) != NeverFirst.npos || NeverLast.find(before) != NeverLast.npos) return false;
  // A hyphen allows a break before a letter but not before a digit, so "-5" stays whole.
  return (before == '-' && after > '9') || IsIdeograph(before) || IsIdeograph(after);
}

TextBlock::Span TextBlock::SpanOf(int first, int end, bool isRightToLeft) const {
  // A line without glyphs takes the plain size, or it would have no height.
  Span span{first, end, 0, first == end ? emptySize : 0, isRightToLeft};
  for (int i = first; i < end; i++) {
    span.width += shaped[i].advance;
    span.size = std::max(span.size, shaped[i].size);
  }
  return span;
}

// Hands each line to take, and gives the extent of all.
template <class Take>
Vector2 TextBlock::Break(const TextRoom& room, float factor, Take&& take) const {
  // Widths here are unscaled, so the room grows instead: 100 units at a factor of 0.5 hold 200.
  const float widest = room.wraps ? room.size.x / factor + Slack : INFINITY;
  Vector2 all;
  for (const Span& paragraph : paragraphs) {
    int first = paragraph.first;
    // Runs at least once, so that an empty paragraph gives its blank line.
    do {
      int end = first, wordEnd = first;
      for (float width = 0; end < paragraph.end; end++) {
        if (end > first && MayBreakBefore(end)) wordEnd = end;
        width += shaped[end].advance;
        const bool isOwnLetter = end > first && shaped[end].letter != shaped[end - 1].letter;
        // Blanks may hang over the edge. Glyphs of one letter are never parted, and a line takes
        // at least one glyph, or the loop would not move on.
        if (width > widest && isOwnLetter && letters[shaped[end].letter].code != ' ') break;
      }
      // Goes back to the last place for a break, or cuts the word if there was none. With room for
      // four equal letters, "ab cd" overflows at d, so the next line starts at c, and the blank is
      // taken off the first below.
      const int next = end < paragraph.end && wordEnd > first ? wordEnd : end;
      for (end = next; next < paragraph.end && end > first && letters[shaped[end - 1].letter].code == ' ';)
        end--;
      Span line = SpanOf(first, end, paragraph.isRightToLeft);
      line.endsInWord = next < paragraph.end && next != wordEnd;
      all = {std::max(all.x, line.width * factor), all.y + line.size * room.lineHeight * factor};
      take(line);
      first = next;
    } while (first < paragraph.end);
  }
  return all;
}

Vector2 TextBlock::Measure(const TextRoom& room) const {
  return Break(room, 1, [](const Span&) {});
}

// Turns round each stretch of a level or higher, from the highest down to 1. With levels 0 1 1 2
// 2, aBC12 becomes aBC21 and then a12CB: the number still reads from the left.
static void PutInOrderOfSight(std::span<TextGlyph> line) {
  int highest = 0;
  for (const TextGlyph& glyph : line) highest = std::max(highest, glyph.level);
  for (int level = highest; level > 0; level--)
    for (auto from = line.begin(); from != line.end();) {
      from = std::find_if(from, line.end(), [&](const TextGlyph& glyph) { return glyph.level >= level; });
      const auto to =
          std::find_if(from, line.end(), [&](const TextGlyph& glyph) { return glyph.level < level; });
      std::reverse(std::exchange(from, to), to);
    }
}

// Appends below what is already set, by way of extent and lines, so lines must come in order.
void TextBlock::AddLine(Span span, const TextRoom& room, bool endsInEllipsis) {
  constexpr float CapitalHeight = 0.7f;  // capitals stand in the middle of their line
  const int letterCount = static_cast<int>(letters.size());
  // An empty line has no glyph to tell its letter, so it is placed just after the break that ended
  // the line before. In "a\n\nb" the first line ends at 1, so the blank one stands at 2.
  int afterLast = lines.empty() ? 0 : std::min(lines.back().endLetter + 1, letterCount);
  const int firstLetter = span.first < span.end ? shaped[span.first].letter : afterLast;
  afterLast = span.first < span.end ? shaped[span.end - 1].letter + 1 : firstLetter;
  TextLine line{static_cast<int>(glyphs.size()),     0, firstLetter,       afterLast, 0, -extent.y,
                span.size * room.lineHeight * scale, 0, span.isRightToLeft};
  // With a height of 25 and a size of 20, capitals are 14 high and the baseline lies 19.5 below
  // the top.
  line.baseline = line.top - (line.height + CapitalHeight * span.size * scale) / 2;

  endsInEllipsis &= ellipsis && letterCount > 0;
  // Gives up glyphs from the end until the ellipsis fits, even all of them.
  while (endsInEllipsis && span.end > span.first && (span.width + ellipsis->advance) * scale > room.size.x)
    span.width -= shaped[--span.end].advance;
  glyphs.insert(glyphs.end(), shaped.begin() + span.first, shaped.begin() + span.end);
  if (endsInEllipsis) {
    glyphs.push_back(*ellipsis);
    glyphs.back().letter = span.end > span.first ? shaped[span.end - 1].letter : 0;
    // Takes the paragraph's direction, so that it ends up at the left of a line that reads from
    // the right.
    glyphs.back().level = span.isRightToLeft;
    isCut = true;
  }
  line.end = static_cast<int>(glyphs.size());

  const std::span<TextGlyph> own(glyphs.begin() + line.first, glyphs.end());
  // Must come before the loop, which adds up x from left to right.
  PutInOrderOfSight(own);
  for (TextGlyph& glyph : own) {
    glyph.size *= scale;
    glyph.advance *= scale;
    glyph.offset = glyph.offset * scale;
    glyph.x = std::exchange(line.width, line.width + glyph.advance);
  }
  extent = {std::max(extent.x, line.width), extent.y + line.height};
  lines.push_back(line);
}

void TextBlock::Set(const TextRoom& room) {
  std::vector<Span> spans;
  // Also refills spans, so after the search they hold the lines of the last scale tried.
  const auto fits = [&](bool keepsWords) {
    spans.clear();
    const Vector2 all = Break(room, scale, [&](const Span& span) { spans.push_back(span); });
    // A single line may be higher than its box: numbers often stand in one as high as their digits.
    return all.x <= room.size.x + Slack && (all.y <= room.size.y + Slack || spans.size() == 1) &&
           !(keepsWords && std::ranges::any_of(spans, &Span::endsInWord));
  };
  const auto shrinksToFit = [&](bool keepsWords) {
    // Each step takes one unit off the plain size: at 20 the scales are 1, 0.95, 0.9 and so on,
    // down to leastScale, where the search gives up.
    for (scale = 1; !fits(keepsWords); scale = std::max(scale - 1 / emptySize, room.leastScale))
      if (scale <= room.leastScale) return false;
    return true;
  };
  // First shrinks to keep words whole. If even the least scale splits one, it starts again from
  // full size and lets words be cut.
  if (!room.wraps || !shrinksToFit(true)) shrinksToFit(false);

  glyphs.clear();
  lines.clear();
  extent = {};
  isCut = false;
  for (size_t i = 0; i < spans.size(); i++) {
    // Looks one line ahead: if the next would pass the bottom, this one takes the ellipsis and is
    // the last.
    const bool isLast =
        room.cuts && i + 1 < spans.size() &&
        extent.y + (spans[i].size + spans[i + 1].size) * room.lineHeight * scale > room.size.y + Slack;
    AddLine(spans[i], room, isLast || (room.cuts && spans[i].width * scale > room.size.x + Slack));
    if (isLast) break;
  }
}

/*
 * Shapes a text into glyphs, sets them in lines and paints them. Reshape compares what the glyphs
 * depend on with what was kept, and shapes anew only on a difference. Block then sets the lines
 * for the panel's present size, while Wanted measures without setting. LineOrigin, PaintGlyphs and
 * PaintSelection read the kept block as it is, so Block has to run before them, as Paint and
 * CaretAt see to.
 */
#include "widgets/label.h"

#include "objects/component_entry.h"
#include "objects/per_game.h"
#include "widgets/draw/interface_painter.h"
#include "widgets/text/font_face.h"
#include "widgets/text/text_block.h"

// Fields are written freely, so a label finds out what changed by comparing.
struct Label::Kept {
  std::string text, style, font;
  float size = 0, plainSize = 1;
  bool readsTags = true, isTranslated = false;
  // The language edition starts at 0, so the first Reshape always finds a difference.
  int themeEdition = -1, languageEdition = -1;
  TextBlock block;
  std::optional<TextRoom> setIn;
  std::array<std::optional<std::pair<TextRoom, Vector2>>, 2> measured;  // without and with a width
};

COMPONENT(Label);

namespace {
struct Translator {
  std::function<std::string(const std::string&)> translate;
  char32_t zero = '0';
};

// What someone wrote in Latin letters keeps its digits.
void UseDigits(std::vector<StyledLetter>& letters, char32_t zero) {
  const auto isIn = [](char32_t code, char32_t first, char32_t last) {
    return code >= first && code <= last;
  };
  // Setting bit 32 makes a capital small. One Latin letter is enough: "Level 5" keeps its 5, while
  // "5 / 10" gets the language's digits.
  for (const StyledLetter& letter : letters)
    if (isIn(letter.code | 32, 'a', 'z')) return;
  for (StyledLetter& letter : letters)
    if (isIn(letter.code, '0', '9')) letter.code += zero - '0';
}
}  // namespace

static int languageEdition = 0;

static const TextStyle& StyleNamed(const std::string& name) {
  static const TextStyle none;
  const auto found = Theme::Current().styles.find(name);
  return found == Theme::Current().styles.end() ? none : found->second;
}

void ReadJson(const Json& json, Label& label, JsonNotes& notes) {
  ReadFields(json, label, notes);
  if (json.Find("style")) CheckNamed(Theme::Current().styles, label.style, notes);
  CheckNamed(Theme::Current().fonts, label.font, notes);
  CheckNamed(Theme::Current().rims, label.rim, notes);
  // The style's colour is copied now; a style that code sets later does not bring its own.
  if (!json.Find("color")) label.color = StyleNamed(label.style).color;
  label.authored = label.text;
}

const std::string& Label::FontName() const {
  return Theme::Current().fonts.contains(font) ? font : StyleNamed(style).font;
}

Label::Label() : kept(std::make_unique<Kept>()) {}
Label::~Label() = default;

void Label::Say(std::string source) {
  text = authored = std::move(source);
}

void Label::TranslateWith(std::function<std::string(const std::string&)> translation, char32_t zero) {
  PerGame<Translator>() = {std::move(translation), zero};
  languageEdition++;
}

void Label::Reshape() {
  const auto& [translate, zero] = PerGame<Translator>();
  // Code that writes something else into text makes it differ from what was authored, and so stops
  // its translation.
  const bool isTranslated = translates && translate && !text.empty() && text == authored;
  const int themeEdition = Theme::Edition();
  // These are references, so the assignment below writes into what was kept. A new input to the
  // shaping must be added to both ties.
  auto was = std::tie(kept->text, kept->style, kept->font, kept->size, kept->readsTags, kept->isTranslated,
                      kept->themeEdition, kept->languageEdition);
  const auto now = std::tie(text, style, font, size, readsTags, isTranslated, themeEdition, languageEdition);
  if (was == now) return;
  was = now;

  const TextStyle& own = StyleNamed(style);
  const auto files = Theme::Current().fonts.find(FontName());
  std::string shown = isTranslated ? translate(text) : text;
  if (own.isCapitals) shown = Upper(Replaced(shown, "ß", "SS"));
  kept->plainSize = std::max(size > 0 ? size : own.size, 1.f);
  static const FontFiles none;
  std::vector<StyledLetter> letters = StyledLetters(shown, kept->plainSize, own.isBold, readsTags);
  if (translates) UseDigits(letters, zero);
  kept->block.Shape(std::move(letters), files == Theme::Current().fonts.end() ? none : files->second,
                    kept->plainSize);
  // The lines and sizes belong to the old glyphs, even where the room is unchanged.
  kept->setIn.reset();
  kept->measured = {};
}

const TextBlock& Label::Block() {
  Reshape();
  // With a smallest text of 12, a size of 24 may shrink to a scale of 0.5; a size of 10 would give
  // 1.2 and is held at 1, so nothing grows.
  const float leastScale = shrinks ? std::min(Theme::Current().smallestText / kept->plainSize, 1.f) : 1;
  const TextRoom room{OwnPanel().Extent(), wraps, cuts, leastScale, lineHeight};
  if (kept->setIn != room) kept->block.Set(room);
  kept->setIn = room;
  return kept->block;
}

Vector2 Label::Wanted(float width) {
  Reshape();
  const TextRoom room{{width, INFINITY}, wraps, false, 1, lineHeight};
  // One place for an open width and one for a finite one, so asking for both in turn does not
  // measure anew each time.
  auto& measured = kept->measured[std::isfinite(width)];
  if (!measured || measured->first != room) measured = {room, kept->block.Measure(room)};
  return measured->second;
}

std::string Label::Shown() {
  Reshape();
  std::u32string codes;
  for (const StyledLetter& letter : kept->block.letters)
    if (!IsMarkOfWay(letter.code)) codes += letter.code;
  return TextOf(codes);
}

Vector2 Label::LineOrigin(size_t line) const {
  const TextBlock& block = kept->block;
  const Vector2 room = OwnPanel().Extent(), share = SharesOf(align);
  // Left turns to right for such a line: 120 units wide in a room of 200, it starts at 80. The
  // height returned is the top of the whole text, from which the lines count their own.
  const float across = block.lines[line].isRightToLeft && share.x == 0 ? 1 : share.x;
  return {(room.x - block.lines[line].width) * across, (room.y - block.extent.y) * share.y + block.extent.y};
}

Rectangle Label::CaretAt(int letter) {
  const TextBlock& block = Block();
  size_t number = 0;
  while (number + 1 < block.lines.size() && block.lines[number + 1].firstLetter <= letter) number++;
  const TextLine& line = block.lines[number];
  // Behind the last letter before it: that is where the next one will come, in whichever direction they run.
  float x = line.isRightToLeft ? line.width : 0;
  int nearest = -1;
  for (int i = line.first; i < line.end; i++) {
    const TextGlyph& glyph = block.glyphs[i];
    // Glyphs need not stand in the order of their letters, so the whole line is searched for the
    // last letter before the caret. Of several glyphs for one letter the last one counts.
    if (glyph.letter >= letter || glyph.letter < nearest) continue;
    nearest = glyph.letter;
    x = glyph.x + (glyph.level % 2 ? 0 : glyph.advance);
  }
  const Vector2 top = LineOrigin(number) + Vector2{x, line.top};
  return {top - Vector2{0, line.height}, top};
}

int Label::LetterNear(Vector2 point) {
  constexpr float LineWeight = 1000;
  int nearest = 0;
  float least = INFINITY;
  for (int letter = 0; letter <= static_cast<int>(Block().letters.size()); letter++) {
    const Vector2 step = CaretAt(letter).Middle() - point;
    // A unit of height counts as much as 1000 across, so the nearest line comes first and then the
    // nearest letter in it. The loop includes the place behind the last letter.
    const float distance = std::abs(step.x) + Round(std::abs(step.y)) * LineWeight;
    if (distance >= least) continue;
    least = distance;
    nearest = letter;
  }
  return nearest;
}

void Label::PaintGlyphs(InterfacePainter& painter, Color plain, const Rim* asRim) {
  constexpr float Quarters = 4, LargestPixelSize = 500, WidestRim = 8;
  const TextBlock& block = kept->block;
  const float density = painter.Density();
  const auto rimQuarters =
      static_cast<std::uint8_t>(asRim ? std::clamp(asRim->width * density, 0.f, WidestRim) * Quarters : 0);
  for (size_t number = 0; number < block.lines.size(); number++) {
    const TextLine& line = block.lines[number];
    Vector2 start = LineOrigin(number) + Vector2{0, line.baseline} + (asRim ? asRim->offset : Vector2{});
    for (const TextGlyph& glyph : std::span(block.glyphs).subspan(line.first, line.end - line.first)) {
      const float pixelSize = std::min(glyph.size * density, LargestPixelSize);
      // Above the largest size the glyph is scaled up: 400 units at density 2 would be 800 pixels,
      // but it is drawn at 500 and one pixel covers 0.8 units.
      const float unitsPerPixel = glyph.size / pixelSize;
      FlatTransform toScreen =
          painter.ToScreen() *
          FlatTransform{{unitsPerPixel, 0}, {0, unitsPerPixel}, start + glyph.offset + Vector2{glyph.x, 0}};
      ShapeKey key{glyph.face->Number(), glyph.index, static_cast<std::uint16_t>(Round(pixelSize * Quarters)),
                   ShapeKey::Letter,     0,           rimQuarters};
      if (painter.IsCrisp()) {
        // The letter lies on whole pixels; the rest of its way to the right is drawn into it.
        const float x = Round(toScreen.origin.x * Quarters) / Quarters;
        toScreen.origin = {std::floor(x), Round(toScreen.origin.y)};
        // Rounding to quarters before taking the floor keeps the phase at 0 to 3. An origin of
        // 10.6 becomes 10.5, so the letter lies at 10 with a phase of 2; 10.9 becomes 11 with a
        // phase of 0.
        key.phase = static_cast<std::uint8_t>((x - toScreen.origin.x) * Quarters);
      }
      const AtlasShape& shape = painter.atlas.Find(
          key, [&] { return glyph.face->Drawn(key.first, key.second / Quarters, key.phase / Quarters); });
      const std::optional<Tint>& tagged = block.letters[glyph.letter].color;
      if (shape.pixels.IsEmpty()) continue;
      const float soft = painter.SoftBorder();
      Patch patch(toScreen, shape.pixels.Grown(soft), shape.place.Grown(soft / ShapeAtlas::Side),
                  tagged && !asRim ? Multiplied(tagged->Seen(), {1, 1, 1, plain.a}) : plain);
      painter.Add(patch, painter.FromAtlas());
    }
  }
}

void Label::PaintSelection(InterfacePainter& painter) {
  const TextBlock& block = kept->block;
  const Color marked = Tint("selection").Seen();
  for (size_t number = 0; number < block.lines.size(); number++) {
    const TextLine& line = block.lines[number];
    for (int i = line.first; i < line.end; i++) {
      const TextGlyph& glyph = block.glyphs[i];
      const Vector2 low = LineOrigin(number) + Vector2{glyph.x, line.top - line.height};
      // Each glyph is marked by itself, since a run of letters can be torn apart on the line where
      // directions mix.
      if (glyph.letter >= selection.first && glyph.letter < selection.second)
        painter.AddPlain({low, low + Vector2{glyph.advance, line.height}}, marked);
    }
  }
}

void Label::Paint(InterfacePainter& painter) {
  const Color plain = ShownColor();
  if (plain.a <= 0 || text.empty()) return;
  Block();
  if (selection.first < selection.second) PaintSelection(painter);
  // All rims go down before the letters, or a rim could cover the letter beside it.
  if (const Rim* behind = ShownRim())
    PaintGlyphs(painter, Multiplied(behind->color.Seen(), {1, 1, 1, plain.a}), behind);
  PaintGlyphs(painter, plain, nullptr);
}

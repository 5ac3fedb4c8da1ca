/*
 * Checks how a Label turns its text into a TextBlock: tags into styled letters, letters into
 * glyphs, and glyphs into lines that wrap, shrink or are cut. A test sets the text and then reads
 * Block, Shown or the panel's box, which must already follow the new text without another frame.
 * The last test covers translation, whose function is shared by all labels and has to be taken
 * away again.
 */
#include "platform/widgets/sheet.h"
#include "widgets/text/text_block.h"

namespace {
struct TextSheet : Sheet {
  // The text is set from code and not through the JSON, so quotes and backslashes need no escaping
  // there. Each call shows a new sheet, so be done with one label before asking for the next.
  Label& Set(const std::string& text, const std::string& at = "C 1000x200", const std::string& fields = "") {
    Show(R"({"name": "Text", "at": ")" + at + R"(", "Label": {)" + fields + "}}");
    Label& label = WidgetAt<Label>("Text");
    label.text = text;
    return label;
  }
};
}  // namespace

// The letters that the glyphs stand for, from left to right, with a bar between lines.
static std::string AsSeen(Label& label) {
  const TextBlock& block = label.Block();
  std::u32string seen;
  for (const TextLine& line : block.lines) {
    // Only the first line starts at glyph 0. An empty line still adds its bar, which is how
    // "a\n\nb" becomes "a||b".
    if (line.first > 0) seen += '|';
    for (int i = line.first; i < line.end; i++)
      if (i == line.first || block.glyphs[i].letter != block.glyphs[i - 1].letter)
        seen += block.letters[block.glyphs[i].letter].code;
  }
  return TextOf(seen);
}

TEST_CASE_FIXTURE(TextSheet, "tags nest, in any case") {
  const auto letters =
      Set("a<B>b<color=#ff0000>c<SIZE=40>d</size><color=GOLD>e</color>f</color></b>g").Block().letters;
  REQUIRE(letters.size() == 7);
  CHECK((!letters[0].isBold && letters[1].isBold && !letters[6].isBold));
  // Letters are a to g without the tags. A closing tag brings back what was there before it: e is
  // at 24 again, and f is red again after the gold.
  CHECK((letters[3].size == 40 && letters[4].size == 24));
  CHECK((letters[4].color == Tint("gold") && letters[5].color == Tint("#ff0000") && !letters[6].color));
}

TEST_CASE_FIXTURE(TextSheet, "what is no proper tag or letter is shown for what it is") {
  // A size that is no number leaves the tag as text, while 1e30 is taken as a tag but held to a
  // height below 300. Of the broken bytes, \xff gives one replacement mark and the unfinished
  // \xe4\xb8 another. Defusing puts a word joiner behind the bracket.
  const std::pair<std::string, std::string> texts[] = {{"1 < 2 > 0", "1 < 2 > 0"},
                                                       {"</b>a", "</b>a"},
                                                       {"<b>open", "open"},
                                                       {"<color=#12>a", "<color=#12>a"},
                                                       {"<size=nan>a<", "<size=nan>a<"},
                                                       {"<size=1e30>a", "a"},
                                                       {"a<br>b", "a\nb"},
                                                       {"a\xff\xe4\xb8", "a\uFFFD\uFFFD"},
                                                       {WithTagsDefused("<b>"), "<\u2060b>"}};
  Label& label = Set("");
  for (const auto& [text, shown] : texts) {
    label.text = text;
    CHECK(label.Shown() == shown);
    CHECK(label.Block().extent.y < 300);
  }
}

TEST_CASE_FIXTURE(TextSheet, "every script finds a font, and a letter that none has still takes room") {
  for (const std::string style : {"text", "bold", "title"})
    for (const TextGlyph& glyph :
         Set("AßñЖ العب 开始 한 ★", "C 900x60", R"("style": ")" + style + '"').Block().glyphs)
      CHECK(glyph.index != 0);
  const TextGlyph missing = Set("\U0010FFFD").Block().glyphs.at(0);
  CHECK((missing.index == 0 && missing.advance > 0));
}

TEST_CASE_FIXTURE(TextSheet, "mixed directions are put in order, and Arabic joins and stands at the right") {
  // The first letter sets the direction of the whole line. Here the Arabic part is reversed as a
  // unit while 12 keeps its order; below, the line runs from the right and the "!" ends up at the
  // far left.
  CHECK(AsSeen(Set("ab \u0633\u0645 12 \u0639 cd")) == "ab \u0639 12 \u0645\u0633 cd");
  Label& arabic = Set("\u0633\u0645 ab 12!");
  CHECK(AsSeen(arabic) == "!ab 12 \u0645\u0633");
  CHECK(arabic.CaretAt(0).low.x == doctest::Approx(1000));
  const auto joined = Set("\u0633<color=red>\u0633</color>\u0633").Block().glyphs;
  // Beginning, middle and end forms are three different glyphs, so the letters still join across
  // the colour tags.
  CHECK(std::set{joined[0].index, joined[1].index, joined[2].index}.size() == 3);
}

TEST_CASE_FIXTURE(
    TextSheet, "lines break at blanks, between ideographs, and within a word that is too long at any size") {
  // A comma may not start a line and takes the ideograph before it along; a word joiner forbids
  // the break as well. Eight zeros fill a line, yet nine stay whole, which takes a smaller size,
  // and twelve are split.
  const std::pair<std::string, std::string> texts[] = {{"one two three four", "one two|three four"},
                                                       {"一二三四五，六", "一二三四|五，六"},
                                                       {"一二三四，五", "一二三|四，五"},
                                                       {"一二三四\u2060五六", "一二三|四\u2060五六"},
                                                       {"000000000000", "00000000|0000"},
                                                       {"1 000000000", "1|000000000"},
                                                       {"a\n\nb", "a||b"}};
  for (const auto& [text, lines] : texts) CHECK(AsSeen(Set(text, "C 100x500", R"("wraps": true)")) == lines);
}

TEST_CASE_FIXTURE(TextSheet, "a text shrinks to the smallest size before it is cut") {
  Label& label = Set("Leave this match", "C 200x40", R"("style": "title")");
  CHECK((label.Block().scale < 1 && !label.Block().isCut && label.Block().extent.x <= 200));
  label.text = std::string(100000, 'W');
  // 20 is as small as this style gets. The cut text must still fill more than 180 of the 200.
  CHECK(label.Block().glyphs.front().size == doctest::Approx(20));
  CHECK((label.Block().isCut && label.Block().extent.x <= 200 && label.Block().extent.x > 180));
  Label& paragraph = Set("one two three four five six seven eight nine", "C 100x60", R"("wraps": true)");
  CHECK((paragraph.Block().lines.size() == 2 && paragraph.Block().isCut));
}

TEST_CASE_FIXTURE(TextSheet, "a panel that fits its text follows it, and digits have one width") {
  Label& label = Set("111", "BL ?+10x?");
  const std::string box = BoxAt("Text");
  label.text = "808";
  // 111 and 808 must give the same box, so that a counter does not make its panel jitter.
  CHECK(BoxAt("Text") == box);
  label.text = "808\n1";
  CHECK(PanelAt("Text").Extent().y == 60);
}

TEST_CASE_FIXTURE(Sheet, "authored texts are translated, and what code writes is not") {
  Show(R"({"name": "Button", "from": "kit/Button", "text": "Tank"}, {"name": "Player", "text": "nobody"})");
  Label::TranslateWith([](const std::string& source) { return "groß " + source; });
  WidgetAt<Label>("Player").text = "Tank";
  // Capitals come after translation, and ß becomes SS. The button was shown before the translator
  // was set, so labels already on screen have to follow as well.
  CHECK(TextAt("Button") == "GROSS TANK");
  CHECK(TextAt("Player") == "Tank");
  WidgetAt<Label>("Player").Say("Scout");
  CHECK(TextAt("Player") == "groß Scout");
  Label::TranslateWith(nullptr);
  CHECK(TextAt("Button") == "TANK");
}

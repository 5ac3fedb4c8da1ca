/*
 * Reads the theme and turns written colours into tints. A named tint holds only the name's place
 * in the palette and looks its colour up when asked, so it follows every later change.
 * CurrentPalette rebuilds the colours when the content's edition differs from its own; UseAccents
 * and Recolor set that to -1 to force this. Theme::Current rereads the styles by the content's
 * edition alone.
 */
#include "widgets/theme.h"

#include "base/content.h"
#include "base/screen_color.h"
#include "base/text.h"
#include "objects/per_game.h"

namespace {
// Names keep their places for the whole run, so that a tint outlives a change of content.
struct Palette {
  std::vector<std::string> names;
  std::vector<Color> seen;
  std::string accents;
  std::map<std::string, Color> recolored;  // as seen
  int edition = -1;

  // A name that the palette doesn't have is passed over.
  void Set(const std::string& name, Color color) {
    if (const auto found = std::ranges::find(names, name); found != names.end())
      seen[size_t(found - names.begin())] = color;
  }
};

// Its destructor takes back accents and recolouring. Those who set them ask PerGame for it, so
// that there is one to do so.
struct ColorsUntilClosed {
  ~ColorsUntilClosed();
};
}  // namespace

static std::optional<Color> SeenInHex(std::string_view text) {
  const bool isHex =
      text.starts_with('#') && text.find_first_not_of("0123456789abcdefABCDEF", 1) == text.npos;
  // One digit per channel up to "#f808", two beyond. In "#f80" the 8 is 8/15, about 0.53.
  const size_t digits = text.size() > 5 ? 2 : 1;
  if (!isHex || (text.size() != 1 + 3 * digits && text.size() != 1 + 4 * digits)) return std::nullopt;
  const auto channel = [&](size_t place) {
    const std::string number(text.substr(1 + place * digits, digits));
    // Only alpha can be absent here, and then the colour is opaque.
    return number.empty() ? 1 : std::stoi(number, nullptr, 16) / (digits == 2 ? 255.f : 15.f);
  };
  return Color{channel(0), channel(1), channel(2), channel(3)};
}

static void TakeColors(const Json& colors, Palette& palette) {
  for (const Json& color : colors) {
    const size_t place = std::ranges::find(palette.names, color.Key()) - palette.names.begin();
    if (place == palette.names.size()) palette.names.push_back(color.Key());
    palette.seen.resize(palette.names.size());
    // Overwrites what an earlier call gave the name. A value that can't be read becomes a default
    // colour, but the name keeps its place.
    palette.seen[place] = SeenInHex(color.AsText()).value_or(Color());
  }
}

// Read apart from the rest of the theme, whose styles name these colours.
static Palette& CurrentPalette() {
  static Palette palette;
  if (std::exchange(palette.edition, Content::Edition()) != Content::Edition()) {
    const Json theme = Content::Find("theme").value_or(Json());
    TakeColors(theme["colors"], palette);
    // The order decides who wins: accents replace the plain colours, and recolouring replaces
    // both.
    TakeColors(theme["accents"][palette.accents], palette);
    for (const auto& [name, color] : palette.recolored) {
      palette.Set(name, color);
      // The accents in use are also known as "accent" and "accent2", which must change along with
      // them.
      if (name == palette.accents) palette.Set("accent", color);
      if (name == palette.accents + "2") palette.Set("accent2", color);
    }
  }
  return palette;
}

// Red, green and blue are turned from light into what is seen; alpha is taken as it is.
Tint::Tint(Color light)
    : alpha(light.a), red(SeenOf(light.r)), green(SeenOf(light.g)), blue(SeenOf(light.b)) {}

// A colour, then perhaps a share that multiplies its alpha: "#ff000080 0.5" ends at about 0.25. A
// share that isn't a number spoils the whole.
std::optional<Tint> Tint::Parse(std::string_view written) {
  const size_t blank = written.find(' ');
  const std::string_view word = written.substr(0, blank);
  const std::optional<float> share = blank == written.npos ? 1 : NumberIn<float>(written.substr(blank + 1));
  if (!share) return std::nullopt;
  Tint tint;
  tint.alpha = *share;
  if (const std::optional<Color> seen = SeenInHex(word)) {
    tint.red = seen->r;
    tint.green = seen->g;
    tint.blue = seen->b;
    tint.alpha *= seen->a;
    return tint;
  }
  const std::vector<std::string>& names = CurrentPalette().names;
  const auto named = std::ranges::find(names, word);
  if (named == names.end()) return std::nullopt;
  tint.name = static_cast<int>(named - names.begin());
  return tint;
}

Color Tint::Seen() const {
  if (name < 0) return {red, green, blue, alpha};
  Color seen = CurrentPalette().seen[name];
  seen.a *= alpha;
  return seen;
}

void ReadJson(const Json& json, Tint& tint, JsonNotes& notes) {
  const std::optional<Tint> read = Tint::Parse(json.AsText());
  if (!read) return notes.Add("wants a colour such as \"accent\", \"ink 0.8\" or \"#ff8800\"");
  // Reached only on success, so a bad value leaves the tint as it was.
  tint = *read;
}

const Theme& Theme::Current() {
  static Theme theme;
  static int edition = -1;
  // Emptied first, so that what the new content leaves out doesn't linger from the old.
  if (std::exchange(edition, Edition()) != Edition()) Content::Read("theme", theme = {});
  return theme;
}

void Theme::UseAccents(const std::string& name) {
  // Not for an empty name, with which the destructor itself calls this.
  if (!name.empty()) PerGame<ColorsUntilClosed>();
  Palette& palette = CurrentPalette();
  if (std::exchange(palette.accents, name) != name) palette.edition = -1;
}

void Theme::Recolor(const std::string& name, Color light) {
  const Color seen{SeenOf(light.r), SeenOf(light.g), SeenOf(light.b), light.a};
  Palette& palette = CurrentPalette();
  const auto [place, isNew] = palette.recolored.try_emplace(name, seen);
  // The same colour again changes nothing and spares a rebuild.
  if (!isNew && place->second == seen) return;
  PerGame<ColorsUntilClosed>();
  place->second = seen;
  palette.edition = -1;
}

ColorsUntilClosed::~ColorsUntilClosed() {
  CurrentPalette().recolored.clear();
  CurrentPalette().edition = -1;
  Theme::UseAccents("");
}

int Theme::Edition() {
  return Content::Edition();
}

static void CheckTheme(const Json& json, JsonNotes& notes) {
  // Read into a theme of its own, so that a check leaves the current one alone.
  Theme theme;
  ReadJson(json, theme, notes);
  for (const auto& [name, style] : theme.styles) CheckNamed(theme.fonts, style.font, notes);
  for (const auto& [name, color] : theme.colors)
    if (!SeenInHex(color)) notes.Add(Text(name, " wants a colour such as \"#ff8800\""));
}
// Initialised as the program starts, which enters the check without a call from elsewhere.
static const bool themeIsKnown = ContentKind::Enter("theme", CheckTheme);

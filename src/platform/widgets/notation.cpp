// The short forms in which layouts are written.
#include "base/text.h"
#include "objects/object_recipe.h"
#include "widgets/panel.h"

// The value is only there to make the calls run. They run in order and stop at the first that
// gives false. A key may name fields of two components.
static const bool layoutsAreEntered =
    ShortKey::Enter("at", "Panel.at") && ShortKey::Enter("size", "Panel.size") &&
    ShortKey::Enter("text", "Label.text") && ShortKey::Enter("style", "Label.style") &&
    ShortKey::Enter("align", "Label.align") && ShortKey::Enter("icon", "Image.picture") &&
    ShortKey::Enter("color", "Label.color Image.color") &&
    ShortKey::Enter("states", "Label.states Image.states") && ShortKey::Enter("rim", "Label.rim Image.rim") &&
    ShortKey::Enter("alpha", "PanelGroup.alpha") && ShortKey::Enter("motion", "PanelMotion.onShow") &&
    ShortKey::Enter("textSize", "Label.size") && ShortKey::Enter("press", "Button.press");

static std::optional<std::vector<float>> NumbersIn(std::string_view text) {
  std::vector<float> numbers;
  for (const std::string& part : Split(text, ",")) {
    const std::optional<float> number = NumberIn<float>(part);
    if (!number) return std::nullopt;
    numbers.push_back(*number);
  }
  return numbers;
}

static bool Fill(Panel& panel, std::string_view written) {
  JsonNotes notes;
  Margins margins;
  if (!written.empty()) ReadJson(Json::Parse(Text("[", written, "]")).value_or(Json()), margins, notes);
  panel.anchorLow = {0, 0};
  panel.anchorHigh = {1, 1};
  panel.pivot = {0.5f, 0.5f};
  // The size is added to that of the outer panel, so margins count as less. Left 10 and right 30
  // give a width of -40 and a shift of -10: in 200 units the panel runs from 10 to 170.
  panel.size = margins.Sum() * -1;
  panel.position = {(margins.left - margins.right) / 2, (margins.bottom - margins.top) / 2};
  panel.fitsWidth = panel.fitsHeight = false;
  return notes.All().empty();
}

// "300", "*" for all of the outer panel or "?" for what the content needs; those two also as "*-40", "?+16".
static bool TakeLength(Panel& panel, std::string_view written, float Vector2::*axis, bool& fits) {
  const bool stretches = written.starts_with('*');
  fits = written.starts_with('?');
  // A plus is dropped with the sign before it, while a minus stays part of the number: "?+16"
  // leaves 16 and "*-40" leaves -40. A bare "*" or "?" means 0.
  if (stretches || fits) written.remove_prefix(written.substr(1).starts_with('+') ? 2 : 1);
  const std::optional<float> length = written.empty() && (stretches || fits) ? 0 : NumberIn<float>(written);
  panel.size.*axis = length.value_or(0);
  panel.anchorLow.*axis = stretches ? 0 : panel.pivot.*axis;
  panel.anchorHigh.*axis = stretches ? 1 : panel.pivot.*axis;
  return length.has_value();
}

static bool TakeWord(Panel& panel, std::string_view word) {
  if (const std::optional<Compass> point = EnumeratorOf<Compass>(word)) {
    // This overwrites anchors that a "*" has stretched, and the pivot decides the signs of an
    // offset, so the point has to come before both.
    panel.anchorLow = panel.anchorHigh = panel.pivot = SharesOf(*point);
    return true;
  }
  if (const size_t times = word.find('x'); times != word.npos)
    return TakeLength(panel, word.substr(0, times), &Vector2::x, panel.fitsWidth) &&
           TakeLength(panel, word.substr(times + 1), &Vector2::y, panel.fitsHeight);
  // With a pivot of 1,1 the word "32,24" gives -32,-24, and with 0,0 it gives 32,24.
  const auto offset = NumbersIn(word);
  if (!offset || offset->size() != 2) return false;
  // Inwards from an edge; from a middle, to the right and down.
  panel.position = Scale(Vector2{offset->front(), offset->back()},
                         {panel.pivot.x == 1 ? -1.f : 1.f, panel.pivot.y == 0 ? 1.f : -1.f});
  return true;
}

bool Panel::PlaceAs(std::string_view written) {
  constexpr std::string_view Filling = "fill";
  if (written.starts_with(Filling)) return Fill(*this, written.substr(Filling.size()));
  // Words are taken in order up to the first that fails, and what the earlier ones set stays.
  return std::ranges::all_of(Split(written, " "),
                             [this](const std::string& word) { return TakeWord(*this, word); });
}

// "at" goes over a template's size; anchors and pivot that are spelled out go over "at".
void ReadJson(const Json& json, Panel& panel, JsonNotes& notes) {
  ReadFields(json, panel, notes);
  // Emptied once used, so reading the panel again without a place does not put the old one over
  // newer values.
  const std::string written = std::exchange(panel.at, "");
  if (written.empty()) return;
  if (!panel.PlaceAs(written)) notes.Add(Text("\"", written, "\" is no place such as \"TR 32,24 300x64\""));
  // PlaceAs may have written over these, so they are read a second time. Size is not, so a length
  // in the place wins over it.
  for (const auto& [key, field] :
       {std::pair{"anchorLow", &panel.anchorLow}, {"anchorHigh", &panel.anchorHigh}, {"pivot", &panel.pivot}})
    if (const Json* spelled = json.Find(key)) ReadJson(*spelled, *field, notes);
}

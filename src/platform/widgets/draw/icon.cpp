#include "widgets/draw/icon.h"

#include <charconv>

#include "base/bake.h"
#include "base/content.h"
#include "base/parcel.h"
#include "widgets/geometry.h"

// Leaves the text behind it, so that the next call finds the next one.
static std::optional<std::string_view> TakeAttribute(std::string_view& text, std::string_view name) {
  const std::string opening = Text(' ', name, "=\"");
  const size_t found = text.find(opening);
  if (found == text.npos) return std::nullopt;
  text.remove_prefix(found + opening.size());
  return text.substr(0, text.find('"'));
}

static void SkipBlanks(std::string_view& text) {
  text.remove_prefix(std::min(text.find_first_not_of(" ,\t\r\n"), text.size()));
}

static bool TakeNumber(std::string_view& text, float& number) {
  SkipBlanks(text);
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  text.remove_prefix(end - text.data());
  return error == std::errc() && std::isfinite(number);
}

static bool TakePath(std::string_view path, Icon& icon) {
  Vector2 pen;
  char command = 'Z';
  for (SkipBlanks(path); !path.empty(); SkipBlanks(path)) {
    if (std::string_view("MLHVZ").find(path.front()) != path.npos) {
      command = path.front();
      path.remove_prefix(1);
      if (command == 'M') icon.contours.emplace_back();
      continue;
    }
    if (command == 'Z' || icon.contours.empty()) return false;
    if (command != 'V' && !TakeNumber(path, pen.x)) return false;
    if (command != 'H' && !TakeNumber(path, pen.y)) return false;
    icon.contours.back().push_back({pen.x, icon.size.y - pen.y});
  }
  return true;
}

std::optional<Icon> Icon::FromSvg(std::string_view text) {
  Icon icon;
  std::string_view box = TakeAttribute(text, "viewBox").value_or("");
  if (!box.starts_with("0 0 ")) return std::nullopt;
  box.remove_prefix(3);
  if (!TakeNumber(box, icon.size.x) || !TakeNumber(box, icon.size.y) || Rectangle{{}, icon.size}.IsEmpty())
    return std::nullopt;
  while (const std::optional<std::string_view> path = TakeAttribute(text, "d"))
    if (!TakePath(*path, icon)) return std::nullopt;
  return icon.contours.empty() ? std::nullopt : std::optional(icon);
}

Coverage Icon::Drawn(int width, int height, bool isSnapped) const {
  std::vector<Contour> scaled = contours;
  for (Contour& contour : scaled)
    for (Vector2& point : contour) {
      point = Scale(point, {width / size.x, height / size.y});
      if (isSnapped) point = {Round(point.x), Round(point.y)};
    }
  return Filled(scaled, width, height);
}

Asset<Icon> Icon::Load(const std::string& name) {
  static std::uint32_t loaded = 0;
  const std::optional<std::string_view> bytes = Content::All().Find("icons/" + name);
  if (!bytes) return nullptr;
  const auto icon = std::make_shared<Icon>();
  ParcelReader parcel(*bytes);
  parcel.Take(icon->size);
  while (parcel.IsWhole() && parcel.Place() < bytes->size()) parcel.Take(icon->contours.emplace_back());
  icon->number = ++loaded;
  icon->isHollow = icon->Drawn(3, 3).At(1, 1) == 0;
  return icon;
}

static std::string Packed(const BakeSource& source) {
  const std::optional<Icon> icon = Icon::FromSvg(source.text);
  if (!icon) throw BakeError{source.file, 1, "wants a view box from 0 0 and paths of M, L, H, V and Z"};
  ParcelWriter parcel;
  parcel.Put(icon->size);
  for (const Contour& contour : icon->contours) parcel.Put(contour);
  return parcel.bytes;
}

static std::vector<BakeJob> Plan(const std::vector<BakeSource>& sources) {
  std::string ingredients;
  for (const BakeSource& source : sources) ingredients += source.name + source.text;
  return {{ingredients, {"platform/widgets/draw/icon.cpp"}, [sources](Pack& result) {
             for (const BakeSource& source : sources) result.Add(source.name, Packed(source));
           }}};
}
static const bool iconsAreEntered = Baker::Enter({{".svg"}, Plan});

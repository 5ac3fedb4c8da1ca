#include <doctest/doctest.h>

#include <set>

#include "backend/language_manager.h"
#include "base/text.h"
#include "hud/markers/view_room.h"
#include "picture/display.h"
#include "support/hud_tour.h"
#include "widgets/canvas.h"
#include "widgets/label.h"
#include "widgets/text/text_block.h"

namespace {
struct SeenPart {
  const Panel* panel;
  Rectangle pixels;
};

std::string PathOf(const SceneObject& object, int steps = 4) {
  return (object.Parent() && steps > 1 ? PathOf(*object.Parent(), steps - 1) + "/" : "") + object.name;
}

Rectangle AfterClipping(Rectangle pixels, const Panel& panel) {
  for (const Panel* outer = panel.Outer(); outer; outer = outer->Outer())
    if (outer->clip != Clipping::None) pixels = pixels.Within(outer->OnScreen());
  return pixels;
}

// Texts, plates, buttons and marks, but none that lie behind a page.
std::vector<SeenPart> SeenParts() {
  constexpr float Leading = 3;  // units of a line that are above and below its letters
  const float unit = std::min(Display::Size().x / 1920, Display::Size().y / 1080);
  std::vector<SeenPart> parts;
  for (const Canvas::Shown& shown : Canvas::AllShown()) {
    Panel& panel = *shown.panel;
    if (panel.Manner().tint.a < 0.1f) continue;
    bool isPlate = panel.Object().Find<KeepClear>() || panel.Object().name == "Takeover";
    panel.ForEachWidget([&](Widget& widget) { isPlate |= widget.CatchesPointer(); });
    Label* label = panel.Object().Find<Label>();
    if (!label && !isPlate) continue;
    if (label && !label->IsEnabled()) continue;
    const Rectangle pixels = label ? PixelsOfText(*label).Grown(-Leading * unit) : panel.OnScreen().Grown(-unit);
    if (pixels.Size().x > Display::Size().x - 3 * unit)
      parts.clear();
    else if (const Rectangle seen = AfterClipping(pixels, panel); !seen.IsEmpty())
      parts.push_back({&panel, seen});
  }
  return parts;
}

bool BelongTogether(const Panel& a, const Panel& b) {
  // Diamonds and their letters are judged by their distance; the squares around them may overlap.
  const auto isOnMinimap = [](const Panel& panel) { return PathOf(panel.Object()).starts_with("Minimap/Points"); };
  return a.IsWithin(b) || b.IsWithin(a) || (isOnMinimap(a) && isOnMinimap(b)) ||
         (a.Outer() == b.Outer() && a.Object().name == "Takeover");
}

void FindFaults(std::set<std::string>& faults) {
  const std::vector<SeenPart> parts = SeenParts();
  for (size_t i = 0; i < parts.size(); i++) {
    const auto& [panel, pixels] = parts[i];
    const std::string path = PathOf(panel->Object());
    if (pixels.Within({{}, Display::Size()}) != pixels) faults.insert(path + " leaves the screen");
    Label* label = panel->Object().Find<Label>();
    if (label && label->Block().isCut && label->text.find("Wummen") == std::string::npos)
      faults.insert(path + " is cut: " + label->Shown());
    for (size_t k = 0; k < i; k++)
      if (!pixels.Within(parts[k].pixels).IsEmpty() && !BelongTogether(*panel, *parts[k].panel))
        faults.insert(path + " covers " + PathOf(parts[k].panel->Object()));
  }
}
}  // namespace

TEST_CASE("on no screen does anything cover anything else, leave the window or lose its end") {
  const struct {
    Gamemode mode;
    DeviceKind device;
    std::string language;
  } rows[] = {{Gamemode::Conquest, DeviceKind::Desktop, "german"},
              {Gamemode::Conquest, DeviceKind::Phone, "russian"},
              {Gamemode::TeamDeathmatch, DeviceKind::Phone, "german"},
              {Gamemode::Elimination, DeviceKind::Desktop, "russian"},
              {Gamemode::FFA, DeviceKind::Desktop, "spanish"}};
  for (const auto& row : rows) {
    HUDMatch match({.map = "NEWMARS", .gamemode = row.mode, .bots = 5}, row.device);
    match.frameTime = 0.05f;
    LanguageManager::Choose(row.language);
    TourHUD(match, [&](const std::string& screen) {
      std::set<std::string> faults;
      for (const Vector2 size : {Vector2{3840, 1080}, {1024, 768}, {800, 450}}) {
        Display::Resize(int(size.x), int(size.y));
        match.Run(0.3f);
        FindFaults(faults);
      }
      for (const std::string& fault : faults)
        FAIL_CHECK(Text(NameOf(row.mode), ", ", row.language, ", ", screen, ": ", fault));
    });
  }
}

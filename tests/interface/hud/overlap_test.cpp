/*
 * Leads the HUD through its screens for several modes, devices and languages, and reports texts,
 * plates and marks that leave the window, are cut short or cover one another. SeenParts turns the
 * shown panels into clipped pixel rectangles, FindFaults holds these against the window and
 * against each other, and the test case repeats that at three window sizes. The faults gather in a
 * set that lives for one screen, so a fault that turns up at several sizes is reported once.
 */
#include <doctest/doctest.h>

#include <set>

#include "base/text.h"
#include "hud/markers/name_tag.h"
#include "hud/markers/view_room.h"
#include "hud/markers/world_screen_item.h"
#include "picture/display.h"
#include "support/hud_tour.h"
#include "widgets/canvas.h"
#include "widgets/image.h"
#include "widgets/label.h"
#include "widgets/text/text_block.h"

namespace {
struct SeenPart {
  const Panel* panel;
  Rectangle pixels;
};

// The object itself counts as a step: four steps give it and up to three parents, two give
// "Parent/Name".
std::string PathOf(const SceneObject& object, int steps = 4) {
  return (object.Parent() && steps > 1 ? PathOf(*object.Parent(), steps - 1) + "/" : "") + object.name;
}

Rectangle AfterClipping(Rectangle pixels, const Panel& panel) {
  // Starts at the outer panel, since a panel's own clipping cuts what is inside it, not the panel
  // itself.
  for (const Panel* outer = panel.Outer(); outer; outer = outer->Outer())
    if (outer->clip != Clipping::None) pixels = pixels.Within(outer->OnScreen());
  return pixels;
}

// Less what lies above and below the letters.
Rectangle PixelsOfLetters(Label& label) {
  constexpr float Leading = 0.17f;
  const Rectangle lines = PixelsOfText(label);
  const Vector2 spare{1, lines.Size().y / float(std::max<size_t>(label.Block().lines.size(), 1)) * Leading};
  return {lines.low + spare, lines.high - spare};
}

// However it is turned.
Rectangle PixelsOfArrow(const Panel& arrow) {
  // A square about the middle stays the same whichever way the arrow points. An arrow 40 units
  // wide at 2 pixels per unit grows it by 24 pixels.
  const Vector2 middle = arrow.OnScreen().Middle();
  return Rectangle{middle, middle}.Grown(arrow.size.x * 0.3f *
                                         arrow.Object().FindAbove<Canvas>()->PixelsPerUnit());
}

bool IsPlate(Panel& panel) {
  const SceneObject& object = panel.Object();
  const WorldScreenItem* mark = object.Find<WorldScreenItem>();
  bool catchesPointer = false;
  panel.ForEachWidget([&](Widget& widget) { catchesPointer |= widget.CatchesPointer(); });
  // Something that catches the pointer counts only if it also has an Image, as otherwise there is
  // nothing of it to see.
  return object.Find<KeepClear>() || (mark && !mark->onMinimap) || (catchesPointer && object.Find<Image>()) ||
         object.name == "Title" || object.name == "KeyHelp" ||
         (object.Parent() && object.Parent()->name == "Board");  // a side's column of scores
}

bool IsOnItsWay(const SceneObject& object) {
  // Looks upwards too, so the texts inside a gliding tag or mark are left out along with it.
  const WorldScreenItem* mark = object.FindAbove<WorldScreenItem>();
  const NameTag* tag = object.FindAbove<NameTag>();
  return (mark && mark->sidestep.IsGliding()) || (tag && tag->sidestep.IsGliding());
}

// Texts, plates, buttons and marks that have found their place, but none that lie behind a page.
std::vector<SeenPart> SeenParts() {
  std::vector<SeenPart> parts;
  for (const Canvas::Shown& shown : Canvas::AllShown()) {
    Panel& panel = *shown.panel;
    if (IsOnItsWay(panel.Object())) continue;
    Label* label = panel.Object().Find<Label>();
    const bool isArrow = panel.Outer() && panel.Outer()->Object().name == "Pointer";
    // Where there is a label, it alone decides: a panel with a disabled label is skipped even if
    // it would pass as a plate.
    if (panel.Manner().tint.a < 0.1f || !(label ? label->IsEnabled() : isArrow || IsPlate(panel))) continue;
    const Rectangle pixels = label     ? PixelsOfLetters(*label)
                             : isArrow ? PixelsOfArrow(panel)
                                       : panel.OnScreen().Grown(-1);
    // A part about as wide as the window is taken for a page and drops what was gathered before
    // it, which relies on panels coming in drawing order. At 800 pixels, that is anything wider
    // than 797. The page itself isn't added.
    if (pixels.Size().x > Display::Size().x - 3)
      parts.clear();
    else if (const Rectangle seen = AfterClipping(pixels, panel); !seen.IsEmpty())
      parts.push_back({&panel, seen});
  }
  return parts;
}

bool BelongTogether(const Panel& a, const Panel& b) {
  const WorldScreenItem* mark = a.Object().FindAbove<WorldScreenItem>();
  // The mark must exist, or two parts that both have none would compare equal as null and pass for
  // relatives.
  return a.IsWithin(b) || b.IsWithin(a) || (mark && mark == b.Object().FindAbove<WorldScreenItem>());
}

void FindFaults(std::set<std::string>& faults) {
  const std::vector<SeenPart> parts = SeenParts();
  for (size_t i = 0; i < parts.size(); i++) {
    const auto& [panel, pixels] = parts[i];
    const std::string path = PathOf(panel->Object());
    // The rectangles are clipped already, so what a clipping panel hides beyond the window's edge
    // is no fault.
    if (pixels.Within({{}, Display::Size()}) != pixels) faults.insert(path + " leaves the screen");
    Label* label = panel->Object().Find<Label>();
    if (label && label->Block().isCut && label->text.find("Wummen") == std::string::npos)
      faults.insert(path + " is cut: " + label->Shown());
    // Looks only at earlier parts, so each pair is met once and the later part is named as the one
    // that covers.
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
              {Gamemode::FFA, DeviceKind::Desktop, "spanish"},
              {Gamemode::FFA, DeviceKind::Phone, "russian"},
              {Gamemode::Conquest, DeviceKind::Desktop, "arabic"}};
  for (const auto& row : rows) {
    HUDMatch match({.map = "NEWMARS", .gamemode = row.mode, .bots = 5}, row.device, row.language);
    match.frameTime = 0.05f;
    TourHUD(match, [&](const std::string& screen) {
      std::set<std::string> faults;
      for (const Vector2 size : {Vector2{3840, 1080}, {1024, 768}, {800, 450}}) {
        Display::Resize(int(size.x), int(size.y));
        // Six frames of 0.05 seconds for the layout to follow the new size; marks still gliding
        // after that are passed over.
        match.Run(0.3f);
        FindFaults(faults);
      }
      for (const std::string& fault : faults)
        FAIL_CHECK(Text(NameOf(row.mode), ", ", row.language, ", ", screen, ": ", fault));
    });
  }
}

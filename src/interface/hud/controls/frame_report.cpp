// Two quick presses of the ability's button tell in the chat what the last frames cost.
#include <ctime>
#include <deque>

#include "base/clock.h"
#include "base/text.h"
#include "core/notices.h"
#include "hud/hud.h"
#include "objects/component_entry.h"
#include "picture/display.h"

class FrameReport : public Component {
  MEMBERS(FrameReport);

 private:
  struct Cost {
    float processor, card;  // milliseconds
  };
  std::deque<Cost> frames;
  std::clock_t frameBegan = 0;
  double timeLastPressed = LongAgo;

  void Created() override { HUD::pressedAbility.Subscribe(*this, &FrameReport::Pressed); }

  void Pressed() {
    constexpr double DoublePress = .25;
    if (Clock::Unscaled() - std::exchange(timeLastPressed, Clock::Unscaled()) > DoublePress) return;
    std::vector<std::string> lines;
    for (const auto& [processor, card] : frames)
      lines.push_back(Text("CPU: ", Fixed(processor, 2), " GPU: ", Fixed(card, 2)));
    // Together, since the chat shows one who drives only the last that the game said.
    Notices::chatLine.Raise(Join(lines, "\n"));
  }

  void Update() override {
    constexpr size_t Told = 5;
    constexpr float MeasuresFor = 1;
    const std::clock_t before = std::exchange(frameBegan, std::clock());
    if (Clock::Unscaled() - timeLastPressed > MeasuresFor) return frames.clear();
    frames.push_back({1000.f * (frameBegan - before) / CLOCKS_PER_SEC, Display::CardTime()});
    if (frames.size() > Told) frames.pop_front();
  }
};
COMPONENT(FrameReport);

// What shows while the garage and the menu load for the first time, with the log for when that goes wrong.
#include <deque>

#include "base/log.h"
#include "core/scene_names.h"
#include "objects/component_entry.h"
#include "objects/reference.h"
#include "objects/routine.h"
#include "objects/scene.h"
#include "widgets/bar_gauge.h"
#include "widgets/label.h"
#include "widgets/text/letters.h"

class GameLoading : public Component {
  MEMBERS(GameLoading);
  FIELD(Ref<BarGauge>, loadingProgressBar);
  FIELD(Ref<Label>, logsText);

 private:
  static constexpr size_t MostLines = 12;
  std::deque<std::string> lines;

  void Created() override {
    Log::written.Subscribe(*this, &GameLoading::Mirror);
    Load();
  }

  // Each step is drawn before the next one holds up the frame.
  Routine Load() {
    co_await FrameEnd();
    if (!Scenes::Named(GarageScene)) Scenes::Load(GarageScene, Beside);
    loadingProgressBar->share = 0.7f;
    co_await NextFrame();
    Scenes::Load(MainScene, Instead);
  }

  void Mirror(LogLevel level, const std::string& line) {
    const char* color = level == LogLevel::Error     ? "FF0000"
                        : level == LogLevel::Warning ? "FFEB04"
                                                     : "FFFFFF";
    lines.push_back(Text("<color=#", color, ">", WithTagsDefused(line), "</color>\n"));
    if (lines.size() > MostLines) lines.pop_front();
    logsText->text = Join({lines.begin(), lines.end()}, "");
  }
};
COMPONENT(GameLoading);

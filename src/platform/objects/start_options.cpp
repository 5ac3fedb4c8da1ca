#include "objects/start_options.h"

#include <algorithm>

#include "base/text.h"

static std::optional<float> SecondsIn(std::string_view text) {
  const std::optional<float> number = NumberIn<float>(text);
  return number >= 0 ? number : std::nullopt;
}

static bool TakePicture(StartOptions& options, const std::string& text) {
  const size_t at = text.rfind('@');
  const std::optional<float> second = at == text.npos ? std::nullopt : SecondsIn(text.substr(at + 1));
  if (!second || at == 0) return false;
  options.pictures.push_back({text.substr(0, at), *second});
  return true;
}

static bool TakeSize(StartOptions& options, const std::string& text) {
  const std::vector<std::string> sides = Split(text, "x");
  if (sides.size() != 2) return false;
  options.width = NumberIn<int>(sides[0]).value_or(0);
  options.height = NumberIn<int>(sides[1]).value_or(0);
  return std::min(options.width, options.height) >= 16 && std::max(options.width, options.height) <= 8192;
}

static bool TakeDevice(StartOptions& options, const std::string& kind) {
  options.device = kind == "phone" ? DeviceKind::Phone : DeviceKind::Desktop;
  return kind == "phone" || kind == "desktop";
}

static bool TakeSeconds(StartOptions& options, const std::string& text) {
  options.seconds = SecondsIn(text);
  return options.seconds.has_value();
}

template <std::string StartOptions::*Field>
static bool TakeText(StartOptions& options, const std::string& text) {
  options.*Field = text;
  return true;
}

template <bool StartOptions::*Field>
static bool SwitchOn(StartOptions& options, const std::string&) {
  return options.*Field = true;
}

static std::vector<StartOption>& Known() {
  static std::vector<StartOption> known{
      {"--help", "", "lists these options", SwitchOn<&StartOptions::wantsHelp>},
      {"--scene", "NAME", "starts in this scene", TakeText<&StartOptions::scene>},
      {"--device", "phone|desktop", "plays as on such a device", TakeDevice},
      {"--size", "WIDTHxHEIGHT", "of the window and of pictures", TakeSize},
      {"--offscreen", "", "needs no display; ends after 20 seconds of game time unless told otherwise",
       SwitchOn<&StartOptions::isOffscreen>},
      {"--seconds", "N", "runs N seconds of game time as fast as it can, says how it went, and ends",
       TakeSeconds},
      {"--picture", "FILE@SECOND", "keeps what is seen at that second as a PNG file; may be repeated",
       TakePicture},
      {"--draw", "", "offscreen, draws every frame instead of only those of pictures",
       SwitchOn<&StartOptions::drawsEveryFrame>},
      {"--data", "FOLDER", "keeps settings and accounts there", TakeText<&StartOptions::data>},
      {"--content", "FILE", "the pack to play", TakeText<&StartOptions::content>},
  };
  return known;
}

bool StartOption::Enter(StartOption option) {
  Known().push_back(std::move(option));
  return true;
}

std::string StartHelp() {
  std::string help = "play [options]\n";
  for (const StartOption& option : Known()) {
    std::string usage = Text("  ", option.name, " ", option.value);
    usage.resize(std::max<size_t>(usage.size() + 1, 28), ' ');
    help += usage + option.help + "\n";
  }
  return help;
}

std::vector<std::string> StartOptions::All(const std::string& option) const {
  std::vector<std::string> values;
  for (auto [one, end] = others.equal_range(option); one != end; ++one) values.push_back(one->second);
  return values;
}

std::optional<std::string> StartOptions::Last(const std::string& option) const {
  const std::vector<std::string> values = All(option);
  return values.empty() ? std::nullopt : std::optional(values.back());
}

std::optional<StartOptions> ReadStartOptions(const std::vector<std::string>& arguments, std::string& error) {
  StartOptions options;
  for (size_t i = 0; i < arguments.size(); i++) {
    const std::string& name = arguments[i];
    const auto option = std::ranges::find(Known(), name, &StartOption::name);
    const bool wantsValue = option != Known().end() && !option->value.empty();
    const std::string value = wantsValue && ++i < arguments.size() ? arguments[i] : "";
    if (option == Known().end() || (wantsValue && value.empty()) ||
        (option->take && !option->take(options, value))) {
      error = Text("can't understand ", name, " ", value);
      return std::nullopt;
    }
    if (!option->take) options.others.emplace(name, value);
  }
  return options;
}

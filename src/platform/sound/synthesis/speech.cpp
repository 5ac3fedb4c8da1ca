#include "sound/synthesis/speech.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstring>

namespace {

std::string Output(std::vector<std::string> command) {
  int ends[2];
  if (pipe2(ends, O_CLOEXEC) != 0) throw std::runtime_error("no pipe for speech");
  std::vector<char*> words;
  for (std::string& word : command) words.push_back(word.data());
  words.push_back(nullptr);
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_adddup2(&actions, ends[1], 1);
  pid_t child = 0;
  const int failed = posix_spawnp(&child, words[0], &actions, nullptr, words.data(), environ);
  posix_spawn_file_actions_destroy(&actions);
  close(ends[1]);
  std::string output;
  char part[65536];
  for (ssize_t got; !failed && (got = read(ends[0], part, sizeof part)) > 0;) output.append(part, got);
  close(ends[0]);
  int status = 0;
  if (failed || waitpid(child, &status, 0) != child || status != 0)
    throw std::runtime_error(command[0] + " did not speak; is it installed?");
  return output;
}

// With a windowed sinc, so that no hiss is added above the voice.
Signal Resampled(const std::vector<std::int16_t>& samples, double rate) {
  constexpr int Reach = 16;
  Signal out(size_t(double(samples.size()) * SampleRate / rate));
  for (size_t t = 0; t < out.size(); t++) {
    const double at = double(t) * rate / SampleRate;
    double sum = 0;
    for (int i = std::max(0, int(at) - Reach + 1); i <= int(at) + Reach && i < int(samples.size()); i++) {
      const double x = (at - i) * std::numbers::pi;
      sum += samples[i] * (std::abs(x) < 1e-9 ? 1 : std::sin(x) / x * (0.5 + 0.5 * std::cos(x / Reach)));
    }
    out[t] = float(sum / 32768);
  }
  return out;
}

}  // namespace

Signal Speak(const std::string& text, const std::string& voice, float pace) {
  constexpr size_t HeaderSize = 44, PlaceOfRate = 24;
  // The program would take any other name for a file or an address to load a voice from.
  if (voice != "rms" && voice != "slt" && voice != "awb" && voice != "kal16")
    throw std::runtime_error("no such voice: " + voice);
  const std::string wave =
      Output({"flite", "-voice", voice, "--setf", "duration_stretch=" + std::to_string(pace), "-t", text,
              "-o", "/dev/stdout"});
  if (wave.size() <= HeaderSize || !wave.starts_with("RIFF"))
    throw std::runtime_error("no speech for \"" + text + "\"");
  std::uint32_t rate = 0;
  std::memcpy(&rate, wave.data() + PlaceOfRate, sizeof rate);
  std::vector<std::int16_t> samples((wave.size() - HeaderSize) / sizeof(std::int16_t));
  std::memcpy(samples.data(), wave.data() + HeaderSize, samples.size() * sizeof(std::int16_t));

  Signal spoken = Resampled(samples, rate);
  const auto firstWord = std::ranges::find_if(spoken, [](float sample) { return std::abs(sample) > 0.01f; });
  spoken.erase(spoken.begin(), firstWord - std::min<ptrdiff_t>(firstWord - spoken.begin(), SampleRate / 100));
  return spoken;
}

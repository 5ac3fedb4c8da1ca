/*
 * Checks the way from the text of a recipe to baked samples. The first tests plan and render short
 * recipes written here, for their error messages, for what makes a sound need baking again, and
 * for chance and stereo. The last ones hold the loudness measure against a known tone and then use
 * it on every mono sound of the game.
 */
#include <doctest/doctest.h>

#include "sound/sound.h"
#include "sound/synthesis/loudness.h"
#include "sound/synthesis/rendering.h"
#include "sound/synthesis/sound_baker.h"
#include "support/test_game.h"

static std::vector<BakeJob> Plan(const std::string& text) {
  return PlanSounds({{"a.sound", "sounds/a", text}});
}

TEST_CASE("A broken recipe names its line and its fault") {
  struct Case {
    std::string lines, fault;
    int line;
  };
  for (const Case& one : {Case{"hum 50", "no such operation", 3},
                          {"sine", "needs hz", 3},
                          {"sine 5 0 1", "cannot take", 3},
                          {"sine 9>5@1>2@0.5", "times must grow", 3},
                          {"sine 5*wave(3)", "is missing", 3},
                          {"noise green", "not green", 3},
                          {"sine 5\nreflections 0 10", "first", 4},
                          {"tune a 1 A4", "no instrument", 3},
                          {"sound a", "second", 3},
                          {"sound b from c", "not above", 3},
                          {"loop 0", "from 0.01", 3},
                          {"gain 3", "silent", 1},
                          {"speech hi /etc/voice", "no such voice", 3}}) {
    CAPTURE(one.lines);
    try {
      Pack pack;
      // Planning and making both belong inside the try, so that a fault counts whichever of them
      // finds it.
      for (const BakeJob& job : Plan("sound a\nlayer x\n" + one.lines)) job.make(pack);
      FAIL_CHECK("it was baked");
    } catch (const BakeError& error) {
      CHECK(error.line == one.line);
      CHECK(error.text.find(one.fault) != std::string::npos);
    }
  }
}

TEST_CASE(
    "A sound is baked anew when its parent or instrument changes, and not for a comment or a neighbour") {
  const std::string text =
      "instrument bell\nlayer x\nsine 1n\nsound other\nlayer x\nsaw 70\n"
      "sound parent\nlayer x\ntune bell 0.2 A4\nsound child from parent\n";
  // Compares the ingredients of the last job, which is the child's. The note A4 reaches it through
  // its parent and 1n through the parent's instrument, while 70 belongs to a sound it has nothing
  // to do with.
  const auto changesChild = [&](const char* old, const char* with) {
    return Plan(text).back().ingredients != Plan(Replaced(text, old, with)).back().ingredients;
  };
  CHECK(changesChild("1n", "2n"));
  CHECK(changesChild("A4", "A#4"));
  CHECK(!changesChild("A4", "A4  # higher?"));
  CHECK(!changesChild("70", "80"));
}

TEST_CASE("Variants differ from each other, but not from one bake to the next") {
  // Both the noise and the range 500~900 leave something to chance, which the number of the
  // variant has to settle.
  const auto recipes =
      ReadSoundRecipes({{"", "", "sound a\nlength 0.1\nlayer x\nnoise pink\nlowpass 500~900"}});
  CHECK(RenderSound(*recipes[0], 0) == RenderSound(*recipes[0], 0));
  CHECK(RenderSound(*recipes[0], 0) != RenderSound(*recipes[0], 1));
}

TEST_CASE("Stereo music is wide, and stays as loud on a single loudspeaker") {
  const auto recipes = ReadSoundRecipes({{"", "",
                                          "instrument pad\nlength 2\nstereo\nlayer x\nsaw 1n voices=6\n"
                                          "sound a\nlength 2\nstereo\nlayer x\ntune pad 1 D3+F3+A3"}});
  const std::vector<Signal> sides = RenderSound(*recipes.back(), 0);
  Signal middle;
  // Mixes both sides down as one loudspeaker would. Sides that work against each other would
  // cancel out here and make the middle quieter.
  std::ranges::transform(sides[0], sides[1], std::back_inserter(middle),
                         [](float left, float right) { return (left + right) / 2; });
  CHECK(sides[0] != sides[1]);
  // The middle is passed twice so that two channels are measured against two; it may lose at most
  // 1 dB.
  CHECK(LoudnessOf({middle, middle}, false) > LoudnessOf(sides, false) - 1);
}

TEST_CASE("Loudness is that of the standard") {
  Signal tone(SampleRate);
  for (size_t t = 0; t < tone.size(); t++) tone[t] = float(std::sin(FullTurn * 997 * t / SampleRate));
  // A sine at full scale has a mean power of one half, which is -3.01 dB, and near 1 kHz the
  // standard's weighting leaves that reading unchanged.
  CHECK(LoudnessOf({tone}, true) == doctest::Approx(-3.01).epsilon(0.01));
}

TEST_CASE("The game's sounds are as loud as their recipes say, don't clip, and loop without a click") {
  TestGame game;
  // Without any sounds the loop below would pass without having checked a thing.
  REQUIRE(!Sound::Names().empty());
  for (const std::string& name : Sound::Names()) {
    CAPTURE(name);
    const Asset<Sound> sound = Sound::Named(name);
    if (sound->channels > 1) continue;
    const std::int16_t* samples = sound->variants[0].data();
    const size_t size = sound->variants[0].size();
    // The steepest step between neighbouring samples is the measure for the seam of a loop.
    int peak = 0, steepest = 0;
    for (size_t t = 1; t < size; t++) {
      peak = std::max(peak, std::abs(samples[t]));
      steepest = std::max(steepest, std::abs(samples[t] - samples[t - 1]));
    }
    CHECK(peak < 0.9 * INT16_MAX);
    // A loop goes from its last sample to its first, and that step may be no larger than the
    // steepest one inside. Any other sound has to end within 1 of zero.
    CHECK(std::abs(samples[size - 1] - (sound->loops ? samples[0] : 0)) <= (sound->loops ? steepest : 1));
    // The samples go in as 16-bit numbers, not scaled to 1, so the result is divided by INT16_MAX
    // before it is compared with the level of the sound.
    const float level = FromDecibels(LoudnessOf({Signal(samples, samples + size)}, sound->loops)) / INT16_MAX;
    // doctest adds a scale of 1 to the larger value, so this lets the ratio run from 0.7 to about
    // 1.35.
    CHECK(level / sound->level == doctest::Approx(1).epsilon(0.15));
  }
}

/*
 * Plays small baked sounds through the mixer and checks what comes out. Studio bakes the recipes,
 * makes them the content and sets up a listener; its tests ask the sources themselves about their
 * state. HeardStudio adds a recorder, so that loudness, balance and frequency can be measured.
 * Sounds are mostly compared with a reference recorded in the same test, and a change is given
 * time to settle before it is measured.
 */
#include "sound/mixer.h"

#include <doctest/doctest.h>

#include "base/clock.h"
#include "base/content.h"
#include "base/log.h"
#include "objects/game.h"
#include "objects/scene.h"
#include "sound/listener.h"
#include "sound/sound_device.h"
#include "sound/sound_source.h"
#include "sound/synthesis/sound_baker.h"
#include "support/recorder.h"
#include "support/test_game.h"

namespace {
constexpr float Silence = -90;

// Makes the margin an absolute one. doctest multiplies epsilon by the scale plus the larger value,
// so a margin of 2 around -26 comes to 2e-6 * 1000026, or about 2, and a value of 0 works as well.
doctest::Approx Near(float value, float margin) {
  return doctest::Approx(value).epsilon(margin / 1e6).scale(1e6);
}

struct Studio : EmptyGame {
  Listener& ears = Scenes::Active().Add("ears").Add<Listener>();

  Studio() {
    const std::string recipes =
        "sound tone\nloop 0.5\nlayer x\nsine 1000\n sound high\nloop 0.5\nlayer x\nsine 10000\n"
        "sound low\nloop 0.5\nlayer x\nsine 80\n sound beep\nlength 0.5\nlayer x\nsine 1000\n"
        "sound shot\nlength 0.05\nlayer x\nnoise";
    for (const BakeJob& job : PlanSounds({{"", "", recipes}})) job.make(pack);
    Content::Use(pack);
  }

  // Assigns the settings through their base type, which leaves the rest of the source as it is.
  // Settings, place and sound are all set before Play, so the sound starts out with them.
  SoundSource& Play(const std::string& name, Vector3 place = Forward, const SoundSettings& settings = {}) {
    SoundSource& source = Scenes::Active().Add(name).Add<SoundSource>();
    static_cast<SoundSettings&>(source) = settings;
    source.Object().local.position = place;
    source.sound = Sound::Named(name);
    source.Play();
    return source;
  }
};

struct HeardStudio : Studio {
  Recorder recorder{*this};
  // The first 0.2 seconds are thrown away, so that the start of a sound or a change of volume
  // doesn't weigh on the measurement.
  Recording Settled() {
    recorder.Record(0.2f);
    return recorder.Record(0.2f);
  }
  // Stops what earlier calls left playing, as loops would otherwise go on and be measured too.
  Recording Alone(const std::string& name, Vector3 place, const SoundSettings& settings = {}) {
    Mixer::StopAll();
    Play(name, place, settings);
    return Settled();
  }
};
}  // namespace

TEST_CASE_FIXTURE(Studio, "Without a device a sound lasts its time, by its pitch, delay and pauses") {
  // Game time stands still in this test, yet the sound has to go on.
  Clock::timeScale = 0;
  SoundSource& source = Play("beep", Forward, {.pitch = 2});
  // These three seconds may not count for the sound, or the beep of half a second would be over
  // before the first check.
  Game::RunFrame(3);  // as after loading a map
  Run(0.2f);
  CHECK(source.PlayTime() == Near(0.4f, 0.02f));
  source.Pause();
  Run(1);
  CHECK(!source.IsPlaying());
  source.Play();
  CHECK(source.PlayTime() == Near(0.4f, 0.02f));
  // At pitch 2 another 0.1 seconds takes the sound from 0.4 to 0.6, past its length of 0.5.
  Run(0.1f);
  CHECK(!source.IsPlaying());

  // The delay is not shortened by the pitch, but the beep is: 1 + 0.5 / 2 = 1.25 seconds, so it
  // still plays at 1.2 and is over at 1.3.
  source.PlayAfter(1);
  Run(1.2f);
  CHECK(source.IsPlaying());
  Run(0.1f);
  CHECK(!source.IsPlaying());
}

TEST_CASE_FIXTURE(Studio, "A loop plays until its object is hidden, and a hidden source stays silent") {
  SoundSource& source = Play("tone");
  Run(2);
  CHECK(source.IsPlaying());
  source.Object().SetActive(false);
  source.Play();
  CHECK(!source.IsPlaying());
  // With this set, showing the object is enough to start the sound, without a call to Play.
  source.playsAtOnce = true;
  source.Object().SetActive(true);
  CHECK(source.IsPlaying());
  CHECK(!Play("no_such_sound").IsPlaying());
}

TEST_CASE("A machine without a sound device is told so once") {
  // Has to be set before the first attempt to open a device, as OpenAL chooses its driver from it.
  setenv("ALSOFT_DRIVERS", "wave", 1);  // which can't open without a file
  Trackable reader;
  int lines = 0;
  Log::written.Subscribe(reader, [&](LogLevel, const std::string&) { lines++; });
  CHECK(!SoundDevice::OpenSpeakers());
  CHECK(!SoundDevice::OpenSpeakers());
  CHECK(lines == 1);
}

TEST_CASE_FIXTURE(HeardStudio, "Loudness near, far and behind a filter") {
  struct Case {
    std::string sound;
    float distance;
    SoundSettings settings;
    float decibels, margin;
  };
  // Loudness falls with minDistance / distance, where the default minimum works out as 5: at 10
  // that is a half or -6 dB, at 50 a tenth or -20 dB. With a minimum of 25 the sound at 50 is at a
  // half again. The filter rows pair a tone that the filter should cut with one that it should let
  // through.
  for (const Case& one : {Case{"tone", 5, {}, 0, 0.3f},
                          {"tone", 10, {}, -6, 0.3f},
                          {"tone", 50, {}, -20, 0.3f},
                          {"tone", 50, {.minDistance = 25}, -6, 0.3f},
                          {"tone", 900, {.spatialBlend = 0}, 0, 0.3f},
                          {"tone", 1, {.volume = 0.5f}, -6, 0.3f},
                          {"high", 1, {.lowPass = 4000}, -14, 3},
                          {"low", 1, {.lowPass = 4000}, 0, 1},
                          {"low", 1, {.highPass = 300}, -16, 3},
                          {"high", 1, {.highPass = 300}, 0, 1}}) {
    CAPTURE(one.sound);
    CAPTURE(one.distance);
    // Measured anew for each sound at distance 1, so that the expected decibels are differences
    // and don't depend on how loud the recipe was baked.
    const float near = Alone(one.sound, Forward).Loudness();
    CHECK(near == Near(-26, 2));
    CHECK(Alone(one.sound, Forward * one.distance, one.settings).Loudness() - near ==
          Near(one.decibels, one.margin));
  }
  CHECK(Alone("tone", Forward * 60, {.reach = 50}).Loudness() < Silence);
  // A place that is not a number has to give silence and not spoil the mix.
  CHECK(Alone("tone", {NAN, 0, 0}).Loudness() < Silence);
}

TEST_CASE_FIXTURE(HeardStudio, "A sound comes from its side of the newest listener") {
  CHECK(Alone("tone", Right * 5).Balance() > 10);
  // The new listener looks the other way, so what was on the right is now on the left; once it is
  // destroyed, the first one hears again.
  Listener& other = Scenes::Active().Add("other").Add<Listener>();
  other.Object().local.rotation = About(Up, 180);
  CHECK(Settled().Balance() < -10);
  other.Object().Destroy();
  CHECK(Settled().Balance() > 10);
}

TEST_CASE_FIXTURE(HeardStudio, "What whines past sounds higher as it comes nearer, and what leaps does not") {
  SoundSource& source = Play("tone", Forward * 100, {.doppler = 1});
  // Moves the source a little in every frame and measures the second half of sixty frames, when
  // the pitch has settled. At 34 a second, with sound at about 340, the tone of 1000 Hz rises to
  // 1000 * 340 / (340 - 34) = 1111.
  const auto frequencyAt = [&](float speed) {
    Recording all;
    for (int frame = 0; frame < 60; frame++) {
      source.Object().local.position.z -= speed * frameTime;
      const Recording part = recorder.Record(frameTime);
      if (frame >= 30) all.left.insert(all.left.end(), part.left.begin(), part.left.end());
    }
    return all.Frequency();
  };
  CHECK(frequencyAt(34) == Near(1111, 6));
  CHECK(frequencyAt(0) == Near(1000, 6));
  // Taken as a movement, this jump within one frame would be an enormous speed and bend the pitch.
  source.Object().local.position = Forward * 10;
  CHECK(recorder.Record(0.3f).Frequency() == Near(1000, 6));
}

TEST_CASE_FIXTURE(HeardStudio,
                  "When voices run out, priority counts as much as loudness; the loser comes back") {
  // There is one source more than can be heard. The hum reaches the ear at 0.1 * 5 / 10 = 0.05,
  // below the 0.07 of the tones, so it is the one to lose its voice. A smaller priority number
  // matters more: 1 brings it back as quiet as it is.
  SoundSource& hum = Play("low", Forward * 10, {.volume = 0.1f});
  for (int i = 0; i < Mixer::MostHeard; i++) Play("tone", Forward, {.volume = 0.07f});
  const auto isHeard = [&] { return Settled().LevelAt(80) > 0.0005f; };
  CHECK(!isHeard());
  CHECK(hum.IsPlaying());
  hum.priority = 1;
  CHECK(isHeard());
  hum.priority = 128;
  CHECK(!isHeard());
  // Without loss over the distance the hum counts with 0.1 against 0.07 and wins. Priority 200
  // outweighs that lead, but not the one it gets from full volume.
  hum.minDistance = 10;
  CHECK(isHeard());
  hum.priority = 200;
  CHECK(!isHeard());
  hum.volume = 1;
  CHECK(isHeard());
}

TEST_CASE_FIXTURE(HeardStudio, "Groups have their volumes, and give way to the announcer") {
  const float full = Alone("tone", Forward, {.group = SoundGroup::Music}).Loudness();
  Mixer::VolumeOf(SoundGroup::World) = 0;
  Mixer::VolumeOf(SoundGroup::Music) = 0.5f;
  CHECK(Settled().Loudness() - full == Near(-6, 0.3f));
  // The voice is so quiet that it adds next to nothing itself; the further 6 dB are the music
  // stepping back.
  Play("low", Forward, {.group = SoundGroup::Voice, .volume = 0.01f});
  CHECK(Settled().Loudness() - full == Near(-12, 0.5f));
  Mixer::volume = 0;
  CHECK(Settled().Loudness() < Silence);
}

TEST_CASE_FIXTURE(HeardStudio, "Reverb and echo ring on after a shot, for their groups only") {
  // The shot lasts 0.05 seconds and lies wholly in the first recording, which also proves that it
  // was heard. What is in the second can only be reverb or echo.
  const auto ringsOn = [&](SoundGroup group) {
    Mixer::PlayAt(Sound::Named("shot"), Forward, {.group = group});
    REQUIRE(recorder.Record(0.15f).Loudness() > -30);
    return recorder.Record(0.5f).Loudness() > -70;
  };
  CHECK(!ringsOn(SoundGroup::Loud));
  Mixer::loudEcho = {.wetMix = 0.25f};
  CHECK(!ringsOn(SoundGroup::World));
  CHECK(ringsOn(SoundGroup::Loud));
  Mixer::loudEcho = {};
  ears.reverb = Reverb::Hangar;
  CHECK(!ringsOn(SoundGroup::Interface));
  CHECK(ringsOn(SoundGroup::World));
}

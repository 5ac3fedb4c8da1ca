/*
 * Sets off clips, particle effects, thrown things and map sounds, then reads the list of playbacks
 * to see which sound was chosen, with what delay, and whether it can be heard by now. The playback
 * list is shared by everything in a test, so cases clear it or stop the player before they count
 * again. Effects shown in the first two seconds or so of a scene stay silent, which is why many
 * cases run 2.1 seconds first. The echo cases compare the chosen preset row with what reaches the
 * mixer and the listener.
 */
#include <doctest/doctest.h>

#include "addons/throwable.h"
#include "core/screen_state.h"
#include "effects/particle_systems_manager.h"
#include "effects/reverb_calculator.h"
#include "effects/sound_components.h"
#include "effects/sound_player.h"
#include "match/modes/royale/map_border.h"
#include "objects/scene.h"
#include "objects/template.h"
#include "sound/listener.h"
#include "sound/mixer.h"
#include "sound/playback.h"
#include "support/physics_yard.h"
#include "support/pictures.h"
#include "support/recorder.h"
#include "support/test_fight.h"
#include "support/test_game.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_settings.h"

// A clip that still waits out its delay does not count here, though it may already have been asked
// for.
static int Sounding() {
  return std::ranges::count_if(Playback::All(), &Playback::IsSounding);
}

TEST_CASE("a sound player spares earlier clips as far as it has voices") {
  TestGame game;
  SoundPlayer& player = SoundPlayer::On(Scenes::Active().Add("Gun"));
  // Six shots in a row leave four voices at -1, two at 2, and still one at 0, so a cap of 0 does
  // not silence the player.
  for (const auto& [cap, heard] : {std::pair{-1, 4}, {2, 2}, {0, 1}}) {
    CAPTURE(cap);
    player.maxAudioSources = cap;
    for (int shot = 0; shot < 6; shot++) player.PlayAudioClip("cannon");
    CHECK(Sounding() == heard);
    player.StopAllAudio();
    CHECK(Sounding() == 0);
  }
}

TEST_CASE("a sound player passes over what cannot be heard, and keeps a delayed clip's options") {
  TestGame game;
  SoundPlayer& player = SoundPlayer::On(Scenes::Active().Add("Gun"));
  player.minDistance = 1;
  // At 101 away a minDistance of 1 is too little for the first clip, while the multiplier of 2 on
  // the third brings it back into hearing.
  player.Object().MoveTo(Vector3{0, 0, 101});
  player.PlayAudioClip("cannon");
  player.PlayAudioClip("no such sound", {.spatialBlend = 0});
  player.PlayAudioClip("cannon", {.priority = 7, .minDistanceMultiplier = 2, .delay = .2f});
  game.Run(.1f);
  // Nothing sounds at .1 s, as two clips were passed over and the third waits for .2 s. By .3 s
  // that one alone has begun.
  CHECK(Sounding() == 0);
  game.Run(.2f);
  REQUIRE(Sounding() == 1);
  CHECK(Playback::All()[0].source->priority == 7);
}

TEST_CASE("a blast is heard later and duller from afar, and a hit only nearby") {
  struct Row {
    ParticleSystemType type;
    float distance;
    std::string sound;
    float delay;
  };
  TestGame game;
  Recorder recorder(game);
  game.Run(2.1f);
  for (const Row& row : {Row{ParticleSystemType::Explosion, 20, "explosion_medium", 0},
                         {ParticleSystemType::Explosion, 80, "explosion_medium", .2f},
                         {ParticleSystemType::Explosion, 800, "explosion_medium_far", 2},
                         {ParticleSystemType::Hit_Vehicle, 80, "hit_armour", 0},
                         {ParticleSystemType::Hit_Vehicle, 400, "", 0}}) {
    CAPTURE(row.distance);
    // Leaves at most this row's playback in the list, so that index 0 below is the right one.
    Playback::All().clear();
    ParticleSystemsManager::ShowParticleSystemAtPoint(row.type, Forward * row.distance);
    // The negation gives 1 for a row that names a sound and 0 for one that names none.
    REQUIRE(Playback::All().size() == !row.sound.empty());
    if (row.sound.empty()) continue;
    CHECK(Playback::All()[0].sound->name == row.sound);
    // The tolerance is a tenth of the delay, so rows with 0 must start at once. The others fit 400
    // units a second: 80 / 400 = .2 and 800 / 400 = 2.
    CHECK(std::fabs(Playback::All()[0].delay - row.delay) <= 0.1f * row.delay);
  }
}

TEST_CASE("what appears with a scene makes no sound, and what went off before it is over") {
  TestGame game;
  Recorder recorder(game);
  game.Run(2.1f);
  for (const float distance : {10, 800})
    ParticleSystemsManager::ShowParticleSystemAtPoint(ParticleSystemType::Explosion, Forward * distance);
  Mixer::Play(Sound::Named("explosion_medium"));
  // The near blast, the far one that still waits, and the sound without a place. Loading a scene
  // must drop the first two and keep the third.
  REQUIRE(Playback::All().size() == 3);
  game.Put("scenes/Bare", "{}");
  game.Load("Bare");
  // Comes right after the load, so it must add nothing to the list. The same call is heard once
  // 2.1 seconds have passed.
  ParticleSystemsManager::ShowParticleSystemAtPoint(ParticleSystemType::Explosion, {});
  game.Run(.1f);
  REQUIRE(Playback::All().size() == 1);
  CHECK(Playback::All()[0].group == SoundGroup::Interface);
  Playback::All().clear();
  game.Run(2.1f);
  ParticleSystemsManager::ShowParticleSystemAtPoint(ParticleSystemType::Explosion, {});
  CHECK(Sounding() == 1);
}

TEST_CASE("the map's ambience pauses in the garage, and goes on where it was") {
  TestGame game;
  SceneObject& object = Scenes::Active().Add("Ambience");
  SoundSource& source = object.Add<SoundSource>();
  source.sound = Sound::Named("ambience_desert");
  object.Add<AmbientLoop>();
  game.Run(1);
  ScreenState::Current().garageVisible = true;
  game.Run(1);
  CHECK(!source.IsPlaying());
  ScreenState::Current().garageVisible = false;
  game.Run(.5f);
  // One second before the garage and half a second after it make 1.5; the second spent in the
  // garage must not be counted.
  CHECK(source.PlayTime() == doctest::Approx(1.5).epsilon(.05));
}

TEST_CASE("who watches before coming in hears shots echo, also where the middle of the map is built up") {
  OfflineMatch match({.map = "NEWMARS"});
  const Recorder recorder(match);
  match.Run(.3f);
  CHECK(Mixer::loudEcho.wetMix > 0);
}

TEST_CASE("shots echo in open land, and ring short between walls") {
  OfflineMatch match;
  const Recorder recorder(match);
  const Player& robot = SpawnForFight(match);
  const std::vector<ReverbRow>& rows = GameSettings::Audio().reverbPresets;
  // Compares addresses, so it is the table's own last row that stands for open land, not just one
  // with equal values.
  CHECK(&ReverbCalculator::CurrentReverbPreset() == &rows.back());
  CHECK(Mixer::loudEcho.wetMix == rows.back().wetMix);

  for (const float heading : {0, 90, 180, 270})
    PlaceBlock({robot.centerPosition + About(Up, heading) * Forward * 9, About(Up, heading)}, {20, 30, 1});
  match.Run(.3f);
  CHECK(&ReverbCalculator::CurrentReverbPreset() == &rows.front());
  CHECK(Mixer::loudEcho.wetMix == 0);
  CHECK(NameOf(Listener::Current()->reverb) == rows.front().preset);
  Player::LocalPlayer->SelfDestruct();
  match.Run(2);
  // The robot is gone but the walls still stand, and losing it must not bring back the preset of
  // open land.
  CHECK(&ReverbCalculator::CurrentReverbPreset() == &rows.front());
}

static bool IsHeard(std::string_view sound) {
  return std::ranges::any_of(
      Playback::All(), [&](const Playback& one) { return one.sound->name == sound && one.IsSounding(); });
}

TEST_CASE("a grenade clinks on what it strikes, a ship's thunder comes late, and the border hums nearby") {
  OfflineMatch match;
  const Recorder recorder(match);
  Player& me = SpawnForFight(match);
  match.Run(2.1f);
  const Vector3 hand = me.centerPosition + Vector3{12, 3, 0};
  Assets::Find<Template>("thrown_smoke_grenade")->Place({hand}).Find<Throwable>()->Throw(me, hand, Right);
  // Nothing may clink at the throw itself, or the check after the flight would prove nothing about
  // the strike.
  CHECK(!IsHeard("hit_metal"));
  match.RunUntil([] { return IsHeard("hit_metal"); }, 2);
  CHECK(IsHeard("hit_metal"));

  SceneObject& ship = Assets::Find<Template>("mothership")->Place({Forward * 1600});
  CHECK(ship.At("Flash")->IsActive());
  // Three seconds are enough for the flash to go out and the hull to reach full size, but not for
  // the thunder from 1600 away. At 400 units a second that takes 4 seconds, which lies between
  // this wait and the end of the next.
  match.Run(3);
  CHECK(!ship.At("Flash")->IsActive());
  CHECK(Length(ship.At("Hull")->localScale - Vector3{1, 1, 1}) < .01f);
  CHECK(!IsHeard("sonic_boom"));
  match.Run(1.5f);
  CHECK(IsHeard("sonic_boom"));

  // With start and least equal, the border has no shrinking to do while the test listens.
  MapBorder::Place({.middle = Forward * 260, .start = 500, .least = 500, .seconds = 1},
                   Scenes::Active().Add("Mode"));
  match.Run(.2f);
  CHECK(IsHeard("border_hum"));
}

TEST_CASE("scrap clatters once it comes down") {
  const TestDisplay display(64, 36);
  OfflineMatch match;
  const Recorder recorder(match);
  const Player& me = SpawnForFight(match);
  match.Run(2.1f);
  Assets::Find<Template>("props/scrap")->Place({me.Object().Position() + Forward * 10});
  match.Run(.1f);
  // Silence just after placing shows that the clatter belongs to the landing.
  CHECK(!IsHeard("wreck_piece"));
  match.RunUntil([] { return IsHeard("wreck_piece"); }, 2);
  CHECK(IsHeard("wreck_piece"));
}

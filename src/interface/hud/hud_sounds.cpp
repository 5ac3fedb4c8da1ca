// What the player hears of the match's state, from no place in the world.
#include "base/clock.h"
#include "core/frame_context.h"
#include "core/screen_state.h"
#include "core/session.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "robot/player.h"
#include "room/room_state.h"
#include "sound/sound_source.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"

namespace {
// Picks the entry for the local player's side. A list too short for that side, or an empty one,
// gives the fallback instead of reading past the end.
template <class T>
T ForOwnTeam(const std::vector<T>& byTeam, T otherwise = {}) {
  return OwnTeam() < std::ssize(byTeam) ? byTeam[OwnTeam()] : otherwise;
}
}  // namespace

// Events start the single sounds and the fanfares, while LateUpdate decides in each frame whether
// the lasting sounds go on. Music for a round's start and for results shares the one fanfare
// source, so a later piece takes the place of an earlier one.
class HUDSounds : public Component {
  MEMBERS(HUDSounds);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<SoundSource>, lowHealthAudio);
  FIELD(std::vector<Asset<Sound>>, lowHealthAudioForTeams);
  FIELD(Ref<SoundSource>, fovZoomAudio);
  FIELD(Ref<SoundSource>, countdownTimerTick);
  FIELD(Asset<Sound>, countdownGo);
  FIELD(Ref<SoundSource>, matchEndingAudio);
  FIELD(Ref<SoundSource>, deathAudio);
  FIELD(Asset<Sound>, localDeathSound);
  FIELD(Ref<SoundSource>, fanfare);
  FIELD(Asset<Sound>, roundStartedMusic);
  FIELD(Asset<Sound>, roundWonSound);
  FIELD(Asset<Sound>, roundLostSound);
  FIELD(Asset<Sound>, matchWonSound);
  FIELD(Asset<Sound>, matchLostSound);

 private:
  Shown<int> clockSecond;
  bool playMatchStartingMusic = false;  // once the garage is shut
  float fovLastFrame = 0, fovSpeed = 0;

  void Created() override {
    MatchManager::roundStarted.Subscribe(*this, [this] {
      // Only a wish is noted here; OpenRound plays the music in the first LateUpdate that finds
      // the garage shut.
      playMatchStartingMusic = !Session::Current().inTutorial;
      countdownTimerTick->PlayOneShot(countdownGo);
    });
    Player::died.Subscribe(*this, [this](const Death& death) {
      if (death.victim.isMine) deathAudio->PlayOneShot(localDeathSound);
    });
    MatchManager::roundEnded.Subscribe(*this, [this](int team) {
      // A round that ends with NoTeam has neither winner nor loser and stays without a fanfare.
      if (team != NoTeam) PlayResult(team == OwnTeam() ? roundWonSound : roundLostSound);
    });
    MatchManager::matchEnded.Subscribe(*this, [this](const MatchResult& result) {
      PlayResult(result.won ? matchWonSound : matchLostSound);
    });
  }

  void PlayResult(const Asset<Sound>& result) {
    constexpr float AfterText = 0.3f;
    // The asset is captured by copy because the reference belongs to the caller and the sound
    // starts only after the delay.
    After(AfterText, [this, result] { Play(result, 1); });
  }

  void OpenRound() {
    constexpr float Volume = 0.6f;
    if (!playMatchStartingMusic || ScreenState::Current().garageVisible) return;
    // Cleared before playing, so that the music starts once for each round; while the garage is
    // open the return above leaves the wish standing.
    playMatchStartingMusic = false;
    Play(roundStartedMusic, Volume);
  }

  void Play(const Asset<Sound>& music, float volume) {
    fanfare->sound = music;
    fanfare->volume = volume;
    fanfare->Play();
  }

  void LateUpdate() override {
    OpenRound();
    ScreenState& screens = ScreenState::Current();
    // Both music flags are written before the check for a local robot, so they stay current
    // without one. They tell how the sources stood before FollowClock decides about this frame.
    screens.matchEndingMusicPlaying = matchEndingAudio->IsPlaying();
    screens.roundStartOrEndMusicPlaying =
        fanfare->IsPlaying() || screens.matchEndingMusicPlaying || screens.garageVisible;
    const Player* robot = Player::LocalPlayer;
    if (!robot) return;
    WarnOfLowHealth(*robot);
    FollowZoom(*robot);
    FollowClock();
  }

  void WarnOfLowHealth(const Player& robot) {
    constexpr float LowPercentage = 30;
    // Chosen anew in each frame, since the player may change sides.
    lowHealthAudio->sound = ForOwnTeam(lowHealthAudioForTeams);
    // The warning needs all three: the robot is being driven, its shield is used up and its health
    // is below 30 percent.
    lowHealthAudio->PlayWhile(HUD::Instance->Stage() == HUDStage::Driving && robot.shield <= 0 &&
                              robot.HealthPercentage() < LowPercentage);
  }

  void FollowZoom(const Player& robot) {
    constexpr float Smoothing = 10, SecondsToSights = 0.4f, Audible = 0.01f;
    const float seconds = Clock::FrameTime(), fov = FrameContext::Current().fieldOfView;
    // The last field of view is stored in every call, also out of the sights. Otherwise the first
    // frame in the sights would measure a jump against an old value.
    const float change = std::abs(fov - std::exchange(fovLastFrame, fov));
    const bool isInSights = robot.aiming && !Pilot::Current().IsQueueStopADS() &&
                            Clock::Since(robot.timeLastStartedAiming) > SecondsToSights;
    // A change of 0.5 within a frame of 0.02 s is a speed of 25, towards which the smoothed value
    // moves. A frame without duration must not divide, and leaving the sights drops the speed to 0
    // at once.
    fovSpeed = isInSights && seconds > 0 ? Damp(fovSpeed, change / seconds, Smoothing, seconds) : 0;
    const GameAudioSettings& audio = GameSettings::Audio();
    fovZoomAudio->volume = audio.fovVolumeVsSpeed.At(fovSpeed);
    fovZoomAudio->pitch =
        audio.fovPitchVsSpeed.At(fovSpeed) * ForOwnTeam(audio.fovPitchMultiplierForTeam, 1.f);
    const bool isHeard = isInSights && fovZoomAudio->volume > Audible;
    // The clip is looked up only when the sound is about to begin, not in each frame that it
    // plays.
    if (isHeard && !fovZoomAudio->IsPlaying())
      fovZoomAudio->sound = Assets::Find<Sound>(ForOwnTeam(audio.adsZoomSoundsForTeam));
    fovZoomAudio->PlayWhile(isHeard);
  }

  void FollowClock() {
    constexpr float TicksFrom = 10, MusicFrom = 70;
    // Without a match manager the -1 makes isRunning false below, which silences both the ticks
    // and the ending music.
    const float left = MatchManager::Instance ? MatchManager::Instance->timeRemaining : -1;
    const bool isRunning = MatchManager::MatchInProgress() && !MatchManager::MatchStartingSoon() && left >= 0;
    // Changes has to come first, because it also records the second; behind the other conditions
    // it would miss seconds. As int cuts the fraction, the first tick comes when the time falls
    // below 11 and the last when it falls below 1.
    if (clockSecond.Changes(int(left)) && isRunning && int(left) <= TicksFrom) countdownTimerTick->Play();
    const bool endsWithClock = Gamemodes::CurrentGamemode().roundCount == 1;
    // With several rounds the clock's end is not the end of the match, so this music is kept for
    // modes of a single round.
    matchEndingAudio->PlayWhile(isRunning && left < MusicFrom && endsWithClock);
  }
};
COMPONENT(HUDSounds);

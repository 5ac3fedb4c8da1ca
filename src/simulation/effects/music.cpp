/*
 * Fades three kinds of music in and out: the menu's, the hangar's and that of a match's end.
 * SceneLoaded and PlayEndGameMusic start pieces and set flags; Update moves the volumes toward
 * what the flags and the screen state ask for. Fades use unscaled time, so a changed time scale
 * does not stretch them.
 */
#include "effects/music.h"

#include "base/clock.h"
#include "base/easing.h"
#include "core/frame_context.h"
#include "core/scene_names.h"
#include "core/screen_state.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "robot/player.h"

COMPONENT(Music);

constexpr float FadeSeconds = 0.7f;  // a map may be there hardly later, and begins in silence

static void PlayInFull(SoundSource& source) {
  source.Stop();
  source.volume = 1;
  source.Play();
}

static void FadeOut(SoundSource& source) {
  if (!source.IsPlaying()) return;
  source.volume = Toward(source.volume, 0.f, Clock::UnscaledFrameTime() / FadeSeconds);
  if (source.volume == 0) source.Stop();
}

void Music::Created() {
  Instance = this;
  Scenes::loaded.Subscribe(*this, &Music::SceneLoaded);
}

void Music::PlayEndGameMusic(bool won) {
  if (!Instance) return;
  Instance->endGameAudio->sound = won ? Instance->endGameWinClip : Instance->endGameLoseClip;
  PlayInFull(*Instance->endGameAudio);
  Instance->holdsEndGameMusic = true;
}

void Music::SceneLoaded(Scene& scene) {
  // Lasting scenes neither end the closing music nor count as leaving the menu.
  if (scene.isLasting) return;
  // The closing music is not stopped here; Update fades it from now on.
  holdsEndGameMusic = false;
  isInMenu = scene.name == MainScene;
  if (isInMenu) PlayInFull(*mainMenuMusic);
}

static int TeamInHangar() {
  const Player* robot = Player::LocalPlayer;
  // The result is an index into hangarMusicForTeams, so a robot's team is held between the two
  // sides.
  return robot ? std::clamp<int>(robot->team, HumanTeam, AlienTeam) : ScreenState::Current().garageTeam;
}

// A change of sides waits for the silence between the two pieces.
void Music::FadeHangarMusic(bool isInHangar) {
  constexpr float Full = 0.8f, FadePerSecond = 0.75f;
  const Asset<Sound>& piece = hangarMusicForTeams[TeamInHangar()];
  float& volume = hangarMusic->volume;
  // The piece is swapped only in silence. While the old one sounds it differs from the wanted one,
  // so its target is 0; from .8 that takes about 1.1 s, and then the new one rises.
  if (volume == 0) hangarMusic->sound = piece;
  const bool isHeard = isInHangar && hangarMusic->sound == piece;
  volume = Toward(volume, isHeard ? Full : 0, FadePerSecond * Clock::UnscaledFrameTime());
  hangarMusic->PlayWhile(volume > 0);
}

void Music::Update() {
  const ScreenState& screens = ScreenState::Current();
  const bool isLoading = FrameContext::Current().isLoading;
  FadeHangarMusic(!isLoading && !screens.matchEndingMusicPlaying &&
                  (screens.garageVisible || screens.awaitsRobot));
  // In the menu the piece is only turned down, not stopped, so it comes back where it has got to
  // when the garage closes.
  if (isInMenu)
    mainMenuMusic->volume = Toward(mainMenuMusic->volume, isLoading || screens.garageVisible ? 0 : 1,
                                   Clock::UnscaledFrameTime() / FadeSeconds);
  else
    FadeOut(*mainMenuMusic);
  if (!holdsEndGameMusic) FadeOut(*endGameAudio);
}

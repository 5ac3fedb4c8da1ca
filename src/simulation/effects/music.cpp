#include "effects/music.h"

#include "base/clock.h"
#include "base/easing.h"
#include "matchmaking/scene_names.h"
#include "objects/component_entry.h"
#include "objects/scene.h"

COMPONENT(Music);

constexpr float MenuFadeSeconds = 2, EndGameFadeSeconds = 1;

static void PlayInFull(SoundSource& source) {
  source.Stop();
  source.volume = 1;
  source.Play();
}

static void FadeOut(SoundSource& source, float seconds) {
  if (!source.IsPlaying()) return;
  source.volume = Toward(source.volume, 0.f, Clock::UnscaledFrameTime() / seconds);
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
  if (scene.isLasting) return;
  holdsEndGameMusic = false;
  isInMenu = scene.name == MainScene;
  if (isInMenu) PlayInFull(*mainMenuMusic);
}

void Music::Update() {
  if (!isInMenu) FadeOut(*mainMenuMusic, MenuFadeSeconds);
  if (!holdsEndGameMusic) FadeOut(*endGameAudio, EndGameFadeSeconds);
}

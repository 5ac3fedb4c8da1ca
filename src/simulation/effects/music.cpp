#include "effects/music.h"

#include "base/clock.h"
#include "base/easing.h"
#include "core/scene_names.h"
#include "core/screen_state.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "robot/player.h"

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

static int TeamInHangar() {
  const Player* robot = Player::LocalPlayer;
  return robot ? std::clamp<int>(robot->team, HumanTeam, AlienTeam) : ScreenState::Current().garageTeam;
}

// A change of sides waits for the silence between the two pieces.
void Music::FadeHangarMusic(bool isInHangar) {
  constexpr float Full = 0.8f, FadePerSecond = 0.75f;
  const Asset<Sound>& piece = hangarMusicForTeams[TeamInHangar()];
  float& volume = hangarMusic->volume;
  if (volume == 0) hangarMusic->sound = piece;
  const bool isHeard = isInHangar && hangarMusic->sound == piece;
  volume = Toward(volume, isHeard ? Full : 0, FadePerSecond * Clock::UnscaledFrameTime());
  hangarMusic->PlayWhile(volume > 0);
}

void Music::Update() {
  const ScreenState& screens = ScreenState::Current();
  FadeHangarMusic(screens.garageVisible || screens.awaitsRobot);
  if (isInMenu)
    mainMenuMusic->volume = Toward(mainMenuMusic->volume, screens.garageVisible ? 0 : 1,
                                   Clock::UnscaledFrameTime() / MenuFadeSeconds);
  else
    FadeOut(*mainMenuMusic, MenuFadeSeconds);
  if (!holdsEndGameMusic) FadeOut(*endGameAudio, EndGameFadeSeconds);
}

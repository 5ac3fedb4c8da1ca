// The music that outlasts a scene: the menu's fades into the match, and a match's last into the next scene.
#pragma once
#include "objects/component.h"
#include "objects/reference.h"
#include "sound/sound_source.h"

class Scene;

class Music : public Component {
  MEMBERS(Music);
  FIELD(Ref<SoundSource>, mainMenuMusic);
  FIELD(Ref<SoundSource>, endGameAudio);
  FIELD(Asset<Sound>, endGameWinClip);
  FIELD(Asset<Sound>, endGameLoseClip);

  static void PlayEndGameMusic(bool won);

 private:
  static inline Ref<Music> Instance;
  bool isInMenu = false, holdsEndGameMusic = false;

  void Created() override;
  void Update() override;
  void SceneLoaded(Scene& scene);
};

// The music that outlasts a scene: the menu's fades into the match, and a match's last into the next scene.
// Over both lies the hangar's, for as long as robots are chosen there or one's own is lost.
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
  FIELD(Ref<SoundSource>, hangarMusic);
  FIELD(std::vector<Asset<Sound>>, hangarMusicForTeams);

  static void PlayEndGameMusic(bool won);

 private:
  static inline Ref<Music> Instance;
  bool isInMenu = false, holdsEndGameMusic = false;

  void Created() override;
  void Update() override;
  void SceneLoaded(Scene& scene);
  void FadeHangarMusic(bool isInHangar);
};

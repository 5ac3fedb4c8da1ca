// What controls sound like, by the word that each gives as its sound.
#pragma once
#include "objects/component.h"
#include "objects/reference.h"
#include "objects/template.h"

class Pressable;
class Sound;

struct ButtonSounds {
  MEMBERS(ButtonSounds);
  FIELD(Asset<Sound>, onPointerDown);
  FIELD(Asset<Sound>, onPointerUp);
};

class UISounds : public Component {
  MEMBERS(UISounds);
  using ByWord = std::map<std::string, ButtonSounds>;
  FIELD(ByWord, buttonSounds);
  FIELD(float, _uiVolume) = 1;

  // For what is heard without a click, such as "purchase" once one has gone through.
  static void Play(const std::string& word);

 private:
  static inline Ref<UISounds> Instance;

  void Created() override;
  void PlayMoment(const std::string& word, Asset<Sound> ButtonSounds::*moment) const;
};

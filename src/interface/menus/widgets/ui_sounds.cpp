// Lets every control of the game sound as its word for that says.
#include "objects/component_entry.h"
#include "sound/mixer.h"
#include "widgets/controls/pressable.h"

struct ButtonSounds {
  MEMBERS(ButtonSounds);
  FIELD(Asset<Sound>, onPointerDown);
  FIELD(Asset<Sound>, onPointerUp);
};

class UISounds : public Component {
  MEMBERS(UISounds);
  using ByWord = std::map<std::string, ButtonSounds>;
  FIELD(ByWord, buttonSounds);

 private:
  void Created() override {
    Pressable::touched.Subscribe(*this,
                                 [this](const Pressable& one) { Play(one, &ButtonSounds::onPointerDown); });
    Pressable::used.Subscribe(*this, [this](const Pressable& one) { Play(one, &ButtonSounds::onPointerUp); });
  }

  void Play(const Pressable& control, Asset<Sound> ButtonSounds::*moment) const {
    const auto found = buttonSounds.find(control.sound);
    if (found != buttonSounds.end() && found->second.*moment) Mixer::Play(found->second.*moment);
  }
};
COMPONENT(UISounds);

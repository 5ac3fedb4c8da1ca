/*
 * Fills its object with one button per known sound and plays them through the single SoundSource
 * on that object. The button in playing is the one that is lit, and Stop clears both together.
 */
#include "objects/component_entry.h"
#include "sound/sound_source.h"
#include "widgets/controls/button.h"
#include "widgets/label.h"

// A button for every sound. One plays at a time, and a second press ends it, since some never end.
class SoundList : public Component {
  MEMBERS(SoundList);
  FIELD(ObjectRecipe, cell);

 private:
  Ref<Button> playing;
  SoundSource& Source() const { return *Object().Find<SoundSource>(); }

  void Created() override {
    const Template copy{.recipe = cell};
    for (const std::string& name : Sound::Names()) {
      SceneObject& added = copy.PlaceUnder(Object());
      // The object's name is also the key with which Play finds the sound.
      added.At("Text")->Find<Label>()->text = added.name = name;
      Button& button = *added.Find<Button>();
      button.pressed.Subscribe(*this, [this, &button] { Play(button); });
    }
  }

  void Play(Button& button) {
    // Asked before Stop, which clears playing; afterwards a second press would look like a first
    // one and start the sound again.
    const bool wasPlaying = playing == &button;
    Stop();
    if (wasPlaying) return;
    playing = button;
    button.isOn = true;
    Source().sound = Sound::Named(button.Object().name);
    Source().Play();
  }

  void Stop() {
    Source().Stop();
    if (playing) std::exchange(playing, nullptr)->isOn = false;
  }

  void Update() override {
    // Puts out the button of a sound that ended by itself.
    if (playing && !Source().IsPlaying()) Stop();
  }
};
COMPONENT(SoundList);

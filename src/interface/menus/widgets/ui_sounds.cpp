/*
 * Turns what happens to controls into sounds: a control's word finds its entry, and the moment
 * picks the sound for down or up. Play gives other code the same way in, through the instance
 * created last.
 */
#include "menus/widgets/ui_sounds.h"

#include "objects/component_entry.h"
#include "sound/mixer.h"
#include "widgets/controls/pressable.h"

COMPONENT(UISounds);

void UISounds::Created() {
  Instance = this;
  Pressable::touched.Subscribe(
      *this, [this](const Pressable& one) { PlayMoment(one.sound, &ButtonSounds::onPointerDown); });
  Pressable::used.Subscribe(
      *this, [this](const Pressable& one) { PlayMoment(one.sound, &ButtonSounds::onPointerUp); });
  Pressable::refused.Subscribe(*this, [](const Pressable& one) {
    // A control without a word stays silent even when refused.
    if (!one.sound.empty()) Play("disallowed");
  });
}

void UISounds::Play(const std::string& word) {
  if (Instance) Instance->PlayMoment(word, &ButtonSounds::onPointerUp);
}

void UISounds::PlayMoment(const std::string& word, Asset<Sound> ButtonSounds::*moment) const {
  const auto found = buttonSounds.find(word);
  // Unknown words and unset sounds are passed over silently.
  if (found != buttonSounds.end() && found->second.*moment)
    Mixer::Play(found->second.*moment, SoundGroup::Interface, _uiVolume);
}

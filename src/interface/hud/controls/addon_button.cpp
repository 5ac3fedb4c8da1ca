// An addon of the own robot: what it is, the uses left, and how long until the next.
#include "assembly/addon_on_vehicle.h"
#include "base/clock.h"
#include "base/text.h"
#include "catalogue/addon.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "input/pilot.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "robot/player.h"
#include "sound/sound_source.h"
#include "widgets/image.h"
#include "widgets/label.h"

// Follows one slot of the own robot, chosen by addonIndex, and passes presses and releases to the
// Pilot under the same index.
class AddonButton : public Component {
  MEMBERS(AddonButton);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(int, addonIndex) = 0;
  FIELD(Ref<Image>, iconImage);
  FIELD(Ref<Label>, nameText);  // of a slot with nothing in it
  FIELD(Ref<SceneObject>, countBG);
  FIELD(Ref<Label>, countText);
  FIELD(Ref<Image>, loadingIcon);
  FIELD(Ref<Label>, cooldownTimer);
  FIELD(Ref<SceneObject>, ready);
  FIELD(Ref<SoundSource>, readySound);

  void UseAddon() { Pilot::Current().UseAddon(addonIndex); }
  OPERATION(UseAddon)
  void AddonRelease() { Pilot::Current().AddonRelease(addonIndex); }
  OPERATION(AddonRelease)

 private:
  Shown<const Addon*> named;
  Shown<int> counted;
  bool wasReady = true;

  void ShowName(const Addon& addon) {
    iconImage->picture = addon.icon;
    iconImage->SetEnabled(!addon.isNone());
    nameText->Object().SetActive(addon.isNone());
    nameText->Say(addon.name);
    readySound->sound =
        addon.audioToPlayWhenReady.empty() ? nullptr : Sound::Named(addon.audioToPlayWhenReady);
    // The new addon may have the same number of uses as the last, yet need its count shown or
    // hidden; forgetting makes LateUpdate settle that again.
    counted.Forget();
    // An addon that is ready when it appears thus makes no sound.
    wasReady = true;
  }

  void LateUpdate() override {
    constexpr int Countless = 1000;
    constexpr float SilentAfterRespawn = 1;
    static const Tint lit("text"), dim("text 0.5");
    const Player* robot = Player::LocalPlayer;
    const AddonOnVehicle* slot = robot && robot->IsAlive() ? robot->GetAddonOnSlot(addonIndex) : nullptr;
    if (!slot) return;
    const Addon& addon = slot->Definition();
    if (named.Changes(&addon)) ShowName(addon);
    if (counted.Changes(slot->usesRemaining)) {
      countText->text = Text("×", slot->usesRemaining);
      // Up to 1000 uses are shown as a number; more count as endless.
      countBG->SetActive(slot->HasUses() && slot->usesRemaining <= Countless);
    }
    const bool isUsedUp = slot->HasUses() && slot->usesRemaining < 1;
    // The refill matters only with no uses left: a cooldown of 2 and a refill of 9 then make a
    // wait of 9, but 2 while uses remain.
    const float wait = std::max(slot->CooldownLeft(), isUsedUp ? slot->RefillLeft() : 0);
    const bool isReady = wait <= 0 && !isUsedUp;
    iconImage->color = nameText->color = isReady && !addon.isNone() ? lit : dim;
    // The time between uses is no measure for a refill, so a used up slot shows no share.
    loadingIcon->share = isUsedUp ? 0 : ShareOfMost(wait, addon.timeBetweenUses);
    // Rounded up, so that 0.2 still reads 1 and no 0 appears. An endless wait can't be turned into
    // an int and shows nothing.
    cooldownTimer->text = wait > 0 && std::isfinite(wait) ? Text(int(std::ceil(wait))) : "";
    ready->SetActive(isReady && addon.timeBetweenUses > 0);
    const bool turnsReady = isReady && !wasReady;
    if (turnsReady && Clock::Since(robot->timeLastRespawned) > SilentAfterRespawn) readySound->Play();
    // Kept up even when the sound was withheld after a respawn, so it isn't played late.
    wasReady = isReady;
  }
};
COMPONENT(AddonButton);

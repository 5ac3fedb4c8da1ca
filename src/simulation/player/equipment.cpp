// A robot's loadout as its owner publishes it, and the gun that it has in hand.
#include "assembly/player_customization.h"
#include "assembly/player_part_collider.h"
#include "base/clock.h"
#include "base/log.h"
#include "catalogue/loadout_keys.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "catalogue/weapon.h"
#include "effects/sound_player.h"
#include "match/modes/match_mode.h"
#include "network/rooms/properties.h"
#include "robot/player.h"
#include "weapons/guns/car_gun.h"

namespace {
// Everybody drops in with next to nothing, and finds the rest.
void FitBattleRoyaleParts(PlayerCustomization& slots) {
  using enum CustomizationType;
  // The id is auto so that the enums of each kind and a bare 0 go through the same cast. What Find
  // returns is dereferenced unchecked, so each id passed here has to be in the catalogue.
  const auto fit = [&](CustomizationType kind, int slot, auto id) {
    slots.SetCustomization(*PlayerCustomizables::Find(kind, int(id)), slot);
  };
  fit(Body, 0, BodyType::Bot);
  fit(Weapon, 0, WeaponType::Hammer);
  for (const int slot : {1, 2}) fit(Weapon, slot, 0);
  for (const int slot : {0, 1}) fit(Addon, slot, 0);
  // Once, after all six slots are set, so that no half-fitted robot is assembled.
  slots.player->FinishAssembly();
}

// The saved ones are those of the person at this machine.
void DrawOptionsForBot(const PlayerCustomization& slots, Properties& loadout) {
  constexpr int MostOptionKinds = 3;
  for (const CustomizedPart* slot : slots.Slots())
    for (int optionKind = 0; optionKind < MostOptionKinds; optionKind++) {
      // Looked up with find, since indexing would add entries for options that the part doesn't
      // have.
      const auto entry = loadout.find(
          LoadoutKeys::MultiplayerIdentifier(slot->customizationType, slot->slotNumber, optionKind));
      if (entry != loadout.end())
        entry->second = SavedLoadout::RandomCustomizationID(*slot->playerCustomizable, optionKind);
    }
}
}  // namespace

// The order matters: the mode's parts are fitted first, because the loadout is read from what is
// fitted, and health is added before the one Publish at the end.
void Player::PlayerCustomizationSync() {
  if (MatchMode::Current().FindsParts()) FitBattleRoyaleParts(*playerCustomization);
  if (const std::optional<MovementType> movement = MatchMode::Current().MovementOf(*this)) {
    playerCustomization->SetCustomization(PlayerCustomizables::Get(*movement), 0);
    FinishAssembly();
  }
  Properties loadout = playerCustomization->LoadoutProperties();
  if (!isMine) DrawOptionsForBot(*playerCustomization, loadout);
  // Empty places are skipped but keep their number, so the part at index 3 is always published as
  // "health_3". Its health here and the published one both start from startHealth.
  for (const auto& [index, part] : playerPartColliders) {
    if (!part) continue;
    TakePartHealth(index, part->startHealth);
    loadout[Text("health_", index)] = part->startHealth;
  }
  Publish(loadout);
}

// A slot outside carGuns is logged and changes nothing. A slot whose gun isn't enabled for use
// falls back to slot 0.
void Player::EquipWeapon(int slotNumber, int switchDirection) {
  constexpr float HeardWithin = 20, SwitchVolume = 0.7f;
  if (slotNumber < 0 || slotNumber >= std::ssize(carGuns))
    return Log::Error("set active car gun index ", slotNumber);
  if (!carGuns[slotNumber]->enabledForUse) slotNumber = 0;

  // The old gun has to be fetched before activeCarGunIndex changes, since ActiveCarGun goes by
  // that index.
  CarGun &before = *ActiveCarGun(), &gun = *carGuns[slotNumber];
  activeCarGunIndex = slotNumber;
  // Choosing the gun already in hand neither restarts the switching time nor plays the sound, but
  // the lines after this block still run.
  if (&gun != &before) {
    gun.TakeOverRecoil(before);
    timeLastSwitchedWeapons = Clock::Now();
    if (visible && distanceFromCamera < HeardWithin)
      SoundPlayer::On(Object()).PlayAudioClip(gun.weapon->switchSound, {.volume = SwitchVolume});
  }
  switchWeaponDirection = switchDirection;
  activeWeaponType = gun.weaponType;
  // From an empty slot one looks through no sights. The Pilot isn't asked: it may be about to leave them.
  if (isMine && aiming) SetActiveControl(activeControl);
  // A gun that was put away empty starts to recharge when it is drawn again.
  if (gun.shotsRemainingInCharge == 0 && IsAlive()) RechargeWeapon();
}

// Asking again during a recharge does nothing, so the recharge under way isn't started anew.
void Player::RechargeWeapon() {
  if (!ActiveCarGun()->recharging) ActiveCarGun()->Recharge();
}

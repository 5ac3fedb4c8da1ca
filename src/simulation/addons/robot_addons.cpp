/*
 * Turns the wish to use an addon into a use on this machine and its peers. A wish raised here goes
 * through TryUse, which tells the others and then calls Run. A peer's call arrives at RpcUseAddon,
 * which asks WhyNotUsed first and then calls the same Run. Run spends the use, notes its yield and
 * sets off the slot's Usables. Grenades take a second way, through Throw and RpcThrowThrowable.
 * heardOfUseAt times only uses that came by call, apart from the slot's own cooldown.
 */
#include "addons/robot_addons.h"

#include "addons/throwable.h"
#include "addons/usable.h"
#include "assembly/addon_on_vehicle.h"
#include "base/clock.h"
#include "base/log.h"
#include "catalogue/addon.h"
#include "catalogue/player_customizables.h"
#include "objects/component_entry.h"
#include "objects/template.h"
#include "player/network/fire_limits.h"
#include "player/network/lag_allowance.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

COMPONENT(RobotAddons);

static std::vector<Usable*> UsablesOf(const AddonOnVehicle& slot) {
  return slot.spawnedObject ? slot.spawnedObject->AllBelow<Usable>() : std::vector<Usable*>();
}

// Adds up what one use may yield over the slot's Usables. Inactive ones count here, though
// UsablesOf leaves them out, and a slot with nothing spawned notes a yield of 0.
static void NoteUse(const AddonOnVehicle& slot) {
  int yield = 0;
  if (slot.spawnedObject)  // hidden where its robot has just died
    for (const Usable* usable : slot.spawnedObject->AllBelow<Usable>(Which::InactiveToo))
      yield += usable->Yield();
  NoteAddonUse(*slot.player, slot.Definition().TypeOfAddon, yield);
}

template <class Action>
void RobotAddons::ForEachSlot(Action action) {
  // Ends at the first number without a slot, so slots have to be numbered from 0 without a gap.
  for (int i = 0; AddonOnVehicle* slot = player->GetAddonOnSlot(i); i++) action(*slot);
}

void RobotAddons::Created() {
  player = Object().Find<Player>();
  AddonOnVehicle::useWanted.Subscribe(*this, [this](AddonOnVehicle& slot) {
    if (slot.player == player) TryUse(slot);
  });
  AddonOnVehicle::releaseWanted.Subscribe(*this, [this](AddonOnVehicle& slot) {
    if (slot.player != player) return;
    for (Usable* usable : UsablesOf(slot)) usable->ReleaseButton();
  });
  AddonOnVehicle::renewed.Subscribe(*this, [this](AddonOnVehicle& slot) {
    if (slot.player != player) return;
    // Otherwise the first use after the renewal would be measured against one from before it.
    heardOfUseAt.erase({slot.slotNumber, slot.Definition().TypeOfAddon});
    slot.ResetAddon();
  });
  Player::died.Subscribe(*this, [this](const Death& death) {
    // Comes first, so that a robot that kills itself is stopped and gets no shorter wait for the
    // kill.
    if (&death.victim == player)
      StopAll();
    else if (death.killer == player)
      for (auto& [addon, heardAt] : heardOfUseAt)
        heardAt -= GameSettings::General().killAddonReloadReduceTime;
  });
  Player::respawned.Subscribe(*this, [this](Player& robot) {
    // A use heard of early has already reset the slots for this life, and a second reset would
    // forget when it was made.
    if (&robot == player && !std::exchange(isRenewed, false)) ResetAll();
  });
}

void RobotAddons::Update() {
  if (player->IsAlive()) ForEachSlot([](AddonOnVehicle& slot) { slot.RefillUses(); });
}

void RobotAddons::StopAll() {
  // The next life needs a reset of its own. heardOfUseAt stays, so that uses which still come in
  // late are measured against earlier ones.
  isRenewed = false;
  ForEachSlot([](AddonOnVehicle& slot) {
    slot.ResetAddon();
    for (Usable* usable : UsablesOf(slot)) usable->Stop();
  });
}

void RobotAddons::ResetAll() {
  heardOfUseAt.clear();
  ForEachSlot([](AddonOnVehicle& slot) { slot.ResetAddon(); });
}

void RobotAddons::TryUse(AddonOnVehicle& slot) {
  if (!player->IsSimulatedHere() || !player->IsAlive() || !player->MayMove()) return;
  if (!slot.HasUses() || slot.usesRemaining < 1 || slot.CooldownLeft() > 0) return;
  if (slot.Definition().category == CategoryType::Addon_Attack && !player->MayAttack()) return;
  player->movedSinceSpawned = true;
  if (player->isMine) CallOthers<&RobotAddons::RpcUseAddon>(slot.slotNumber);
  Run(slot);
}

// An honest owner has made sure of all this, but a changed client could keep its force field up for ever.
const char* RobotAddons::WhyNotUsed(const AddonOnVehicle* slot) {
  constexpr float HurriedShare = .2f;  // of the rest, since a bad line may have brought the last use late
  if (!slot || !slot->HasUses()) return "the use of an addon that it doesn't have";
  if (!player->IsAlive() && Clock::Since(player->timeLastKilled) > LongestLag) return "an addon of the dead";
  const Addon& addon = slot->Definition();
  // By the watch, since game time falls behind on a slow machine.
  const auto last = heardOfUseAt.find({slot->slotNumber, addon.TypeOfAddon});
  if (last != heardOfUseAt.end()) {
    const double since = Clock::Unscaled() - last->second + LongestLag;
    // With 10 seconds between uses and a time scale of 1, 8 must have passed, LongestLag counted
    // in. At a time scale of 2, 4 by the watch will do, while slow motion doesn't lengthen the
    // wait.
    if (since * std::max(Clock::timeScale, 1.f) < addon.timeBetweenUses * (1 - HurriedShare))
      return "an addon that isn't ready";
  }
  const int onTheirWay = addon.maxUsesAtATime > 0 ? 1 : 0;
  // With one on its way, usesRemaining of 0 still passes and Run takes it to -1, at which the next
  // use is refused.
  return slot->usesRemaining + onTheirWay < 1 ? "more uses than its addon has" : nullptr;
}

void RobotAddons::RpcUseAddon(int slotNumber) {
  // Who hits the key at once is heard of before the robot's first state, which begins its life here.
  if (player->news == LifeNews::Respawn && !std::exchange(isRenewed, true)) ResetAll();
  AddonOnVehicle* slot = slotNumber >= 0 ? player->GetAddonOnSlot(slotNumber) : nullptr;
  if (const char* why = WhyNotUsed(slot))
    return Log::WarnOnce("dropped from member ", player->playerID, ": ", why);
  const AddonType type = slot->Definition().TypeOfAddon;
  // Word of it may have waited for as long as this machine hung.
  heardOfUseAt[{slotNumber, type}] = Clock::Unscaled() - Clock::UnscaledFrameTime();
  if (player->IsAlive()) return Run(*slot);
  NoteUse(*slot);  // its owner hasn't heard of its death yet, and what it still fires counts
}

void RobotAddons::Run(AddonOnVehicle& slot) {
  slot.timeLastUsed = Clock::Now();
  slot.timeReady = slot.timeLastUsed + slot.Definition().timeBetweenUses;
  slot.usesRemaining--;
  // Noted before the Usables act, so that the yield is on record for whatever they set off.
  NoteUse(slot);
  for (Usable* usable : UsablesOf(slot)) usable->Use();
  AddonOnVehicle::used.Raise(slot);
}

void RobotAddons::Throw(AddonType type, Vector3 position, Vector3 direction) {
  if (player->IsInRoom())
    CallAll<&RobotAddons::RpcThrowThrowable>(int(type), position, direction);
  else
    RpcThrowThrowable(int(type), position, direction);
}

const char* RobotAddons::WhyNotThrown(AddonType type, Vector3 position, Vector3 direction) const {
  constexpr float Slack = 15;
  // What is no number fails these.
  if (!(Distance(position, player->WhereItIsOrWillBe()) < Slack + UnseenWay(*player)))
    return "a throw from afar";
  // The direction is later multiplied by ThrowSpeed, so its length has to be about 1: between .99
  // and 1.01, which gives speeds from 39.6 to 40.4.
  if (!(std::abs(Length(direction) - 1) < .01f)) return "a throw that leads nowhere";
  // Asked last because it spends: a throw refused for its place or direction costs nothing.
  return SpendAddonUse(*player, type) ? nullptr : "a throw of what it hasn't taken up";
}

void RobotAddons::RpcThrowThrowable(int addonType, Vector3 position, Vector3 direction) {
  // An unknown number becomes None. Where that leads to no template, the throw is dropped before
  // SpendAddonUse is asked.
  const AddonType type = EnumeratorOf<AddonType>(addonType).value_or(AddonType::None);
  const Asset<Template> grenade = Assets::Find<Template>(PlayerCustomizables::Get(type).spawnGameObject);
  if (const char* why = grenade ? WhyNotThrown(type, position, direction) : "a throw of what can't be thrown")
    return Log::WarnOnce("dropped from member ", player->playerID, ": ", why);
  grenade->Place({position}).Find<Throwable>()->Throw(*player, position, direction * Throwable::ThrowSpeed);
}

/*
 * Carries the player's fetched record over into what the rest of the game reads.
 * ApplyAccountInfoToGame is the centre: it clears away another player's local things, lays unsent
 * changes over the record in memory, copies balances and XP into the stores and then raises
 * recordApplied. The getters for gold, credits and XP read those stores, so they answer before any
 * record has come in, while ban, boost and registration are judged from the record in memory.
 */
#include "backend/account/account_manager.h"

#include "backend/account/data_consent.h"
#include "backend/account/outbox.h"
#include "backend/account/play_statistics.h"
#include "backend/analytics/quit_summary.h"
#include "backend/offers.h"
#include "base/clock.h"
#include "base/store.h"
#include "catalogue/robot_accessory.h"
#include "catalogue/saved_loadout.h"
#include "language/language_manager.h"
#include "objects/component_entry.h"
#include "objects/game.h"
#include "objects/per_game.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/tuning_download.h"
#include "widgets/text/letters.h"

COMPONENT(AccountManager);

constexpr int BalanceBeforeAnyRecord = 100, AgeOfWhoNeverSaid = 100;

AccountState& AccountState::Current() {
  return PerGame<AccountState>();
}

void AccountManager::Created() {
  Game::quitting.Subscribe(*this, &AccountManager::ReportQuitting);
  TuningDownload::valuesChanged.Subscribe(*this, &AccountManager::KeepSale);
  Every(1, &AccountManager::KeepSale);
}

void AccountManager::KeepSale() {
  Offers::Current().KeepSale(static_cast<std::int64_t>(Clock::Utc()));
}

void AccountManager::ReportQuitting() {
  PlayStatistics::SaveTrackedWeaponDamage();
  PlayStatistics::SaveTimePlayed();
  if (DataConsent::CollectDeviceData()) PostQuitSummary();
}

std::string AccountManager::BanNotice() {
  return Translate("You are banned! Reason: [x]", WithTagsDefused(Info().banReason));
}

bool AccountManager::RegistrationRequired() {
  // Only wins and losses count, added in 64 bits so that the sum cannot overflow. With a limit of
  // 10, 6 won and 4 lost are enough.
  const std::int64_t matches = std::int64_t{Info().matchesWon} + Info().matchesLost;
  return DataConsent::CollectDeviceData() && LoggedIn() && Info().guestAccount &&
         matches >= GameSettings::General().matchesCompleteBeforeRegistrationRequired;
}

int AccountManager::Gold() {
  return PlainStore().Read("gold", BalanceBeforeAnyRecord);
}

int AccountManager::Credits() {
  return PlainStore().Read("credits", BalanceBeforeAnyRecord);
}

std::int64_t AccountManager::XP() {
  return SealedStore().Read<std::int64_t>("xp", 0);
}

int AccountManager::PlayerAge() {
  // A stored 0 reads the same as nothing stored, so both give 100.
  const int age = SealedStore().Read("age", 0);
  return age == 0 ? AgeOfWhoNeverSaid : age;
}

void AccountManager::SetPlayerAge(int age) {
  SealedStore().Write("age", age);
}

double AccountManager::timespanRemainingOnXPMultiplier() {
  // Subtracted as doubles and narrowed only by the caller, since a float near 1.7 billion moves in
  // steps of 128 seconds.
  return static_cast<double>(Info().xpMultiplierEndTime) - Clock::Utc();
}

float AccountManager::secondsRemainingOnXPMultiplier() {
  return xpMultiplierFactor() < 1 ? 0 : static_cast<float>(timespanRemainingOnXPMultiplier());
}

void AccountManager::ResetAccountInfo() {
  // Only the record in memory goes. The stored balances stay, so Gold() still gives the last known
  // figure.
  AccountState::Current().accountInfo = {};
}

// "name,x,y,scale;..." A place off the screen would put a control out of reach.
static std::map<std::string, HudItemPlace> HudLayoutIn(std::string_view text) {
  std::map<std::string, HudItemPlace> layout;
  for (const std::string& item : Split(text, ";")) {
    const std::vector<std::string> fields = Split(item, ",");
    if (fields.size() < 4) continue;
    const auto x = NumberIn<float>(fields[1]), y = NumberIn<float>(fields[2]),
               scale = NumberIn<float>(fields[3]);
    if (!x || !y || !scale) continue;
    // "jump,1.2,0.5,0.8" becomes the place (1, 0.5) with scale 0.8; the scale is not clamped. A
    // name that comes twice keeps its first place.
    layout.emplace(fields[0], HudItemPlace{{std::clamp(*x, 0.f, 1.f), std::clamp(*y, 0.f, 1.f)}, *scale});
  }
  return layout;
}

// The machine holds the ornaments and figures of one account at a time. What was changed for the one before
// waits for it in the outbox.
static void MakeRoomForPlayer() {
  constexpr std::string_view OwnerKey = "accessoriesOwner";
  // Where no owner is stored yet, the player is taken for the owner, so nothing is cleared.
  const std::string player = Outbox::Player(), owner = SealedStore().Read(OwnerKey, player);
  SealedStore().Write(OwnerKey, player);
  if (owner == player) return;
  PlayStatistics::ChangePlayer(owner, player);
  // Must come before RemoveAll, and is kept for the old owner, or the edits would be lost or go to
  // the wrong account.
  if (RobotAccessory::editedAccessories())
    Outbox::Keep({AccessoriesEndpoint, WebForm{{"accessories", RobotAccessory::GetTotalAccountSaveString()}}},
                 1, owner);
  // Left set, it would keep ApplyAccountInfoToGame from loading the new player's accessories.
  RobotAccessory::SetEditedAccessories(false);
  RobotAccessory::RemoveAll();
}

// What is on its way counts as if the account had it already.
static void AddUnconfirmed(AccountInfo& info) {
  if (const auto saved = Outbox::Latest(HudEndpoint)) info.hudCustomization = saved->Field("hud");
  if (const auto saved = Outbox::Latest(AccessoriesEndpoint))
    info.savedAccessories = FilledParts(saved->Field("accessories"), Separator::SavedBody);
}

void AccountManager::ApplyAccountInfoToGame() {
  MakeRoomForPlayer();
  AddUnconfirmed(AccountState::Current().accountInfo);
  PlainStore().Write("gold", Info().gold);
  PlainStore().Write("credits", Info().credits);
  SealedStore().Write("xp", Info().xp);
  AccountState::Current().customizableHUDItemsFromAccount = HudLayoutIn(Info().hudCustomization);
  // Edits that have not reached the outbox exist only here, and loading the record would overwrite
  // them.
  if (!RobotAccessory::editedAccessories())
    RobotAccessory::LoadSaveStringsFromAccount(Info().savedAccessories);
  SavedLoadout::FollowAccount();
  recordApplied.Raise();
}

#include "backend/account/play_statistics.h"

#include "backend/account/account_state.h"
#include "base/clock.h"
#include "base/store.h"
#include "base/text.h"
#include "catalogue/player_customizable.h"
#include "catalogue/player_customizables.h"
#include "core/session.h"
#include "objects/per_game.h"

constexpr std::string_view KillsKey = "killsSinceLastSync", DeathsKey = "deathsSinceLastSync",
                           TimeKey = "timePlayedSinceLastSync", StreakKey = "highestStreak";

namespace {
struct Unsaved {
  std::map<WeaponType, float> trackedWeaponDamage;
  double timeLastSync = 0;
};
}  // namespace

template <class Number>
static void Add(Store& store, std::string_view key, Number amount) {
  store.Write(key, store.Read(key, Number{}) + amount);
}

template <class Number>
static Number Take(Store& store, std::string_view key) {
  const Number amount = store.Read(key, Number{});
  store.Remove(key);
  return amount;
}

static std::string DamageKey(int weaponType) {
  return Text("WeaponDamage_", weaponType);
}

static std::string UseKey(const PlayerCustomizable& part) {
  return Text("TimeUsing_", NameOf(part.customizationType), "_", part.customizationID);
}

void PlayStatistics::CountKill() {
  Add(PlainStore(), KillsKey, 1);
}

void PlayStatistics::CountDeath() {
  Add(PlainStore(), DeathsKey, 1);
}

int PlayStatistics::HighestStreak() {
  return std::max(PlainStore().Read(StreakKey, 0), AccountState::Current().accountInfo.highestStreak);
}

void PlayStatistics::SetHighestStreak(int streak) {
  PlainStore().Write(StreakKey, streak);
}

void PlayStatistics::TrackWeaponDamage(WeaponType weapon, float damage) {
  PerGame<Unsaved>().trackedWeaponDamage[weapon] += damage;
}

float PlayStatistics::GetTrackedWeaponDamage(WeaponType weapon) {
  const auto& tracked = PerGame<Unsaved>().trackedWeaponDamage;
  return tracked.contains(weapon) ? tracked.at(weapon) : 0;
}

void PlayStatistics::SaveTrackedWeaponDamage() {
  for (const auto& [weapon, damage] : std::exchange(PerGame<Unsaved>().trackedWeaponDamage, {}))
    Add(SealedStore(), DamageKey(static_cast<int>(weapon)), damage);
}

void PlayStatistics::TrackAndSaveTimeUsingCustomizable(const PlayerCustomizable& part, float seconds) {
  Add(SealedStore(), UseKey(part), seconds);
}

void PlayStatistics::SaveTimePlayed() {
  const double since = std::exchange(PerGame<Unsaved>().timeLastSync, Clock::Unscaled());
  Add(PlainStore(), TimeKey, static_cast<float>(Clock::Unscaled() - since));
}

SentStatistics PlayStatistics::TakeCounters() {
  SaveTimePlayed();
  SentStatistics sent;
  sent.seconds = Take<float>(PlainStore(), TimeKey);
  sent.kills = Take<int>(PlainStore(), KillsKey);
  sent.deaths = Take<int>(PlainStore(), DeathsKey);
  if (!Session::Current().collectDeviceData) {
    sent = {};
    sent.fields = {{"timeplayed", "0"}};
    return sent;
  }
  sent.fields = {{"timeplayed", Text(sent.seconds)},
                 {"kills", Text(sent.kills)},
                 {"deaths", Text(sent.deaths)},
                 {"higheststreak", Text(HighestStreak())}};
  return sent;
}

WebForm PlayStatistics::TakePartUse() {
  WebForm fields;
  const auto take = [&](const std::string& key, const std::string& field) {
    if (const float total = Take<float>(SealedStore(), key); total > 0)
      fields.push_back({field, Text(total)});
  };
  for (const PlayerCustomizable* weapon : PlayerCustomizables::All(CustomizationType::Weapon))
    take(DamageKey(weapon->customizationID), "WeaponDamage_" + weapon->name);
  for (const CustomizationType kind : Enumerators<CustomizationType>())
    for (const PlayerCustomizable* part : PlayerCustomizables::All(kind))
      take(UseKey(*part), Text("Time_", NameOf(kind), "_", part->name));
  return fields;
}

void SentStatistics::PutBack() const {
  Add(PlainStore(), KillsKey, kills);
  Add(PlainStore(), DeathsKey, deaths);
  Add(PlainStore(), TimeKey, seconds);
}

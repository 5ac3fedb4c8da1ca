#include "backend/account/play_statistics.h"

#include "backend/account/account_state.h"
#include "backend/account/data_consent.h"
#include "base/clock.h"
#include "base/store.h"
#include "base/text.h"
#include "catalogue/player_customizable.h"
#include "catalogue/player_customizables.h"
#include "objects/per_game.h"

constexpr std::string_view KillsKey = "killsSinceLastSync", DeathsKey = "deathsSinceLastSync",
                           TimeKey = "timePlayedSinceLastSync", StreakKey = "highestStreak",
                           FirstKillKey = "got_first_kill";

namespace {
struct Unsaved {
  std::map<WeaponType, float> trackedWeaponDamage;
  double TimeLastSync = 0;
  int killsUnderWay = 0, deathsUnderWay = 0;
  float secondsUnderWay = 0;
};
}  // namespace

template <class Number>
static void Add(Store& store, std::string_view key, Number amount) {
  store.Write(key, std::max(Number{}, store.Read(key, Number{}) + amount));
}

static float Saved(const std::string& key, bool clear) {
  const float amount = SealedStore().Read(key, 0.f);
  if (clear) SealedStore().Remove(key);
  return amount;
}

static std::string DamageKey(WeaponType weapon) {
  return Text("WeaponDamage_", static_cast<int>(weapon));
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

bool PlayStatistics::GotFirstKill() {
  return PlainStore().Read(FirstKillKey, 0) == 1;
}

void PlayStatistics::SetGotFirstKill() {
  PlainStore().Write(FirstKillKey, 1);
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
    Add(SealedStore(), DamageKey(weapon), damage);
}

void PlayStatistics::TrackAndSaveTimeUsingCustomizable(const PlayerCustomizable& part, float seconds) {
  Add(SealedStore(), UseKey(part), seconds);
}

void PlayStatistics::SaveTimePlayed() {
  const double since = std::exchange(PerGame<Unsaved>().TimeLastSync, Clock::Unscaled());
  Add(PlainStore(), TimeKey, static_cast<float>(Clock::Unscaled() - since));
}

SentStatistics PlayStatistics::SendCounters() {
  SaveTimePlayed();
  if (!DataConsent::CollectDeviceData()) {
    for (const std::string_view key : {KillsKey, DeathsKey, TimeKey}) PlainStore().Remove(key);
    SentStatistics none;
    none.fields = {{"timeplayed", "0"}};
    return none;
  }
  Unsaved& all = PerGame<Unsaved>();
  SentStatistics sent;
  all.killsUnderWay += sent.kills = std::max(0, PlainStore().Read(KillsKey, 0) - all.killsUnderWay);
  all.deathsUnderWay += sent.deaths = std::max(0, PlainStore().Read(DeathsKey, 0) - all.deathsUnderWay);
  all.secondsUnderWay += sent.seconds = std::max(0.f, PlainStore().Read(TimeKey, 0.f) - all.secondsUnderWay);
  sent.fields = {{"timeplayed", Text(sent.seconds)},
                 {"kills", Text(sent.kills)},
                 {"deaths", Text(sent.deaths)},
                 {"higheststreak", Text(HighestStreak())}};
  return sent;
}

void SentStatistics::Settle(bool areDoneWith) const {
  Unsaved& all = PerGame<Unsaved>();
  all.killsUnderWay -= kills;
  all.deathsUnderWay -= deaths;
  all.secondsUnderWay -= seconds;
  if (!areDoneWith) return;
  Add(PlainStore(), KillsKey, -kills);
  Add(PlainStore(), DeathsKey, -deaths);
  Add(PlainStore(), TimeKey, -seconds);
}

float PlayStatistics::GetSavedWeaponDamage(WeaponType weapon, bool clear) {
  return Saved(DamageKey(weapon), clear);
}

float PlayStatistics::GetTimeUsingCustomizable(const PlayerCustomizable& part, bool clear) {
  return Saved(UseKey(part), clear);
}

WebForm PlayStatistics::TakePartUse() {
  WebForm fields;
  const auto add = [&](const std::string& field, float total) {
    if (total > 0) fields.push_back({field, Text(total)});
  };
  for (const PlayerCustomizable* weapon : PlayerCustomizables::All(CustomizationType::Weapon))
    add("WeaponDamage_" + weapon->name,
        GetSavedWeaponDamage(static_cast<WeaponType>(weapon->customizationID), true));
  for (const CustomizationType kind : Enumerators<CustomizationType>())
    for (const PlayerCustomizable* part : PlayerCustomizables::All(kind))
      add(Text("Time_", NameOf(kind), "_", part->name), GetTimeUsingCustomizable(*part, true));
  return fields;
}

/*
 * Gathers play figures and hands them over for sending. Damage from single hits waits in memory
 * until it is saved; damage and part use then go to the sealed store, kills, deaths, time and
 * streak to the plain one. SendCounters freezes the counters into a Report with an id, and Settle
 * later subtracts just those figures, so what was played meanwhile stays for the next report. The
 * flag isReporting lets one request at a time carry the report.
 */
#include "backend/account/play_statistics.h"

#include "backend/account/account_state.h"
#include "backend/account/data_consent.h"
#include "base/clock.h"
#include "base/digest.h"
#include "base/store.h"
#include "base/text.h"
#include "catalogue/player_customizable.h"
#include "catalogue/player_customizables.h"
#include "objects/per_game.h"

constexpr std::string_view KillsKey = "killsSinceLastSync", DeathsKey = "deathsSinceLastSync",
                           TimeKey = "timePlayedSinceLastSync", StreakKey = "highestStreak",
                           FirstKillKey = "got_first_kill", ReportKey = "playReport";

namespace {
struct Unsaved {
  std::map<WeaponType, float> trackedWeaponDamage;
  double TimeLastSync = 0;
  bool isReporting = false;
};

// Figures that were sent. They are sent again as they were, until it is known that the backend has them.
struct Report {
  std::string id;
  int kills = 0, deaths = 0;
  float seconds = 0;
};
}  // namespace

// An empty id means that no report is pending; anything but four stored values counts as that.
static Report KeptReport() {
  const auto kept = PlainStore().Read<std::vector<Value>>(ReportKey, {});
  if (kept.size() != 4) return {};
  return {kept[0].As<std::string>().value_or(""), kept[1].As<int>().value_or(0),
          kept[2].As<int>().value_or(0), kept[3].As<float>().value_or(0)};
}

template <class Number>
static void Add(Store& store, std::string_view key, Number amount) {
  // The sum never falls below zero: 3 stored and -5 added leaves 0.
  store.Write(key, std::max(Number{}, store.Read(key, Number{}) + amount));
}

static float Saved(const std::string& key, bool clear) {
  const float amount = SealedStore().Read(key, 0.f);
  // With clear, the amount passes to the caller, and the next read gives 0.
  if (clear) SealedStore().Remove(key);
  return amount;
}

static std::string DamageKey(WeaponType weapon) {
  // The key holds the enumerator's number, so renumbering WeaponType would credit stored damage to
  // other weapons.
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
  // Overwrites even a higher streak, which ChangePlayer relies on to bring in the next player's.
  PlainStore().Write(StreakKey, streak);
}

static void DropCounters() {
  // The kept report goes too, or its figures would still be sent by a later SendCounters.
  for (const std::string_view key : {KillsKey, DeathsKey, TimeKey, ReportKey}) PlainStore().Remove(key);
}

// A streak may be known to this machine alone, so it waits here until its player is back.
void PlayStatistics::ChangePlayer(const std::string& before, const std::string& now) {
  const auto waiting = [](const std::string& player) { return Text(StreakKey, "@", player); };
  // The leaving player's streak must be put aside before the next line overwrites it. If A has 7
  // and B left with 3, then 7 goes under A's key and 3 becomes current. The counters carry no
  // owner, so they are dropped lest B report A's kills.
  PlainStore().Write(waiting(before), PlainStore().Read(StreakKey, 0));
  SetHighestStreak(PlainStore().Read(waiting(now), 0));
  DropCounters();
}

void PlayStatistics::TrackWeaponDamage(WeaponType weapon, float damage) {
  PerGame<Unsaved>().trackedWeaponDamage[weapon] += damage;
}

float PlayStatistics::GetTrackedWeaponDamage(WeaponType weapon) {
  const auto& tracked = PerGame<Unsaved>().trackedWeaponDamage;
  return tracked.contains(weapon) ? tracked.at(weapon) : 0;
}

void PlayStatistics::SaveTrackedWeaponDamage() {
  // The exchange empties the map, so a second save doesn't add the same damage again.
  for (const auto& [weapon, damage] : std::exchange(PerGame<Unsaved>().trackedWeaponDamage, {}))
    Add(SealedStore(), DamageKey(weapon), damage);
}

void PlayStatistics::TrackAndSaveTimeUsingCustomizable(const PlayerCustomizable& part, float seconds) {
  Add(SealedStore(), UseKey(part), seconds);
}

void PlayStatistics::SaveTimePlayed() {
  // Moves the mark to now and adds the time since the last one: saves at 100 and 160 seconds add
  // 60.
  const double since = std::exchange(PerGame<Unsaved>().TimeLastSync, Clock::Unscaled());
  Add(PlainStore(), TimeKey, static_cast<float>(Clock::Unscaled() - since));
}

SentStatistics PlayStatistics::SendCounters() {
  // Comes before the consent check on purpose: it puts the latest time into the report, and
  // without consent it moves the mark, so that this time is dropped and doesn't turn up in a later
  // report.
  SaveTimePlayed();
  if (!DataConsent::CollectDeviceData()) {
    DropCounters();
    return {{{"timeplayed", "0"}}};
  }
  Report report;
  // While a report is under way, another request gets zeros and an empty id, and its Settle does
  // nothing. Otherwise a kept report goes out again unchanged: if it says 5 kills and 2 came
  // since, it still says 5.
  if (!std::exchange(PerGame<Unsaved>().isReporting, true)) {
    report = KeptReport();
    if (report.id.empty())
      report = {NewId(), PlainStore().Read(KillsKey, 0), PlainStore().Read(DeathsKey, 0),
                PlainStore().Read(TimeKey, 0.f)};
    // Stored before the caller can send it, so that a later run repeats the same id and figures.
    PlainStore().Write(ReportKey, std::vector<Value>{report.id, report.kills, report.deaths, report.seconds});
  }
  return {{{"timeplayed", Text(report.seconds)},
           {"kills", Text(report.kills)},
           {"deaths", Text(report.deaths)},
           {"higheststreak", Text(HighestStreak())},
           {"playID", report.id}},
          !report.id.empty()};
}

void SentStatistics::Settle(bool areDoneWith) const {
  if (!isReport) return;
  // Until this runs, each further SendCounters yields zeros, so a request must settle its report
  // also when it fails. The report then stays for the next try.
  PerGame<Unsaved>().isReporting = false;
  if (!areDoneWith) return;
  const Report report = KeptReport();
  // Subtracts instead of clearing: 7 kills stored and 5 reported leaves 2.
  Add(PlainStore(), KillsKey, -report.kills);
  Add(PlainStore(), DeathsKey, -report.deaths);
  Add(PlainStore(), TimeKey, -report.seconds);
  PlainStore().Remove(ReportKey);
}

float PlayStatistics::GetSavedWeaponDamage(WeaponType weapon, bool clear) {
  return Saved(DamageKey(weapon), clear);
}

float PlayStatistics::GetTimeUsingCustomizable(const PlayerCustomizable& part, bool clear) {
  return Saved(UseKey(part), clear);
}

// Reads with clear set, so afterwards the returned form alone holds these totals. Parts without
// any are left out.
WebForm PlayStatistics::TakePartUse() {
  WebForm fields;
  const auto add = [&](const std::string& field, float total) {
    if (total > 0) fields.push_back({field, Text(total)});
  };
  // A weapon's customizationID serves as its WeaponType, so the two numberings must agree.
  for (const PlayerCustomizable* weapon : PlayerCustomizables::All(CustomizationType::Weapon))
    add("WeaponDamage_" + weapon->name,
        GetSavedWeaponDamage(static_cast<WeaponType>(weapon->customizationID), true));
  for (const CustomizationType kind : Enumerators<CustomizationType>())
    for (const PlayerCustomizable* part : PlayerCustomizables::All(kind))
      add(Text("Time_", NameOf(kind), "_", part->name), GetTimeUsingCustomizable(*part, true));
  return fields;
}

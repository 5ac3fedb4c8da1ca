// What a person gets for a kill. The master pays it, and the killer's machine shows the lines.
#include "assembly/addon_on_vehicle.h"
#include "backend/account/play_statistics.h"
#include "backend/analytics/tavik_analytics.h"
#include "base/clock.h"
#include "base/text.h"
#include "catalogue/movement.h"
#include "core/colors.h"
#include "language/language_manager.h"
#include "locomotion/turbo.h"
#include "match/match_manager.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/room_client.h"
#include "physics/cast.h"
#include "player/score/kill_bonuses.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/game_text_settings.h"
#include "tuning/gamemodes.h"
#include "weapons/guns/car_gun.h"

namespace {
bool IsNearlyDead(const Player& robot) {
  constexpr float Percent = 20;
  return robot.IsAlive() && robot.HealthPercentage() < Percent;
}

// Finding a grudge also spends it: one entry is erased, so this may be asked only once for each
// kill.
bool TakesRevenge(Player& killer, const Player& victim) {
  std::vector<Ref<Player>>& grudges = killer.playersWhoCanBeRevenged;
  const auto grudge = std::ranges::find(grudges, &victim, &Ref<Player>::Get);
  if (grudge == grudges.end()) return false;
  grudges.erase(grudge);
  return true;
}

// The victim must have hurt an enemy within the last second, and the one it last hurt must be on
// the killer's side, still alive and below 20 percent health. A victim that has hurt nobody has no
// prey, which the null check covers.
bool SavesTeammate(const Player& killer, const Player& victim) {
  const Player* prey = victim.playerLastDamaged;
  return prey && prey->SameTeamAs(killer) && IsNearlyDead(*prey) &&
         Clock::Since(victim.timeLastDamagedAnEnemy) < 1;
}

// A tie denies the title, since another with an equal score is enough to fail. With two teams only
// the robot's own side is compared, so each team can have a top player.
bool IsTopPlayer(const Player& robot) {
  return std::ranges::none_of(Players::All(), [&](const Player* other) {
    return other != &robot && (!Gamemodes::TwoTeams() || other->SameTeamAs(robot)) &&
           other->score >= robot.score;
  });
}

bool IsInMidAir(const Player& robot) {
  constexpr float LeastHeight = 3, Reach = 200;
  // The ray starts one unit above the base of the wheels, and that unit is taken off again below:
  // a hit at 4.5 means a height of 3.5, which counts, while one at 4 doesn't. With no ground
  // within reach the answer is no.
  const std::optional<Hit> ground =
      CastRay({robot.BaseOfWheelPosition() + Up, -Up}, Reach, {.layers = Layers::Mask({"Default"})});
  return !robot.HasRotor() && ground && ground->distance - 1 > LeastHeight;
}

int CountKillInARow(Player& killer) {
  constexpr float LongestPause = 6;
  // The pause runs from the kill before, not from the first of the row: kills at 0, 5 and 10
  // seconds count 1, 2 and 3, and one at 17 starts again at 1. The exchange stores the new time
  // even when the row is broken.
  if (Clock::Now() - std::exchange(killer.timeLastKilledAPlayer, Clock::Now()) > LongestPause)
    killer.killsInARow = 0;
  return ++killer.killsInARow;
}

// Not a mere reading: it raises the killer's counters and spends a grudge, so a second call for
// the same death would count it twice. The counters are raised before they are read, by which each
// includes this kill.
KillFacts CountKill(Player& killer, const Death& death) {
  Player& victim = death.victim;
  return {.victimName = victim.profileName,
          .distance = Distance(killer.Object().Position(), death.position),
          .killsInARow = CountKillInARow(killer),
          .killsOfThisVictim = ++killer.unansweredKills[victim.playerID],
          .airKills = victim.flying ? ++killer.airKillsThisLife : 0,
          .tracksKills = victim.movement->tracks ? ++killer.tracksKillsThisLife : 0,
          .victimStreak = victim.killstreakBeforeDeathCached,
          .isRevenge = TakesRevenge(killer, victim),
          .isCloseCall = IsNearlyDead(killer) && killer.lastDamager == &victim,
          .savesTeammate = SavesTeammate(killer, victim),
          .isCritical = death.criticalHit,
          .isUpsideDown = (killer.Object().WorldRotation() * Up).y < 0,
          .isOfCamper = victim.IsCamper(),
          .isOfTopPlayer = IsTopPlayer(victim),
          .isInMidAir = !victim.hasGroundThisFrame && IsInMidAir(killer)};
}

// Without its clan, but never by a name that others don't get to see.
std::string ShortNameOf(const Player& robot) {
  const std::string shown = StripTags(robot.profileName);
  // The short name is used only if the shown one ends with it: "ABC Rover" becomes "Rover" for the
  // username "Rover", but a shown name with another ending stays whole.
  return shown.ends_with(robot.username) ? robot.username : shown;
}

// Turbo::Current() isn't tied to the killer passed in, so CreditKill calls this only on the
// machine that owns the killer.
void RefreshGear(Player& killer) {
  constexpr float TurboShare = 0.4f;
  if (killer.BodyClassCustomizationEquipped(Perk1Type::ColdHeart))
    killer.ActiveCarGun()->currentOverheatValue = 0;
  if (killer.GetAddon(AddonType::TurboSuperCharger))
    Turbo::Current().AddTurbo(Turbo::Current().MaxTurbo * TurboShare);
}

// By one for each kill, whatever the master says about the streak: the record is for life.
void RecordStreak(int streak) {
  const int record = PlayStatistics::HighestStreak();
  // With a record of 4, a streak of 7 makes it 5, and the next kill of that streak makes it 6.
  if (streak > record) PlayStatistics::SetHighestStreak(record + 1);
}

void RecordKill() {
  if (NetworkManager::IsPractice()) return;
  PlayStatistics::CountKill();
  // The event goes out once, since the flag set after it ends every later call here.
  if (PlayStatistics::GotFirstKill()) return;
  TavikAnalytics::AnalyticsTrackEvent("got_first_kill", {{"offline", RoomClient::IsOffline()},
                                                         {"playercount", int(RoomClient::Members().size())}});
  PlayStatistics::SetGotFirstKill();
}
}  // namespace

void Player::CreditKill(const Death& death) {
  const GameGeneralSettings& general = GameSettings::General();
  const GameTextSettings& texts = GameSettings::Texts();
  // Gives back what the line is worth after a decided match has set it to 0, so that the feed, the
  // tallies and the score agree.
  const auto show = [&](PointsEarned line) {
    line.delay = general.pointsFeedKillDelay;
    if (MatchManager::IsDecided()) line.points = 0;  // by fire, or a shot that was on its way
    if (isMine) pointsEarned.Raise(line);
    return line.points;
  };
  // Must come before AddScore below, so that the search for the top player compares the scores
  // from before this kill is paid.
  const KillFacts kill = CountKill(*this, death);
  // The bonuses may have to wait until there is room for them.
  show({ShortNameOf(death.victim), 0, 1, PointsEarned::White});
  const int plain = show({Translate(team == HumanTeam ? texts.enemyDownHumanText : texts.enemyDownAlienText),
                          general.pointsPerKillConstant, 1, Colors::Current().enemyColor});
  int extra = 0;
  for (const PointsEarned& bonus : BonusesFor(kill)) extra += show(bonus);
  TallyPoints("kills", plain);
  TallyPoints("kills_extra", extra);
  AddScore(plain + extra);
  // Ends at the first slot that gives no addon.
  for (int slot = 0; AddonOnVehicle* addon = GetAddonOnSlot(slot); slot++) addon->GotKill();
  // What follows touches the player's own gear and lifetime records, so other machines stop here,
  // the master too unless the robot is its own.
  if (!isMine) return;
  KillFacts::ownKill.Raise(kill);
  RefreshGear(*this);
  RecordStreak(killstreak);
  RecordKill();
}

// Only the first kept position is compared with the present one, so a robot that drove off and
// came back within 7 units still counts. With fewer than ten positions kept it is never a camper.
bool Player::IsCamper() const {
  constexpr size_t Seconds = 10;
  constexpr float Radius = 7;
  return historicPositionPerSecond.size() >= Seconds &&
         Distance(Object().Position(), historicPositionPerSecond.front()) < Radius;
}

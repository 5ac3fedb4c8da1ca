/*
 * Turns the facts of one kill into the lines of points that it earns beside the plain ones. Each
 * condition is judged by itself, so one kill can earn several lines, or none, and the list keeps
 * the order in which they are tried. Nothing is paid or shown from here: CreditKill raises the
 * lines and adds up their points.
 */
#include "player/score/kill_bonuses.h"

#include "base/text.h"
#include "language/language_manager.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

namespace {
constexpr int Usual = 50, ForDominating = 100, ForUpsideDown = 150;
constexpr float Longshot = 400, PointsAtLongshot = 80;
constexpr int SpecialistFrom = 4, DominatingFrom = 3, StreakFrom = 4;

PointsEarned MultiKill(int count) {
  const std::string text = count == 2   ? Translate("DOUBLE KILL")
                           : count == 3 ? Translate("TRIPLE KILL")
                           : count == 4 ? Translate("QUAD KILL")
                                        : Translate("KILLING SPREE ([x])", Text(count));
  return {.reason = text, .points = Usual, .scale = 1, .color = PointsEarned::White, .headline = text};
}
}  // namespace

std::vector<PointsEarned> BonusesFor(const KillFacts& kill) {
  std::vector<PointsEarned> lines;
  // The line is built before its condition is looked at, so MultiKill also runs for a count of 1,
  // and its text is then dropped.
  const auto add = [&](bool applies, PointsEarned line) {
    if (applies) lines.push_back(std::move(line));
  };
  add(kill.isRevenge, {Translate("REVENGE"), Usual});
  // Exactly 400 earns nothing. Beyond that the points grow with distance, rounded up and without a
  // cap: 500 gives 500 / 400 * 80 = 100, and 401 gives 81.
  add(kill.distance > Longshot, {Translate("LONGSHOT ([x]m)", Text(static_cast<int>(Round(kill.distance)))),
                                 static_cast<int>(std::ceil(kill.distance / Longshot * PointsAtLongshot))});
  add(kill.isCloseCall, {Translate("CLOSE CALL"), Usual});
  add(kill.savesTeammate, {Translate("TEAMMATE SAVED"), Usual});
  add(kill.airKills >= SpecialistFrom, {Translate("AIR DEFENDER"), Usual});
  add(kill.tracksKills >= SpecialistFrom, {Translate("TANK DESTROYER"), Usual});
  add(kill.killsInARow > 1, MultiKill(kill.killsInARow));
  add(kill.killsOfThisVictim >= DominatingFrom,
      {Text(Translate("DOMINATING"), " ", kill.victimName), ForDominating, 1, PointsEarned::White});
  add(kill.isCritical, {Translate("CRITICAL HIT KILL"), Usual});
  add(kill.isUpsideDown, {Translate("UPSIDE-DOWN KILL"), ForUpsideDown});
  add(kill.isOfCamper, {Translate("ANTI-CAMPER"), Usual});
  add(kill.victimStreak >= StreakFrom,
      {Text(Translate("KILLSTREAK STOPPED"), "(", kill.victimStreak, ")"), Usual});
  add(kill.isOfTopPlayer, {Translate("TOP PLAYER KILLED"), Usual});
  add(kill.isInMidAir, {Translate("MID-AIR KILL"), Usual});
  return lines;
}

int PointsForAssist() {
  // An assist pays at least one point, even where the setting is 0.
  return std::max(1, GameSettings::General().pointsPerKillAssist);
}

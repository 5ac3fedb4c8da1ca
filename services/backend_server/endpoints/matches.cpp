// What a match pays, and who leads. No more is believed
// than could be played in the time since the last result.
#include "backend/backend_rules.h"
#include "backend_server/spare_time.h"
#include "base/text.h"
#include "catalogue/part_types.h"

static double SecondsSinceEnd(const Request& request) {
  return request.form.NumberOrZero("secondsAgo", static_cast<double>(request.now));
}

// A boost that ran out during the match holds to its end, also where that is told much later.
static double BoostOf(const Request& request, double seconds) {
  const AccountInfo& info = request.account->info;
  const double sinceEnd = SecondsSinceEnd(request);
  const double sinceBoost = static_cast<double>(request.now - info.xpMultiplierEndTime);
  const bool wasBoosted = sinceBoost - sinceEnd <= seconds;
  const double granted = wasBoosted ? info.xpMultiplierFactor : 1;
  return std::max(1.0, request.form.NumberOrZero("xpMultiplier", granted));
}

static void AddClassScores(AccountInfo& info, const std::string& listed, int score) {
  const std::vector<std::string> scores = Split(listed, ",");
  info.classXP.resize(Enumerators<ClassType>().size());
  for (size_t i = 0; i < std::min(scores.size(), info.classXP.size()); i++) {
    const int share = std::clamp(NumberIn<int>(scores[i]).value_or(0), 0, score);
    info.classXP[i] += share;
    score -= share;
  }
}

// Nobody kills or dies more than once a second for long.
static void AddFigures(AccountInfo& info, const Form& form, double seconds) {
  info.timeplayed += static_cast<float>(seconds);
  AddTo(info.kills, static_cast<int>(form.NumberOrZero("kills", seconds)));
  AddTo(info.deaths, static_cast<int>(form.NumberOrZero("deaths", seconds)));
}

static int CreditsFor(int score, bool isOffline, bool isNewcomer, float share, const MatchCredits& rules) {
  const auto points = static_cast<float>(score);
  const float base =
      share * rules.base * (isNewcomer ? 1 : std::min(1.f, points / std::max(1.f, rules.scoreForBase)));
  const float credits = std::min(base + rules.perScore * points, rules.most);
  return static_cast<int>(Round(credits * (isOffline ? rules.offlineShare : 1)));
}

static float RankedChange(const Form& form, float points, const RankedRules& rules) {
  constexpr double MostPoints = 1e6;
  constexpr int MostPlayers = 20;
  if (form.Flag("tied")) return 0;
  if (!form.Flag("won")) return points >= rules.lossesCountFrom ? -1 : 0;
  const double lead =
      form.Number("loserRankPoints", 0, MostPoints) - form.Number("winnerRankPoints", 0, MostPoints);
  const double playersPerSide = form.Whole("playerCount", 2, MostPlayers) / 2.0;
  return lead / playersPerSide >= rules.upsetLeadPerPlayer ? 2 : 1;
}

static std::string MatchFinished(Request& request) {
  const Form& form = request.form;
  AccountInfo& info = request.account->info;
  const auto rules = request.shelf.Read<ExperienceRules>("backend/Experience");
  const double longest = rules.plausible.maxSecondsInMatch;
  SpareTime time(request, request.account->lastMatch, request.account->unreportedSeconds,
                 longest * MostUnconfirmedChanges);
  const double unreported = time.Seconds();
  const double seconds = form.NumberOrZero("timeinmatch", std::min(unreported, longest));
  time.Spend(std::max<double>(seconds, rules.plausible.minSecondsInMatch));
  const bool won = form.Flag("won"), isOffline = form.Flag("offlinemode");
  // Nobody can lose practice, or against nobody.
  const bool wasPractice = form.Flag("left") && (isOffline || form.NumberOrZero("playerCount", 2) == 1);
  const bool isDecided = !wasPractice && !form.Flag("tied");
  const bool counts = seconds >= rules.plausible.minSecondsInMatch;
  // What doesn't depend on the score comes with time, or the quickest wins over nobody would pay best. It is
  // the time between the matches' ends: those that had to wait for a connection all arrive at once.
  // What an older game has kept doesn't say when that was.
  const std::int64_t ended = request.now - std::llround(SecondsSinceEnd(request));
  const bool isDated = form.Has("secondsAgo") || !form.Flag("resent");
  const auto shareSince = [&](std::int64_t& last) {
    if (!isDated) return 1.f;
    const double since = std::fabs(static_cast<double>(ended - std::exchange(last, ended)));
    return static_cast<float>(std::min(1., since / std::max(1.f, rules.plausible.secondsForFullPay)));
  };
  const float shareOfBonus = won ? shareSince(request.account->lastWin) : 1;
  const float shareOfBase = shareSince(request.account->lastResult);
  // Whatever a late result says of its end, nobody wins more often than there was time for.
  const double shareOfWin = std::min(1., unreported / std::max(1.f, rules.plausible.minSecondsInMatch));
  const double bonus = won ? rules.plausible.winBonus * shareOfWin : 0,
               mostScore = seconds * rules.plausible.maxScorePerSecond;
  const int score =
      static_cast<int>(std::max(0., form.Number("score", 0, mostScore + bonus) - bonus * (1 - shareOfBonus)));

  info.xp += std::llrint(score * BoostOf(request, seconds));
  AddClassScores(info, form.Text("classScores"), score);
  request.KeepHighestStreak();
  if (!isOffline || form.Flag("replacesonline")) AddFigures(info, form, seconds);
  if (counts) {
    const bool isNewcomer = !wasPractice && info.matchesWon + info.matchesLost < rules.credits.firstMatches;
    if (isDecided) AddTo(won ? info.matchesWon : info.matchesLost, 1);
    request.account->Pay(0, CreditsFor(score, isOffline, isNewcomer, shareOfBase, rules.credits));
    const bool isRanked = !isOffline && form.Number("rankedTier", -1, 0) >= 0;
    if (isRanked) info.rankedPoints += RankedChange(form, info.rankedPoints, rules.ranked);
  }
  request.storage.Write("matches", {request.now, request.account->name, form.Summary()});
  return Success;
}

static std::string GetRankLeaderboard(Request& request) {
  std::string reply;
  for (const Database::Row& row :
       request.storage.database.Run("SELECT name, rankedPoints FROM accounts WHERE rankedPoints > 0 AND "
                                    "record ->> '$.info.banReason' = '' "
                                    "ORDER BY rankedPoints DESC, xp DESC LIMIT 20"))
    reply += Text(row.Text(0), ",", row.Real(1), ";");
  return reply;
}

static const bool matchesAreEntered = Endpoint::Enter({
    {"match_finished.php", MatchFinished, LoggedIn},
    {"get_rank_leaderboard.php", GetRankLeaderboard},
});

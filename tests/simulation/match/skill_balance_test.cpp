// LABELS real_time
#include "backend/account/rank_tables.h"
#include "refereed.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

TEST_CASE(
    "two veterans against two beginners are mixed, unless one side has nearly won, and the moved are told") {
  TestClients().Run(4, [](TestClient& me) {
    EnterMatch(me);
    MatchNews heard;
    Player& own = *Player::LocalPlayer;
    me.Await([] { return Team(NoTeam).empty(); });
    const int before = own.team;
    // Only those on the human side get a veteran's experience, so the match begins with two
    // veterans against two beginners.
    if (before == HumanTeam) own.Publish({{"xp", RankTables::XPForRank(40)}});
    me.Await(
        [] { return std::ranges::all_of(Team(HumanTeam), [](Player* robot) { return robot->xp > 0; }); });
    me.Hurry();
    me.Await(MatchManager::MatchInProgress);
    me.Meet();
    if (me.number == 0) {
      // One point short of the goal: too late in the match to mix the sides.
      Match().AddPoints(HumanTeam, static_cast<float>(RoomState::Current().PointsToWin - 1));
      GameSettings::General().timeBetweenSkillBalance = 0.1f;
      GameSettings::General().skillBalanceCooldown = 0;
    }
    // Long enough for about ten attempts at balancing, none of which may move anyone.
    me.Run(1);
    CHECK(own.team == before);
    me.Meet();
    // Without the lead, the same settings must now lead to a swap.
    if (me.number == 0) RoomState::Set(&RoomState::TeamZeroKills, 0);
    me.Await([] {
      // Mixed means two robots on each side, exactly one of them without experience.
      return std::ranges::all_of(std::array{HumanTeam, AlienTeam}, [](int team) {
        return Team(team).size() == 2 && std::ranges::count(Team(team), 0, &Player::xp) == 1;
      });
    });
    me.Run(.5f);
    // Holds in both directions: the moved have been told, and those who stayed have heard nothing.
    CHECK(heard.Said("You were moved teams") == (own.team != before));
    me.Meet();
  });
}

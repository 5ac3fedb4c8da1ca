// LABELS real_time
#include "chat/player_chat.h"
#include "room/players.h"

#include <doctest/doctest.h>

#include "backend/account/account_state.h"
#include "network/rooms/network_view.h"
#include "robot/player.h"
#include "support/local_backend.h"
#include "support/test_match.h"

static void Say(const Player& robot, const std::string& line, bool teamChat = false) {
  robot.Object().Find<PlayerChat>()->SendChatMessage(line, robot.IsBot(), teamChat);
}

TEST_CASE("chat lines arrive as they were written, but cut, and a team's stay within it") {
  OfflineMatch game({.gamemode = Gamemode::TeamDeathmatch, .bots = 2});
  Player &own = *Player::LocalPlayer, &friendly = *Players::Find(2), &enemy = *Players::Find(3);
  // Own and friendly robot share a team and the enemy has the other, which decides below who gets
  // a team line.
  for (Player* robot : Players::All()) robot->PublishTeam(robot == &enemy ? AlienTeam : HumanTeam);
  game.Run(0.1f);
  std::vector<std::string> lines;
  PlayerChat::chatted.Subscribe(own, [&](const ChatMessage& message) { lines.push_back(message.text); });
  Say(enemy, "love you <3 all >:)");
  Say(enemy, "go left", true);
  Say(friendly, "go right", true);
  // In UTF-8 each "ä" takes two bytes, so a cut at 500 bytes would split the first one. The line
  // has to end before it, not with half a letter.
  Say(own, std::string(499, 'a') + "ää");
  // The enemy's "go left" is missing, as it was for his team only.
  CHECK(lines == std::vector<std::string>{"love you <3 all >:)", "go right", std::string(499, 'a')});
}

TEST_CASE("who has been pardoned is heard again, without leaving the match") {
  OfflineMatch game;
  const LocalBackend backend;
  // The mute is known only on this side. Sending a line leads to a question to the backend, whose
  // answer clears it.
  AccountState::Current().currentPunishment = "mute";
  Say(*Player::LocalPlayer, "Can you read me?");
  game.AwaitAnswers();
  CHECK(AccountState::Current().currentPunishment.empty());
}

TEST_CASE("three players chat: all read all, a team its own lines, and nobody the muted or a flood") {
  // Each client runs this same body, and its number picks what it says; the Meet calls keep the
  // steps in order.
  TestClients().Run(3, [](TestClient& me) {
    Player& own = EnterMatchAlive(me, {.gamemode = Gamemode::TeamDeathmatch});
    std::vector<std::string> lines;
    PlayerChat::chatted.Subscribe(own, [&](const ChatMessage& message) { lines.push_back(message.text); });
    const bool isWithFirst = own.SameTeamAs(*Players::Find(1));
    me.Meet();
    if (me.number == 0) {
      Say(own, "to all");
      Say(own, "to my side", true);
    }
    me.Meet();
    if (me.number == 1) {
      AccountState::Current().currentPunishment = "mute";
      Say(own, "unheard");
    }
    // Calls the remote procedure directly, past SendChatMessage, so that the limit has to hold for
    // the receivers.
    if (me.number == 2)
      for (int line = 0; line < 30; line++)
        own.view->Call<&PlayerChat::RpcSentChatMessage>(To::All, "spam", false, false);
    me.Meet();
    me.Run(0.3f);
    CHECK(std::ranges::count(lines, "to all") == 1);
    CHECK(std::ranges::count(lines, "to my side") == isWithFirst);
    // The muted player still sees the own line, and the others get nothing.
    CHECK(std::ranges::count(lines, "unheard") == (me.number == 1));
    CHECK(std::ranges::count(lines, "spam") > 0);
    // At least one and at most seven of the thirty lines get through.
    CHECK(std::ranges::count(lines, "spam") < 8);
  });
}

/*
 * Types chat lines as the local player and compares all they lead to with one expected string.
 * Typist starts an offline match, gathers notices and chat lines, and answers web requests itself,
 * so that requests and replies join the same record in the order they happen. Type clears the
 * record, handles a line and waits for the answers, so a result holds only what its own line
 * caused.
 */
#include "chat/chat_commands.h"
#include "room/players.h"

#include <doctest/doctest.h>

#include "backend/account/account_state.h"
#include "backend/offers.h"
#include "base/text.h"
#include "chat/player_chat.h"
#include "core/notices.h"
#include "effects/particle_systems_manager.h"
#include "input/pilot.h"
#include "network/web/web.h"
#include "robot/player.h"
#include "room/room_state.h"
#include "support/test_match.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

namespace {
// What a line leads to: "what is said|the backend's endpoint?what was sent".
struct Typist : OfflineMatch {
  std::string said;
  Typist() : OfflineMatch({.bots = 1}) {
    const auto note = [this](const std::string& line) { said += line + "|"; };
    Notices::chatLine.Subscribe(*Player::LocalPlayer, note);
    PlayerChat::chatted.Subscribe(*Player::LocalPlayer,
                                  [note](const ChatMessage& message) { note(message.text); });
    Web::standIn = [this](const WebRequest& request) {
      const std::string endpoint = request.address.substr(request.address.rfind('/') + 1);
      // Only the end of the address is kept. A request fills one of the two fields, so muting Bolt
      // gives "punish_player.php?Bolt", and the reply "answered|" follows as a notice.
      said += Text(endpoint, "?", request.Field("punishedusername"), request.Field("idea"));
      return WebAnswer{"answered", "", 200};
    };
    AccountState::Current().loggedInUsername = "Ada";
    Player::LocalPlayer->username = "ada";
  }
  // The quality is static and "/ps" changes it, so it would otherwise last beyond the case.
  ~Typist() { ParticleSystemsManager::ParticleQuality = 10; }

  std::string Type(const std::string& line) {
    said.clear();
    ChatCommands::HandleChatCommands(line);
    AwaitAnswers();
    return said;
  }
};
}  // namespace

TEST_CASE_FIXTURE(Typist, "a typed line does what it orders, and nothing without the right to it") {
  Player& other = *Players::Find(2);
  other.username = "Bolt";
  // The tag is only in the profile name. A search for "tag" therefore mutes nobody, but the answer
  // tells which username belongs to it.
  other.profileName = "[TAG]Bolt";
  Offers::Current().record.announcementCommand = "idea";
  const struct {
    std::string typed, answer;
  } rows[] = {{"good fight", ""},
              {"/mute bo", "punish_player.php?Boltanswered|"},
              {"/MUTE Bolt", "punish_player.php?Boltanswered|"},
              {"/mute ", "No player \"\" was found.|"},
              {"/mute tag", "No player \"tag\" was found.\nUsername of \"[TAG]Bolt\": Bolt|"},
              {"/idea More cannons", "submit_idea.php?More cannonsanswered|"},
              {"/Idea More cannons", ""},
              {"/ps 3", "Quality set to 3|"},
              {"/ps much", ""},
              {"/ra", ""}};
  for (const auto& row : rows) {
    CAPTURE(row.typed);
    CHECK(Type(row.typed) == row.answer);
  }
  // Still the 3 from "/ps 3": the later "/ps much" holds no number and changed nothing.
  CHECK(ParticleSystemsManager::ParticleQuality == 3);
  // Now two names begin with "Bolt", and the line must reach the one who bears exactly that name.
  Player::LocalPlayer->username = "Bolt92";
  CHECK_MESSAGE(Type("/mute Bolt") == "punish_player.php?Boltanswered|", "Bolt92 has done nothing");
  CHECK(Type("/rd").find("redownloading|") != std::string::npos);
  CHECK(Type("/gcs").find("get_control_settings.php") != std::string::npos);

  // The right goes with the account's name: the robot is called "Bolt92" by now, and only the
  // login is still "Ada".
  GameSettings::General().privilegedAccountNames = {"Ada"};
  CHECK(Type("/ra").find("sent|") != std::string::npos);
  CHECK_MESSAGE(Type("/ra").find("too early") == 0, "every game would ignore it");
  Offers::Current().record.announcementCommand.clear();
  CHECK_MESSAGE(Type("/anything") == "", "without its word, no line is an idea");
}

TEST_CASE_FIXTURE(Typist, "lines slow the time down and keep the gun firing") {
  Type("/ts 0.5");
  CHECK(RoomState::Current().TimeScale == 0.5f);
  Type("/ts fast");
  // A word that is no number leaves the scale as it was instead of making it 0.
  CHECK(RoomState::Current().TimeScale == 0.5f);
  Type("/TS 1");
  CHECK(RoomState::Current().TimeScale == 1);
  // Without the slash it is another order, which switches steady fire on and, typed again in
  // either case, off.
  Type("ts");
  CHECK(Pilot::Current().shootingToggled);
  Type("TS");
  CHECK(!Pilot::Current().shootingToggled);
}

TEST_CASE_FIXTURE(Typist, "an idea that does not arrive is not lost in silence") {
  Offers::Current().record.announcementCommand = "idea";
  // Replaces the handler of the fixture, so the request itself isn't recorded and only the notice
  // of the failure remains.
  Web::standIn = [](const WebRequest&) { return WebAnswer{.error = "No route"}; };
  CHECK(Type("/idea More cannons") == "No connection to the server.|");
}

// From the menu into matches against bots.
#include <doctest/doctest.h>

#include "base/store.h"
#include "bots/offline_player.h"
#include "camera/car_smooth_follow.h"
#include "core/session.h"
#include "core/ui_settings.h"
#include "picture/camera.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"
#include "support/full_menu.h"
#include "support/test_garage.h"
#include "widgets/controls/choice.h"

namespace {
// Waits up to 5 seconds for the map, then 2 more so that the robots are there to be counted.
// Robots that are dead at that moment are left out, and so is the player's own. The pointers lead
// into the running match and are of use only while its robots exist.
std::vector<const OfflinePlayer*> BotsOn(EmptyGame& game, const std::string& map) {
  REQUIRE(game.RunUntil([&] { return BareMenu::IsOnMap(map); }, 5));
  game.Run(2);
  std::vector<const OfflinePlayer*> bots;
  for (const Player* robot : Players::All())
    if (robot->IsAlive() && !robot->isMine) bots.push_back(robot->Object().Find<OfflinePlayer>());
  return bots;
}

// Turns the text of an option into its index, since that is what the control takes. The option
// must be spelt as in the list: a text that isn't found would give the index just past the last
// one.
void Choose(std::string_view path, std::string_view option) {
  Choice& choice = WidgetAt<Choice>(path);
  choice.Set(int(std::ranges::find(choice.options, option) - choice.options.begin()));
}
}  // namespace

TEST_CASE("Play gives a newcomer two matches against seven easy bots, each on its own map") {
  TestGame game;
  OpenMainMenu(game);
  for (const std::string map : {"NEWMARS", "MarsBase"}) {
    CAPTURE(map);
    Click("Ways/Play");
    const auto bots = BotsOn(game, map);
    CHECK(bots.size() == 7);
    for (const OfflinePlayer* bot : bots) CHECK(bot->attributes.difficulty == Difficulty::Easy);
    SpawnIn(game);
    // Cuts the match down to its last half second, so the way back to the menu comes by the
    // ordinary end of a match.
    RoomState::Set(&RoomState::TimeRemaining, 0.5f);
    REQUIRE(game.RunUntil(BareMenu::IsShown, 20));
    game.AwaitAnswers();
    game.Run(0.5f);
    CHECK(Camera::Main() == CarSmoothFollow::Instance->Object().Find<Camera>());
  }
  // After the two first matches, a practice match can be started, and starting it ends the
  // newcomer's state.
  Click("Modes/Practice");
  Click("Frame/Start");
  CHECK_FALSE(Session::Current().inFirstOfflineGames);
}

TEST_CASE("practice has the chosen map, mode, number and difficulty, and each side its chosen kind") {
  TestGame game;
  // Two games played is where the first test leaves a newcomer, so this one begins with the
  // practice page open to it.
  SealedStore().Write("FirstOfflineGamesPlayed", 2);
  OpenMainMenu(game);
  Click("Modes/Practice");
  Choose("All/Map", "The Rift");
  Choose("OFFLINE_GAMEMODE", "Team Deathmatch");
  Choose("BOT_DIFFICULTY", "Hard");
  // A press at 99.5% of the track stands for the highest number, which the count of 19 bots below
  // confirms.
  ClickAt(PixelOf("BOT_COUNT/Control/Track", {0.995f, 0.5f}));
  // The digit is the side. Side 0 loses rotors and wheels and keeps legs, side 1 loses legs and
  // wheels and keeps rotors, which is what the last check expects of each bot.
  for (const std::string off : {"HELI_0", "WHEELS_0", "LEGS_1", "WHEELS_1"})
    Click("BOTS_" + off + "/Control");
  Click("Frame/Start");

  const auto bots = BotsOn(game, "Rift");
  CHECK(bots.size() == 19);
  CHECK(RoomState::Current().Gamemode == Gamemode::TeamDeathmatch);
  for (const OfflinePlayer* bot : bots) {
    CHECK(bot->attributes.difficulty == Difficulty::Hard);
    CHECK((bot->player->team == HumanTeam ? bot->player->HasLegs() : bot->player->HasRotor()));
  }
}

TEST_CASE("A robot is tested as it stands in the garage, at once and on its side, and leads back there") {
  TestGame game;
  LoadGarage(game);
  SealedStore().Write("FirstOfflineGamesPlayed", 2);
  OpenMainMenu(game);
  Click("Safe/Garage");
  Click("Sides/Alien");
  game.Run(0.1f);
  // The wheel acts on what lies under the pointer, so the pointer goes to the row of bodies first.
  // The second that follows lets the row come to rest, and only then is the name of the body read.
  PointAt(PixelOf("Overview/Bodies"));
  FeedFrame({{.kind = InputEvent::MouseWheel, .moved = {0, -1}}});
  game.Run(1);
  const std::string body = Worn(CustomizationType::Body);
  UISettings::Set("OFFLINE_GAMEMODE", 7);  // in a battle royale it would start without its parts
  Click("Tools/Test");
  REQUIRE(game.RunUntil([] { return Player::LocalPlayer && Player::LocalPlayer->IsAlive(); }, 5));
  CHECK(Player::LocalPlayer->team == AlienTeam);
  CHECK(NameIn(*Player::LocalPlayer, CustomizationType::Body) == body);
  NetworkManager::LeaveToMainMenu();
  REQUIRE(game.RunUntil(BareMenu::IsShown, 5));
  game.Run(0.1f);
  // The garage's own button is on the screen again, so the way back from the test led there and
  // not just to the menu.
  CHECK(IsOnScreen("Tools/Test"));
}

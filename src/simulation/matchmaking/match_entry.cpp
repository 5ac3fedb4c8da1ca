// Becoming part of a room's match, and leaving it.
#include "backend/account/account_manager.h"
#include "backend/account/account_requests.h"
#include "backend/analytics/tavik_analytics.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/random.h"
#include "catalogue/saved_loadout.h"
#include "core/colors.h"
#include "core/notices.h"
#include "core/screen_state.h"
#include "core/session.h"
#include "device/device.h"
#include "device/input.h"
#include "device/partners.h"
#include "input/pilot.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "match/modes/match_mode.h"
#include "match/team_choice.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/room_client.h"
#include "objects/scene.h"
#include "picture/display.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_rights.h"
#include "room/room_state.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"
#include "widgets/text/letters.h"

// After the map has loaded. Each step gives the one before it time to reach the others.
constexpr float SecondsToMessages = 0.5f, SecondsToRobot = 1, SecondsToPreparation = 1.3f;
constexpr float SecondsToMessagesOnNextMap = 1.5f, SecondsOfSilence = 2;
constexpr float ProgressWithMessages = 0.9f;
constexpr int FramesUnderLoadingScreen = 3;  // for the camera to find its place
constexpr double LongestDrop = 3;            // after which whoever is still without a robot sees the map
constexpr float AnnouncementDelay = 2;       // until the newcomer has a name and a robot, on most machines
constexpr Vector3 AboveSpawnPoint{0, 4, 0};
constexpr const char* OtherVersionFound = "The room that was found has another version of the game.";

void NetworkManager::JoinedRoom() {
  const RoomState& room = RoomState::Current();
  const bool isOnItsMap =
      !sceneSwitch.IsRunning() && !Scenes::IsLoading() && Scenes::Active().name == room.Map;
  // Whoever has created a room has settled its rights, and with lax ones a peer could do anything here.
  const bool isOfThisVersion =
      room.Version == MultiplayerVersion && RoomClient::Current()->rights == MatchRights();
  if (!RoomClient::Current()->isOpen || !IsPlayableMap(room.Map) || !isOfThisVersion) {
    Log::Warning("the room is closed, or made for another version of the game");
    RoomClient::Leave();
    if (visit.stage != Visit::Stage::Search)
      return GiveUp(isOfThisVersion ? "Joining room failed! " : OtherVersionFound);
    if (!isOfThisVersion) visit.news = OtherVersionFound;
    PassOver(isOfThisVersion ? Flaw::Closed : Flaw::OtherVersion);
    return;  // the search goes on once it has left
  }
  Log::Info("joined a room of ", RoomClient::Members().size(), " on ", room.Map);
  Notices::statusLine.Raise(RoomClient::IsOffline() && replacesOnlineMatch
                                ? "Nobody else is here. Loading a match against bots..."
                                : "Joined room! Loading...");
  AccountRequests::RefreshPunishment();
  visit.stage = Visit::Stage::Inside;
  visit.room = RoomClient::Current()->name;
  entry = isOnItsMap ? EnterMatch() : LoadMapOfRoom();
}

Routine NetworkManager::LoadMapOfRoom() {
  if (LacksCompany()) {
    // Others who searched at the same moment have found no room either.
    constexpr float LongestLook = 1;
    RoomClient::RequestList();
    const double latest = Clock::Unscaled() + LongestLook;
    co_await Until([=] { return !RoomClient::Rooms().empty() || Clock::Unscaled() > latest; });
    if (!RoomClient::InRoom()) co_return;
  }
  RoomClient::Pause();
  LoadUpAndGetReadyGameToJoin(RoomState::Current().Map, RoomState::Current().HardcoreMode);
}

// Health, score and the like are the master's to write; until it does, they read as 0.
static Properties FirstProperties(const std::string& testVersion) {
  const AccountInfo& account = AccountManager::Info();
  const int chosen = SavedLoadout::ChosenTeam();
  return {{"team", Gamemodes::TwoTeams() ? NoTeam : chosen},
          {"respawnID", 0},
          {"xp", AccountManager::XP()},
          {"class_xp", ToValue(account.classXP)},
          {"matchWins", account.matchesWon},
          {"rankedPoints", account.rankedPoints},
          {"color", Colors::RGBToHex(SavedLoadout::PaintForTeam(chosen))},
          {"platform", Device::PlatformName()},
          {"testversion", testVersion}};
}

static bool DropsIn() {
  return MatchMode::Current().FindsParts() && MatchManager::MayComeIn();
}

Routine NetworkManager::EnterMatch() {
  const bool isDirect = !gameLoadingScreenShowing;  // with nothing to wait behind
  const bool bringsRobot = Player::LocalPlayer;
  framesCaptured = 0;
  totalFrameTime = afkTimer = 0;
  lifeLastTouched = -1;
  timeGameSceneLoaded = Clock::Now();
  if (!isDirect) After(SecondsOfSilence, &NetworkManager::ApplyVolume);
  ApplyVolume();

  RoomClient::SetMemberProperties(RoomClient::OwnId(), FirstProperties(TestVersion));
  if (MatchManager::Instance) MatchManager::Instance->RoomStuff();
  Pilot::Current().selectedPointID = -1;  // the last map's bases are gone
  enteredMatch.Raise();
  const bool isCampaign = Gamemodes::CurrentGamemode().cooperative;
  if (RoomClient::IsOffline() && !Session::Current().inTutorial &&
      (isCampaign || RoomClient::Members().size() == 1))
    SpawnBots(isCampaign ? -1 : BotCount);

  double due = Clock::Unscaled();
  const auto step = [&](float seconds) {
    if (!RoomClient::IsOffline())
      due = Clock::Unscaled();  // only with nobody to reach may a step make up for a slow one
    due += isDirect ? 0 : seconds;
    return UnscaledSeconds(due - Clock::Unscaled());
  };
  co_await step(SecondsToMessages);
  levelLoadingProgress = ProgressWithMessages;
  if (!bringsRobot) RoomClient::Resume();
  co_await step(SecondsToRobot - SecondsToMessages);
  if (!bringsRobot && !InstantiateLocalPlayer()) {
    PassOver(Flaw::Closed);
    if (visit.searchedFor)
      SearchElsewhere(visit.news);
    else
      failure = "Joining room failed! ", LeaveRoomSafe();
    co_return;
  }
  levelLoadingProgress = 1;
  co_await step(SecondsToPreparation - SecondsToRobot);
  PrepGame();
  Display::WarmUp();  // once more: only now is the camera set up as it will play
  for (int frame = 0; frame < FramesUnderLoadingScreen; frame++) co_await NextFrame();
  const bool dropsIn = DropsIn();
  ShowLoadingScreen(dropsIn && !isDirect);
  // Or whoever has looked for friends would wonder where they are.
  if (!visit.news.empty()) Notices::chatLine.Raise(Translate(std::exchange(visit.news, "")));
  if (bringsRobot) {
    co_await Seconds(timeGameSceneLoaded + SecondsToMessagesOnNextMap - Clock::Now());
    RoomClient::Resume();
  }
  if (!dropsIn) co_return;
  // Nothing is to be seen before the robot is there.
  const double latest = Clock::Unscaled() + LongestDrop;
  co_await Until(
      [&] { return !Player::LocalPlayer || Player::LocalPlayer->hasSpawned || Clock::Unscaled() > latest; });
  ShowLoadingScreen(false);
}

// Any will do: the master picks the real one when the robot comes in.
static const MatchPlaces::SpawnGroup* PlacesToWaitAt(const MatchPlaces& map) {
  for (const auto& bases : map.teamSpawns)
    if (!bases.empty()) return &bases.front();
  return map.ffaSpawns.empty() ? nullptr : &map.ffaSpawns;
}

bool NetworkManager::InstantiateLocalPlayer() {
  const MatchManager* match = MatchManager::Instance;
  const Room* room = RoomClient::Current();
  // The match may have ended on the way here.
  if (!room || !room->isOpen || (match && match->matchFinished)) return false;
  const MatchPlaces::SpawnGroup* places = match ? PlacesToWaitAt(*match) : nullptr;
  if (!places) {
    Log::Warning("the map ", Scenes::Active().name, " has no match, or no place for a robot");
    return false;
  }
  TimesLocalPlayerInstantiated++;
  timePlayerInstantiated = Clock::Now();
  const Pose& place = OneOf(*places);
  return NetworkView::Place("Player", {place.position + AboveSpawnPoint}) != nullptr;
}

// Whoever tests a robot has chosen it and its side in the garage.
static void ComeInAsChosen() {
  if (HasTeamChoice() && Player::LocalPlayer->team != SavedLoadout::ChosenTeam())
    Pilot::Current().TrySwitchTeams();
  Pilot::Current().RequestRespawnNoDelay();
}

void NetworkManager::PrepGame() {
  if (!Player::LocalPlayer) return;
  const Session& session = Session::Current();
  if (session.testsRobot) ComeInAsChosen();
  // A newcomer is set down among the lessons.
  const bool hasChoice = !session.inTutorial && !session.testsRobot;
  gamePrepared.Raise({
      .dropsIn = DropsIn(),
      .choosesTeam = hasChoice && HasTeamChoice(),
  });
  TavikAnalytics::AnalyticsTrackEvent(RoomClient::IsOffline() ? "mapPrepGameOffline" : "mapPrepGame");
}

Routine NetworkManager::ShowPlayerJoined(int member) {
  do {
    co_await Seconds(AnnouncementDelay);
    if (!RoomClient::FindMember(member) || !Player::LocalPlayer) co_return;
  } while (!Players::Find(member));  // a slow one still loads the map
  const std::string color = Colors::RGBToHex(GameSettings::Graphics().uiElementColors.front());
  const std::string name = StripTags(Players::Find(member)->profileName);
  Notices::chatLine.Raise(
      Text("<color=#", color, ">", Translate("[x] has joined the game.", WithTagsDefused(name)), "</color>"));
}

// Also whoever only reads lists, looks at the map or writes in the chat.
static bool IsSomebodyThere() {
  using enum InputEvent::Kind;
  return std::ranges::any_of(Input::Events(), [](const InputEvent& event) {
    return event.kind == KeyDown || event.kind == MouseMove || event.kind == MouseWheel ||
           event.kind == FingerDown || event.kind == FingerMove;
  });
}

// Who is out for the round can do nothing but watch, and who has come to lie in wait may do so. But whoever
// is away for good is brought in by each new round or battle royale, and would take somebody's place in all
// of them.
void NetworkManager::KickIfIdle() {
  const Player* robot = Player::LocalPlayer;
  const bool isAlive = robot && robot->IsAlive(), isSomebodyThere = IsSomebodyThere();
  if (isAlive && isSomebodyThere) lifeLastTouched = robot->respawnID;
  const bool isUntouched =
      isAlive && !Gamemodes::CurrentGamemode().canRespawn && lifeLastTouched != robot->respawnID;
  const bool isIdle = robot && !RoomClient::IsOffline() && !isSomebodyThere && (!isAlive || isUntouched);
  if (!isIdle)
    afkTimer = 0;
  else if (isAlive ? !MatchManager::Warmup() : MatchManager::MayComeIn())
    afkTimer += Clock::FrameTime();
  if (afkTimer < GameSettings::General().afkTime) return;
  Log::Info("Player AFK for too long! ", Fixed(afkTimer, 0), " kicked.");
  afkTimer = 0;
  failure = "You were away for too long.";
  LeaveRoomSafe();
}

void NetworkManager::NotAFK() {
  if (Instance) Instance->afkTimer = 0;
}

// A master that gives newcomers neither a side nor a life would keep everybody whom a search leads there. One
// that only hangs has lost its role before the patience ends, and the next one sees to them. Whoever has met
// one such room must expect more of them.
void NetworkManager::LeaveTrap() {
  constexpr float FirstPatience = 12, LaterPatience = 10;
  const Player* robot = Player::LocalPlayer;
  const ScreenState& screens = ScreenState::Current();
  if (gameLoadingScreenShowing || !MatchManager::MayComeIn()) timeLastShutOut = Clock::Now();
  const bool hasAsked = Pilot::Current().timeLastRequestRespawn > timeLastShutOut;
  // Who deploys from the garage sees it until the robot is there, and who tinkers in it has time.
  const bool awaitsSide = robot && robot->team == NoTeam && !screens.garageVisible;
  const bool isMastersTurn = robot && robot->respawnID == 0 && (awaitsSide || hasAsked) && !screens.paused;
  secondsInVain = isMastersTurn ? secondsInVain + Clock::FrameTime() : 0;
  const bool isWarned =
      std::ranges::any_of(refusals, [](const auto& room) { return room.second.flaw == Flaw::Trap; });
  if (secondsInVain < (isWarned ? LaterPatience : FirstPatience)) return;
  if (!visit.searchedFor || !RoomClient::InRoom()) return;
  Log::Warning("the master lets nobody play");
  PassOver(Flaw::Trap);
  SearchElsewhere("The last room let nobody play, so the game looked for another.");
}

// Who loses the line may soon be back, and still win or lose the same match.
void NetworkManager::BookUnfinishedMatch(MatchOutcome outcome) {
  const bool isBooked = outcome == MatchOutcome::Undecided || !MatchManager::InRankedGame();
  if (isBooked && RoomClient::InRoom() && MatchManager::MatchInProgress())
    MatchManager::GetMatchFinishedPoints(outcome);
}

void NetworkManager::LeaveRoomSafe() {
  constexpr float LongestUsualWait = 5;
  if (Instance && Instance->secondsInVain > LongestUsualWait) Instance->PassOver(Flaw::Closed);
  BookUnfinishedMatch(MatchOutcome::Lost);
  RoomClient::Leave();
}

void NetworkManager::LeaveToMainMenu() {
  if (!Session::Current().inTutorial) LeaveRoomSafe();
}

void NetworkManager::LeftRoom() {
  if (visit.stage == Visit::Stage::Inside) visit = {};
  Portal::GameplayStop();
  ReturnToMenu();
  TryJoinRoom();
}

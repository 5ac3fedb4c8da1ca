#include "hud/hud.h"

#include "base/clock.h"
#include "camera/car_smooth_follow.h"
#include "camera/free_spectator.h"
#include "core/screen_state.h"
#include "core/ui_settings.h"
#include "hud/hud_look.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "matchmaking/network_manager.h"
#include "menus/garage/customize_screen.h"
#include "objects/component_entry.h"
#include "objects/per_game.h"
#include "objects/template.h"
#include "picture/display.h"
#include "robot/player.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"
#include "tutorial/tutorial.h"
#include "widgets/canvas.h"
#include "widgets/panel_motion.h"

namespace {
constexpr float KilledBeyondDelay = 0.4f, VehicleFadeSeconds = 0.5f;

struct Placing {
  bool isWantedUnseen = false;
};
}  // namespace

// Spares a match that nobody watches, such as a server's, the whole of the HUD.
class HUDMount : public Component {
  MEMBERS(HUDMount);
  FIELD(std::string, layout);

 private:
  void Created() override {
    if (Display::IsOpen() || PerGame<Placing>().isWantedUnseen)
      Assets::Find<Template>(layout)->PlaceUnder(Object());
  }
};
COMPONENT(HUDMount);
COMPONENT(HUD);

float LastDeath::SecondsAgo() const {
  return Clock::Since(time);
}

void HUD::PlaceEvenUnseen() {
  PerGame<Placing>().isWantedUnseen = true;
}

float HUD::SecondsOnStage() const {
  return Clock::Since(timeStageBegan);
}

void HUD::Created() {
  Instance = *this;
  Pilot::Current().firstPersonMode = firstPersonMode;
  Pilot::Current().shootingToggled = false;
  ScreenState::Current().whiteGlowSize = whiteGlowSize;
  NetworkManager::gamePrepared.Subscribe(*this, &HUD::GamePrepared);
  Player::died.Subscribe(*this, &HUD::Died);
  Player::respawned.Subscribe(*this, &HUD::Respawned);
  Player::spawnScreenWanted.Subscribe(*this, [this] {
    CarSmoothFollow::Provide().StopWatching();
    lastDeath = {};
  });
}

void HUD::Destroyed() {
  if (Instance && Instance != this) return;
  ScreenState& screens = ScreenState::Current();
  screens.spawnScreenVisible = screens.awaitsRobot = screens.matchEndVisible = screens.paused =
      screens.wantsCursor = screens.arrangingHud = screens.roundStartOrEndMusicPlaying =
          screens.matchEndingMusicPlaying = false;
  Theme::UseAccents("");
}

void HUD::GamePrepared(const MatchOpening& opening) {
  isPrepared = true;
  dropsIn = opening.dropsIn;
  choosesTeam = opening.choosesTeam;
  while (Display::IsOpen() && laterPictures.DrawNext()) continue;
}

void HUD::Died(const Death& death) {
  if (&death.victim != Player::LocalPlayer) return;
  lastDeath = {death.killer, death.weaponType, Clock::Now(),
               death.victim.respawnDelayTime + KilledBeyondDelay};
}

void HUD::Respawned(Player& robot) {
  if (&robot != Player::LocalPlayer) return;
  choosesTeam = wantsScores = false;
  lastDeath = {};
  classLevelOnSpawn = ProjectedClassLevel(robot);
  if (!GameSettings::Graphics().fadeFromBlackOnSpawn) return;
  fadeFromBlack->SetActive(true);
  fadeFromBlack->Find<PanelMotion>()->Play("FadeOut");
}

void HUD::LateUpdate() {
  if (!isPrepared && Display::IsOpen()) laterPictures.DrawNext();  // while the loading screen covers it
  if (const HUDStage next = StageOf(Facts()); next != stage) Enter(next);
  FollowTeam();
  ShowScreens();
  ShowLayers();
}

StageFacts HUD::Facts() const {
  const Player* robot = Player::LocalPlayer;
  const bool mayComeIn = MatchManager::MayComeIn();
  return {
      // Before the first drop from the sky there is no time for the garage.
      .hasRobot = robot && isPrepared && !(dropsIn && mayComeIn && !robot->hasSpawned),
      .isAlive = robot && robot->IsAlive(),
      .hasJustDied = lastDeath.SecondsLeft() > 0,
      .mayComeIn = mayComeIn,
      .isMatchOver = MatchManager::Instance && MatchManager::Instance->matchFinished,
      .choseToWatch = CarSmoothFollow::Instance && CarSmoothFollow::Instance->isSpectator,
      .fliesCamera = FreeSpectator::Spectating(),
  };
}

void HUD::Enter(HUDStage next) {
  const HUDStage before = std::exchange(stage, next);
  timeStageBegan = Clock::Now();
  CarSmoothFollow& view = CarSmoothFollow::Provide();
  // The camera outlasts the map, and the next one begins on the spawn screen.
  if (next == HUDStage::MatchOver) {
    wantsScores = false;  // they would hide who has won, and so would the pause
    SetPaused(false);
    view.StopWatching();
    // Who is out also sees who has won, whomever they watched. To their own killer the view flies anyway.
    const Player* robot = Player::LocalPlayer;
    Player* winner = MatchManager::Instance->result.winnerPlayer;
    const bool isOut = robot && !robot->IsAlive() && winner != view.killerPlayer;
    if (winner && winner->IsAlive() && (view.spectatingPlayer || isOut)) view.spectatingPlayer = winner;
  } else {
    view.spectatingPlayer = nullptr;
  }
  if (before == HUDStage::ChoosingSpawn) LeaveSpawnScreen();
  wantsGarage = next == HUDStage::ChoosingSpawn;
  if (!wantsGarage) return;
  // It may still be on its way out.
  spawnScreen->Object().SetActive(false);
  spawnScreen->Object().SetActive(true);
}

// One that the garage has covered must not show up on its way out.
void HUD::LeaveSpawnScreen() {
  if (matchLayers->IsEnabled())
    spawnScreen->Play("MoveAway");
  else
    spawnScreen->Object().SetActive(false);
}

// The spawn screen does so until it has faded.
bool HUD::IsFightCovered() const {
  return ScreenState::Current().CoversMatch() || ShowsScores() || spawnScreen->Object().IsActive();
}

void HUD::ShowLayers() {
  using enum HUDStage;
  const ScreenState& screens = ScreenState::Current();
  const bool arranges = screens.arrangingHud;  // every part must be there to be moved
  const bool isWanted = !UISettings::Current().hudDisabled || arranges;
  const bool isViewFree = (!IsFightCovered() || arranges) && stage != Waiting;
  matchLayers->SetEnabled(!screens.garageVisible);
  worldLayer->SetEnabled(isWanted && isViewFree && stage != MatchOver);
  vehicleLayer->SetEnabled(isViewFree && (stage == Driving || arranges));
  screensLayer->SetEnabled(!screens.paused);
  statusLayer->SetEnabled(isWanted && !choosesTeam && !screens.matchEndVisible && stage != Waiting);
  // A HUD that the player has hidden only fades, so that a finger still finds the gun's button.
  const float shown = stage == Driving && isWanted ? 1 : 0;
  vehicleFade->alpha =
      arranges ? 1 : Toward(vehicleFade->alpha, shown, Clock::UnscaledFrameTime() / VehicleFadeSeconds);
}

void HUD::FollowTeam() {
  if (stage == HUDStage::Waiting) return;  // the loading screen would change its colour
  if (std::exchange(accentTeam, OwnTeam()) != OwnTeam())
    Theme::UseAccents(OwnTeam() == AlienTeam ? "alien" : "human");
}

void HUD::ShowScreens() {
  using enum HUDStage;
  ScreenState& screens = ScreenState::Current();
  if (stage == Driving || stage == FreeCamera || stage == MatchOver) choosesTeam = false;
  // The garage comes up by itself over scores that a killed player has switched on, and leads into the fight.
  if (screens.matchEndVisible || screens.paused || screens.garageVisible || choosesTeam) wantsScores = false;
  chooseTeamOverlay->SetActive(choosesTeam);
  killedScreen->SetActive(stage == Killed);
  spectatingScreen->SetActive(stage == Spectating);
  freeCameraNote->SetActive(stage == FreeCamera && !UISettings::Current().hudDisabled);
  scoreboard->SetActive(wantsScores);
  matchEndScreen->SetActive(stage == MatchOver);
  pauseScreen->SetActive(screens.paused && !screens.arrangingHud);
  blackFade->SetActive(IsBlack());
  screens.spawnScreenVisible = stage == ChoosingSpawn && !screens.paused;
  screens.awaitsRobot = stage == Killed || stage == ChoosingSpawn;
  // What to come in with is chosen before where.
  if (wantsGarage && !choosesTeam && !screens.paused) {
    wantsGarage = false;
    if (CustomizeScreen::IsInGame()) CustomizeScreen::SetVisible(true);
  }
  screens.wantsCursor = choosesTeam || wantsScores || stage == Spectating || Tutorial::NeedsCursor();
}

// Where the mode hides the killer, and while the wreck gives way to the spawn screen.
bool HUD::IsBlack() const {
  constexpr float FadeSeconds = 0.4f, WreckSeconds = 1;
  if (ScreenState::Current().paused) return false;  // the view lives on behind it
  if (stage == HUDStage::ChoosingSpawn) return SecondsOnStage() < FadeSeconds;
  if (stage != HUDStage::Killed) return false;
  return (!Gamemodes::CurrentGamemode().showKillerOnDeath && lastDeath.SecondsAgo() > WreckSeconds) ||
         (MatchManager::MayComeIn() && lastDeath.SecondsLeft() < FadeSeconds);
}

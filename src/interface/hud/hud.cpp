#include "hud/hud.h"

#include "base/clock.h"
#include "core/screen_state.h"
#include "core/ui_settings.h"
#include "match/match_manager.h"
#include "matchmaking/network_manager.h"
#include "objects/component_entry.h"
#include "objects/per_game.h"
#include "objects/template.h"
#include "picture/display.h"
#include "player/player.h"
#include "tuning/gamemodes.h"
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
  return Clock::Now() - time;
}

void HUD::PlaceEvenUnseen() {
  PerGame<Placing>().isWantedUnseen = true;
}

void HUD::Created() {
  Instance = *this;
  NetworkManager::gamePrepared.Tell(*this, &HUD::GamePrepared);
  Player::died.Tell(*this, &HUD::Died);
  Player::respawned.Tell(*this, &HUD::Respawned);
  Player::spawnScreenWanted.Tell(*this, [this] { isCalledToSpawn = true; });
}

void HUD::Destroyed() {
  if (Instance && Instance != this) return;
  ScreenState& screens = ScreenState::Current();
  screens.spawnScreenVisible = screens.matchEndVisible = screens.paused = screens.wantsCursor = false;
  Theme::UseAccents("");
}

void HUD::GamePrepared(const MatchOpening& opening) {
  isPrepared = true;
  isCalledToSpawn = opening.choosesSpawn;
  choosesTeam = opening.choosesTeam;
}

void HUD::Died(const Death& death) {
  if (&death.victim != Player::LocalPlayer) return;
  lastDeath = {death.killer, death.weaponType, Clock::Now(),
               death.victim.respawnDelayTime + KilledBeyondDelay};
}

void HUD::Respawned(Player& robot) {
  if (&robot != Player::LocalPlayer) return;
  isCalledToSpawn = choosesTeam = false;
  lastDeath = {};
}

void HUD::LateUpdate() {
  ReadKeys();
  if (const HUDStage next = StageOf(Facts()); next != stage) Enter(next);
  ShowLayers();
  ShowScreens();
}

StageFacts HUD::Facts() const {
  const Player* robot = Player::LocalPlayer;
  return {
      .hasRobot = robot && isPrepared,
      .isAlive = robot && robot->IsAlive(),
      .hasJustDied = lastDeath.SecondsLeft() > 0,
      .isCalledToSpawn = isCalledToSpawn,
      .mayRespawn = Gamemodes::CurrentGamemode().canRespawn || MatchManager::Warmup(),
      .isRoundOn = MatchManager::MatchInProgress(),
      .isMatchOver = MatchManager::Instance && MatchManager::Instance->matchFinished,
  };
}

void HUD::Enter(HUDStage next) {
  const HUDStage before = std::exchange(stage, next);
  if (before == HUDStage::ChoosingSpawn) spawnScreen->Play("MoveAway");
  if (next != HUDStage::ChoosingSpawn) return;
  // It may still be on its way out.
  spawnScreen->Object().SetActive(false);
  spawnScreen->Object().SetActive(true);
}

void HUD::ShowLayers() {
  using enum HUDStage;
  const ScreenState& screens = ScreenState::Current();
  const bool isWanted = !UISettings::Current().hudDisabled && !screens.garageVisible;
  const bool isViewFree = !screens.CoversMatch() && stage != Waiting;
  worldLayer->SetEnabled(isWanted && isViewFree && stage != MatchOver);
  vehicleLayer->SetEnabled(isViewFree && stage == Driving);
  statusLayer->SetEnabled(isWanted && !choosesTeam && !screens.matchEndVisible);
  // Touch buttons stay where they are when the player has hidden the HUD, only unseen.
  const float shown = stage == Driving && isWanted ? 1 : 0;
  vehicleFade->alpha = Toward(vehicleFade->alpha, shown, Clock::UnscaledFrameTime() / VehicleFadeSeconds);
}

void HUD::ShowScreens() {
  const Player* robot = Player::LocalPlayer;
  if (robot && robot->team != NoTeam && std::exchange(accentTeam, robot->team) != robot->team)
    Theme::UseAccents(robot->team == AlienTeam ? "alien" : "human");
  if (stage == HUDStage::Driving || stage == HUDStage::MatchOver) choosesTeam = false;
  chooseTeamOverlay->SetActive(choosesTeam);

  ScreenState& screens = ScreenState::Current();
  screens.spawnScreenVisible = stage == HUDStage::ChoosingSpawn;
  screens.wantsCursor = choosesTeam;
}

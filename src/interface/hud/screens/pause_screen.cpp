// The buttons beside the settings. The match goes on behind them.
#include "camera/free_spectator.h"
#include "core/session.h"
#include "hud/hud.h"
#include "language/language_manager.h"
#include "match/team_choice.h"
#include "menus/widgets/question.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "player/team_switch.h"
#include "robot/player.h"
#include "widgets/controls/button.h"

// Wishes that would cost the robot or the match go through one shared question, which calls a
// method of the HUD when it is confirmed. The match can move to another stage while the question
// is open, so LateUpdate locks the buttons and takes back a question that no longer applies.
class PauseScreen : public Component {
  MEMBERS(PauseScreen);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<Button>, switchTeamButton);
  FIELD(Ref<Button>, freeCameraButton);
  FIELD(Ref<Button>, selfDestructButton);
  FIELD(Ref<Question>, question);

  void SwitchTeam() {
    const Player* robot = Player::LocalPlayer;
    // A switch that would be refused goes straight to the HUD, so that the player isn't first
    // asked to give up the robot for nothing.
    if (robot && WhyNoTeamSwitch(*robot)) return HUD::Instance->SwitchTeamsHUD();  // which says why
    GiveUpRobot("Switch team", &HUD::SwitchTeamsHUD);
  }
  OPERATION(SwitchTeam)
  void FlyCamera() { GiveUpRobot("Free camera", &HUD::ToggleFreeSpectate); }
  OPERATION(FlyCamera)
  void SelfDestruct() { GiveUpRobot("Self-destruct", &HUD::Respawn); }
  OPERATION(SelfDestruct)
  void Leave() {
    if (Session::Current().inTutorial) return HUD::Instance->LeaveToMainMenu();  // which refuses
    const bool isFirstMatch =
        Session::Current().inFirstOfflineGames && HUD::Instance->Stage() != HUDStage::MatchOver;
    // The members include the player, so one member means that nobody else is there. The warning
    // about first matches goes before this one.
    const bool isAlone = RoomClient::IsOffline() || RoomClient::Members().size() == 1;
    Ask("Leave match",
        isFirstMatch ? "Your first matches only count if you play them to the end."
        : isAlone    ? "The match ends when you leave."
                     : "The match goes on without you.",
        &HUD::LeaveToMainMenu);
  }
  OPERATION(Leave)

 private:
  using Wish = void (HUD::*)();
  bool asksForRobot = false;

  // A thumb that still drives when the match is paused comes down on these buttons.
  void Ask(const char* what, const char* cost, Wish wanted) {
    // The HUD is looked up when the answer comes and not when the question is put; only the chosen
    // method is kept.
    question->Ask(what, Translate(cost), [wanted] { (HUD::Instance->*wanted)(); });
    // Leaving is the one wish here whose question still makes sense without a robot, so it alone
    // stays open when the robot is lost.
    asksForRobot = wanted != &HUD::LeaveToMainMenu;
  }

  void GiveUpRobot(const char* reason, Wish wanted) {
    // Outside the driving stage there is no robot to lose, so the wish is carried out without a
    // question.
    if (HUD::Instance->Stage() != HUDStage::Driving) return (HUD::Instance->*wanted)();
    Ask(reason, "Your robot will be destroyed.", wanted);
  }

  // Otherwise an unanswered question would still stand there at the next pause.
  void Disabled() override { question->Object().SetActive(false); }

  void LateUpdate() override {
    const HUDStage stage = HUD::Instance->Stage();
    const bool isLocked = stage == HUDStage::MatchOver || Session::Current().inTutorial;
    switchTeamButton->isOff = isLocked || !HasTeamChoice();
    freeCameraButton->isOff = isLocked;
    freeCameraButton->isOn = FreeSpectator::Spectating();
    selfDestructButton->isOff = isLocked || stage != HUDStage::Driving;
    // The robot may be destroyed while the question about giving it up is open, which leaves
    // nothing to confirm.
    if (stage != HUDStage::Driving && asksForRobot) question->Object().SetActive(false);
  }
};
COMPONENT(PauseScreen);

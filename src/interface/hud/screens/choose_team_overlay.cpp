// The choice of a side, on the way into a match of two teams.
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "input/pilot.h"
#include "language/language_manager.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "robot/player.h"
#include "room/players.h"
#include "widgets/image.h"
#include "widgets/label.h"

// The lists from the layout and the counts are all indexed by team number, so their entries must
// stand in that order. The screen doesn't close itself: an accepted choice clears choosesTeam on
// the HUD, and a refused one leaves it set and shows the error.
class ChooseTeamOverlay : public Component {
  MEMBERS(ChooseTeamOverlay);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(std::vector<Ref<Label>>, teamNames);
  FIELD(std::vector<Ref<Label>>, teamPlayerCounts);
  FIELD(std::vector<Ref<Image>>, teamPictures);
  FIELD(Ref<SceneObject>, teamFullError);

  void ChooseTeam(int team) {
    const Player* robot = Player::LocalPlayer;
    // The switch is tried only if there is a robot and it stands on the other side. Without a
    // robot, or with the side it already has, the choice is accepted as it is.
    const bool isAccepted = !robot || robot->team == team || Pilot::Current().TrySwitchTeams();
    if (isAccepted) HUD::Instance->choosesTeam = false;
    teamFullError->SetActive(false);  // so that it pops anew
    teamFullError->SetActive(!isAccepted);
  }
  OPERATION(ChooseTeam)

 private:
  Shown<long> counts[2];

  void Enabled() override {
    for (const int team : {HumanTeam, AlienTeam}) {
      teamNames[team]->Say(TeamName(team));
      ShowPicture(*teamPictures[team], TeamIcon(team));
    }
  }

  void Disabled() override {
    for (Image* picture : teamPictures)
      if (picture) picture->texture = nullptr;
  }

  void LateUpdate() override {
    for (const int team : {HumanTeam, AlienTeam}) {
      // The own robot is left out, so the number tells how many others are on that side, whichever
      // side the player is on now.
      const long others = std::ranges::count_if(
          Players::All(), [&](const Player* robot) { return !robot->isMine && robot->team == team; });
      // The text is translated and built again only when the number differs from the one last
      // shown.
      if (counts[team].Changes(others))
        teamPlayerCounts[team]->text = Translate(others == 1 ? "[x] PLAYER" : "[x] PLAYERS", Text(others));
    }
  }
};
COMPONENT(ChooseTeamOverlay);

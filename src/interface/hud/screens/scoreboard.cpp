// Every robot of the room, the best on top: the own side left and the other right.
#include "backend/account/rank_tables.h"
#include "catalogue/body.h"
#include "chat/player_chat.h"
#include "core/screen_state.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/gamemodes.h"
#include "widgets/controls/button.h"
#include "widgets/controls/scroll_panel.h"
#include "widgets/image.h"
#include "widgets/label.h"

// Tells more of the robot whose row was pressed.
class ChosenPlayer : public Component {
  // Keeps the choice for the whole scoreboard: rows look this component up above themselves, hand
  // their robot to Choose, and compare with its robot to mark the chosen row.
  MEMBERS(ChosenPlayer);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<SceneObject>, plate);
  FIELD(Ref<Image>, edge);
  FIELD(Ref<Label>, name);
  FIELD(Ref<Image>, bodyIcon);
  FIELD(Ref<Label>, bodyName);
  FIELD(Ref<Button>, muteButton);
  FIELD(Ref<Image>, mutedMark);

  // Null means that nobody is chosen, and then LateUpdate hides the plate.
  Ref<Player> robot;

  void ToggleMuteSelectedPlayer() {
    if (robot) PlayerChat::ToggleMute(*robot);
  }
  OPERATION(ToggleMuteSelectedPlayer)

  void Choose(Player& chosen) {
    // Pressing the own row clears the choice, so the plate closes and there is no robot left to
    // mute. The texts below are still filled in, but stay hidden with it.
    robot = chosen.isMine ? nullptr : &chosen;
    name->text = ShownName(chosen);
    name->color = edge->color = ColorOf(chosen);
    bodyIcon->picture = MovementIcon(chosen);
    bodyName->Say(chosen.body->name);
  }

 private:
  // The choice doesn't outlast a closing of the scoreboard.
  void Enabled() override { robot = nullptr; }
  void LateUpdate() override {
    plate->SetActive(robot != nullptr);
    if (!robot) return;
    // Read back from the chat in each frame while a robot is chosen, so the button needs no word
    // from ToggleMuteSelectedPlayer.
    muteButton->isOn = PlayerChat::IsMuted(*robot);
    mutedMark->picture = muteButton->isOn ? "chat_off" : "chat";
  }
};
COMPONENT(ChosenPlayer);

// A row stands for a place in the column, not for a robot. ScoreboardColumn calls Show again
// whenever the list is laid out, perhaps with another robot, while LateUpdate colours the row even
// when no new list comes.
class ScoreboardRow : public Component {
  MEMBERS(ScoreboardRow);
  FIELD(Ref<SceneObject>, chosenMark);
  FIELD(Ref<Image>, background);
  FIELD(Ref<PanelGroup>, figures);
  FIELD(Ref<Image>, dot);
  FIELD(Ref<Label>, level);
  FIELD(Ref<Label>, name);
  FIELD(Ref<Label>, kills);
  FIELD(Ref<Label>, deaths);
  FIELD(Ref<Label>, score);
  FIELD(Ref<Label>, ping);

  void SelectPlayerOnScoreboard() {
    // Both may be null: the robot before the first Show, the choice if no ChosenPlayer lies above
    // this row.
    if (shownRobot && choice) choice->Choose(*shownRobot);
  }
  OPERATION(SelectPlayerOnScoreboard)

  void Show(Player& robot) {
    constexpr float Living = 0.8f, Dead = 0.44f;
    static const Tint onOwnRow("ink"), onOtherRow("text");
    shownRobot = robot;
    // The own figures stay fully opaque, even when the robot is dead. Others fade from 0.8 to
    // 0.44.
    figures->alpha = robot.isMine ? 1 : robot.IsAlive() ? Living : Dead;
    dot->color = robot.isMine ? onOwnRow : Tint(ColorOf(robot));
    dot->picture = MovementIcon(robot);
    for (Label* label : {level, name, kills, deaths, score, ping})
      label->color = robot.isMine ? onOwnRow : onOtherRow;

    // Level and name are worked out again when they differ from what this row last showed, which
    // also happens when another robot moves into its place. The plain numbers below are written
    // each time.
    if (shownXP.Changes(robot.xp)) level->text = RankTables::GetRankName(RankTables::GetRankForXP(robot.xp));
    if (shownName.Changes(robot.profileName)) ShowName(robot);
    kills->text = Text(robot.kills);
    deaths->text = Text(robot.deaths);
    score->text = Text(robot.score);
    ping->text = Text(robot.ping);
  }

 private:
  Shown<std::int64_t> shownXP;
  Shown<std::string> shownName;
  Ref<Player> shownRobot;
  Ref<ChosenPlayer> choice;

  void Created() override { choice = Object().FindAbove<ChosenPlayer>(); }

  // Also of one that has left: its row stays in the result.
  void LateUpdate() override {
    static const Tint otherRow("text 0.06"), chosenRow("ink3");
    // Without the test for shownRobot, a row without a robot would match an empty choice and be
    // marked.
    const bool isChosen = choice && shownRobot && choice->robot == shownRobot;
    const bool isOwn = shownRobot && shownRobot->isMine;
    chosenMark->SetActive(isChosen);
    // The own side's colour on the own row wins over the mark of a choice. Show gives that row its
    // dark or light text to match.
    background->color = isOwn ? Tint(ColorOf(*shownRobot)) : isChosen ? chosenRow : otherRow;
  }

  void ShowName(const Player& robot) {
    // Sets the bare name first, which is all there is outside ranked games. The ranked title is
    // then appended from the room's properties of this player, where missing points count as 0.
    name->text = ShownName(robot);
    if (!MatchManager::InRankedGame()) return;
    const float points = RoomClient::PropertiesOf(robot.playerID).Read("rankedPoints", 0.f);
    name->text += Text(robot.isMine ? " (" : " <color=#9DFF3D>(",
                       Translate(RankTables::RankedModeRankName(points)), ")");
  }
};
COMPONENT(ScoreboardRow);

// Shows one list, already sorted by Scoreboard. Rows are added as needed and kept; those beyond
// the list are switched off and used again when it grows.
class ScoreboardColumn : public Component {
  MEMBERS(ScoreboardColumn);
  FIELD(Ref<Image>, line);
  FIELD(Ref<Image>, icon);
  FIELD(Ref<Label>, title);
  FIELD(Ref<ScrollPanel>, list);
  FIELD(Ref<SceneObject>, rowsParent);
  FIELD(Asset<Template>, rowLayout);

  void Show(int team, std::span<Player* const> robots) {
    if (shownTeam.Changes(team))
      title->Say(team == NoTeam ? Gamemodes::CurrentGamemode().name : TeamName(team));
    icon->picture = team == NoTeam ? "mode_everyone" : TeamIcon(team);
    // Without teams there is no side to take a colour from, so both columns use that of the own
    // team.
    line->color = icon->color = title->color = TeamColor(team == NoTeam ? OwnTeam() : team);
    while (rows.size() < robots.size())
      rows.push_back(rowLayout->PlaceUnder(*rowsParent).Find<ScoreboardRow>());
    for (size_t place = 0; place < rows.size(); place++) {
      rows[place]->Object().SetActive(place < robots.size());
      if (place < robots.size()) rows[place]->Show(*robots[place]);
    }
    BringOwnIntoView(robots);
  }

 private:
  std::vector<Ref<ScoreboardRow>> rows;
  Shown<int> shownTeam;
  // The place last scrolled to. It is left untouched while the own robot is not in this column.
  Shown<std::ptrdiff_t> ownPlace;

  // Only when the place changes, so that whoever scrolls on to others is left there.
  void BringOwnIntoView(std::span<Player* const> robots) {
    const auto own = std::ranges::find_if(robots, &Player::isMine);
    if (own == robots.end() || !ownPlace.Changes(own - robots.begin())) return;
    // The place as a share of the way down: index 3 of 10 robots gives 3 / 9, a third. The least
    // divisor of 1 keeps a list of one robot from dividing by zero.
    list->ScrollTo(float(own - robots.begin()) / float(std::max(std::ssize(robots) - 1, 1L)));
  }
};
COMPONENT(ScoreboardColumn);

// Sorts the room's robots in each frame, cuts the list in two and hands each part to a column. The
// columns get views into this vector, which stays unchanged while they read it.
class Scoreboard : public Component {
  MEMBERS(Scoreboard);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<ScoreboardColumn>, left);
  FIELD(Ref<ScoreboardColumn>, right);

 private:
  // A long, so that std::min can compare it with the signed size of the list.
  static constexpr long RowsInColumn = 10;
  std::vector<Player*> robots;
  // The most robots seen since the match end became visible, and 0 at other times.
  size_t countAtEnd = 0;

  void LateUpdate() override {
    // Who leaves after the match keeps a place in its result.
    countAtEnd = ScreenState::Current().matchEndVisible ? std::max(countAtEnd, Players::All().size()) : 0;
    // With 10 at the end and 9 now, nothing is laid out any more, so the rows keep what they last
    // showed. Before the end the count is 0 and this never holds.
    if (Players::All().size() < countAtEnd) return;
    const bool hasTeams = Gamemodes::TwoTeams();
    const auto isOnOtherSide = [&](const Player* robot) { return hasTeams && robot->team != OwnTeam(); };
    // A copy, because sorting and erasing must not touch the room's own list.
    robots.assign(Players::All().begin(), Players::All().end());
    if (hasTeams) std::erase_if(robots, [](const Player* robot) { return robot->team == NoTeam; });
    // Where only time ends a match, most kills win it.
    const bool ranksByKills = Gamemodes::CurrentGamemode().winType == WinType::TimeOut;
    std::ranges::sort(robots, {}, [&](const Player* robot) {
      const std::int64_t merit = ranksByKills ? robot->kills : robot->score;
      // False sorts before true, so the own side comes first whatever its merit: (false, -5) lies
      // before (true, -9). The minus puts the highest merit on top, and the ID settles ties, so
      // that equal robots don't swap rows from frame to frame.
      return std::tuple(isOnOtherSide(robot), -merit, robot->playerID);
    });

    // Without teams, a list that is too long for one column goes on in the other.
    const auto split = hasTeams ? std::ranges::find_if(robots, isOnOtherSide)
                                : robots.begin() + std::min(std::ssize(robots), RowsInColumn);
    // The sort has put the own side in front, so the split is the first robot of the other.
    // Without teams, 14 robots give 10 on the left and 4 on the right, and up to 10 leave the
    // right column hidden.
    left->Show(hasTeams ? OwnTeam() : NoTeam, {robots.begin(), split});
    right->Object().SetActive(hasTeams || split != robots.end());
    right->Show(hasTeams ? 1 - OwnTeam() : NoTeam, {split, robots.end()});
  }
};
COMPONENT(Scoreboard);

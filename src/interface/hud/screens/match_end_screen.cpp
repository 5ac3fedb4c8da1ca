// After a match: the result over the view, then the scores with what they earned, then the vote.
#include "core/colors.h"
#include "core/notices.h"
#include "core/screen_state.h"
#include "core/session.h"
#include "effects/music.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "robot/player.h"
#include "room/room_state.h"
#include "tuning/game_settings.h"
#include "tuning/game_text_settings.h"
#include "tuning/gamemodes.h"
#include "tuning/map_description.h"
#include "widgets/image.h"
#include "widgets/label.h"

namespace {
// The order of the questions matters. A single winner is named before teams are looked at, and the
// texts about humans and aliens are reached only with two teams, where the own side and the result
// pick one of four.
std::string TitleOf(const MatchResult& result) {
  if (result.IsTie()) return Translate("TIE");
  if (result.winnerPlayer) return Translate("[x] won!", ShownName(*result.winnerPlayer));
  if (!Gamemodes::TwoTeams()) return Translate(result.won ? "You won!" : "You lost!");
  const GameTextSettings& texts = GameSettings::Texts();
  const bool isAlien = OwnTeam() == AlienTeam;
  return Translate(result.won ? (isAlien ? texts.alienVictoryText : texts.humanVictoryText)
                              : (isAlien ? texts.alienDefeatText : texts.humanDefeatText));
}

// Teams are numbered 0 and 1, so 1 - OwnTeam() is the other one. A win gives the own colour, a
// defeat that of the opponents.
Color SideOf(const MatchResult& result) {
  return TeamColor(result.won ? OwnTeam() : 1 - OwnTeam());
}

Color ColorOf(const MatchResult& result) {
  return result.IsTie() ? Color{1, 1, 1, 1} : SideOf(result);
}

// Puts the map first, then the mode, then the points with the own side in front, whoever won. A
// map that isn't found is left out, and so are the points without two teams.
std::string Summary() {
  const MapDescription* map = Gamemodes::MapNamed(RoomState::Current().Map);
  std::vector<std::string> parts{Translate(Gamemodes::CurrentGamemode().name)};
  if (map) parts.insert(parts.begin(), Translate(map->visibleName));
  if (Gamemodes::TwoTeams()) parts.push_back(Text(TeamPoints(OwnTeam()), " : ", TeamPoints(1 - OwnTeam())));
  return Join(parts, "  ·  ");
}
}  // namespace

// Enabled writes the title and the summary once. From then on LateUpdate works out in each frame,
// from the seconds on this stage, whether the overlay is up and whether scores or vote are shown;
// only a wish to skip the scores is remembered.
class MatchEndScreen : public Component {
  MEMBERS(MatchEndScreen);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<SceneObject>, overlay);
  FIELD(Ref<SceneObject>, results);
  FIELD(Ref<SceneObject>, voteMapScreen);
  FIELD(Ref<Label>, winLossText);
  FIELD(Ref<Label>, summaryText);
  FIELD(Ref<Image>, matchOverMapImage);
  FIELD(std::vector<Ref<Image>>, matchOverBG);  // behind the title

  // Doesn't open the vote itself but leaves a mark that LateUpdate reads. In a newcomer's first
  // matches it leaves the match instead, and the vote stays shut because leavesForMenu rules it
  // out.
  void ShowVoteMapScreen() {
    if (leavesForMenu) MatchManager::Instance->LeaveFirstOfflineGame();
    skipsResults = true;
  }
  OPERATION(ShowVoteMapScreen)

 private:
  bool skipsResults = false;
  bool leavesForMenu = false;  // from a newcomer's first matches

  void Enabled() override {
    const MatchResult& result = MatchManager::Instance->result;
    // Left set from an earlier match, this would go past the scores at once.
    skipsResults = false;
    leavesForMenu = Session::Current().inFirstOfflineGames && RoomClient::IsOffline();
    winLossText->text = TitleOf(result);
    winLossText->color = ColorOf(result);
    summaryText->text = Summary();
    ShowPicture(*matchOverMapImage, RoomState::Current().Map);
    for (Image* band : matchOverBG) band->color = SideOf(result);
    constexpr float TitleSeconds = 8;
    // Takes its words from the label, so the title must have been set before this.
    Notices::centreText.Raise(Text("<size=80><color=#", Colors::RGBToHex(ColorOf(result)), ">",
                                   winLossText->text, "</color></size>"),
                              TitleSeconds);
  }

  // LateUpdate doesn't run while this is disabled, so what it switched on is taken back here. The
  // overlay must be off again for the music to start at the next match's end.
  void Disabled() override {
    overlay->SetActive(false);
    matchOverMapImage->Object().SetActive(false);
    ScreenState::Current().matchEndVisible = false;
  }

  void LateUpdate() override {
    const float seconds = HUD::Instance->SecondsOnStage();
    const bool isShown = seconds >= MatchEnd::SecondsToOverlay;
    const bool votes = !leavesForMenu && (skipsResults || seconds >= MatchEnd::SecondsToVote);
    // The overlay is still off only in the first frame in which it is due, so the music starts
    // once. This must stay ahead of the SetActive below.
    if (isShown && !overlay->IsActive()) Music::PlayEndGameMusic(MatchManager::Instance->result.won);
    results->SetActive(!votes);
    voteMapScreen->SetActive(votes);
    overlay->SetActive(isShown);
    matchOverMapImage->Object().SetActive(isShown);
    ScreenState::Current().matchEndVisible = isShown;
  }
};
COMPONENT(MatchEndScreen);

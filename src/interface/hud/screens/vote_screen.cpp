// The maps on offer after a match, and how the votes stand.
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "tuning/gamemodes.h"
#include "tuning/map_description.h"
#include "widgets/image.h"
#include "widgets/label.h"

// Offer sets the map and ShowVotes the tally. VoteScreen calls the second in each frame, so it
// returns early while nothing has changed.
class VoteCard : public Component {
  MEMBERS(VoteCard);
  FIELD(Ref<Image>, picture);
  FIELD(Ref<Label>, name);
  FIELD(Ref<Label>, countText);
  FIELD(Ref<SceneObject>, squaresParent);  // one for each vote
  FIELD(Asset<Template>, squareLayout);
  FIELD(Ref<SceneObject>, votedMark);

  void Offer(const std::string& map) {
    const MapDescription* description = Gamemodes::MapNamed(map);
    // A map without a description shows its plain name.
    name->Say(description ? description->visibleName : map);
    ShowPicture(*picture, map);
  }

  void ShowVotes(int count, bool hasOwnVote) {
    // Compared as a pair, since the own vote can move while the count stays the same, and mark and
    // colours depend on it.
    if (!votes.Changes({count, hasOwnVote})) return;
    votedMark->SetActive(hasOwnVote);
    countText->text = Translate(count == 1 ? "[x] vote" : "[x] votes", Text(count));
    while (std::ssize(squaresParent->Children()) < count) squareLayout->PlaceUnder(*squaresParent);
    for (int place = 0; const auto& square : squaresParent->Children()) {
      // Squares are added but never removed. With 5 placed and 2 votes, places 0 and 1 show and
      // the rest are hidden.
      square->SetActive(place++ < count);
      square->Find<Image>()->color = hasOwnVote ? "accent" : "text";
    }
  }

 private:
  Shown<std::pair<int, bool>> votes;
};
COMPONENT(VoteCard);

// A private room that stays on its map offers it several times.
static bool IsChoice(const std::vector<std::string>& maps) {
  // True as soon as one map differs from the first. An empty list gives false without calling
  // front(), because the test runs per map.
  return std::ranges::any_of(maps, [&](const std::string& map) { return map != maps.front(); });
}

// Follows the list of maps and the votes by asking the match in each frame. A card's index is also
// the map's index in the list and in the votes.
class VoteScreen : public Component {
  MEMBERS(VoteScreen);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(std::vector<Ref<VoteCard>>, cards);
  FIELD(Ref<Label>, countdownText);

  void VoteForMap(int index) { MatchManager::Instance->VoteForMap(index); }
  OPERATION(VoteForMap)

 private:
  Shown<int> secondsLeft;
  Shown<std::vector<std::string>> offered;

  void Offer(const std::vector<std::string>& maps) {
    const bool isChoice = IsChoice(maps);
    // Without a choice one card stands for all the repeats: three times the same map gives 1, an
    // empty list 0.
    const size_t count = isChoice ? maps.size() : std::min<size_t>(maps.size(), 1);
    // Runs over the cards, so a longer list of maps cannot reach past them.
    for (size_t index = 0; index < cards.size(); index++) {
      cards[index]->Object().SetActive(index < count);
      cards[index]->countText->Object().SetActive(isChoice);
      if (index < count) cards[index]->Offer(maps[index]);
    }
  }

  void LateUpdate() override {
    const MatchManager* match = MatchManager::Instance;
    // Laying out the cards again waits for a changed list, while the votes below are passed on
    // regardless.
    if (match && offered.Changes(match->mapsToVoteFor)) Offer(match->mapsToVoteFor);
    for (int index = 0; index < std::ssize(cards); index++)
      cards[index]->ShowVotes(MatchManager::VotesFor(index), MatchManager::OwnVote() == index);
    // Rounded up and held at 0: 2.3 s left read 3, and once the time is over the text stays at
    // "Loading".
    const int left =
        std::max(int(std::ceil(MatchEnd::SecondsToNextMap - HUD::Instance->SecondsOnStage())), 0);
    if (!secondsLeft.Changes(left)) return;
    // Decided when the second changes, with the same test as the cards, so the text asks for a
    // vote just when they offer one.
    const bool isChoice = match && IsChoice(match->mapsToVoteFor);
    countdownText->text = left == 0 ? Translate("Loading")
                                    : Translate(isChoice ? "Vote once. The match starts in [x] s."
                                                         : "The match starts in [x] s.",
                                                Text(left));
  }
};
COMPONENT(VoteScreen);

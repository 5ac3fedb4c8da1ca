/*
 * Picks the robot that the camera follows while the player has none to drive, and shows its name.
 * The choice itself is kept in the camera's spectatingPlayer, which starts as the killer from the
 * last death. In each frame a click moves it on by one, and a robot no longer worth watching is
 * replaced. Both go through SpectateDelta, which lists the permitted IDs and lets NextToWatch
 * choose among them.
 */
#include "hud/screens/spectating.h"

#include "base/clock.h"
#include "camera/car_smooth_follow.h"
#include "core/math_utils.h"
#include "device/input.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "matchmaking/network_manager.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/gamemodes.h"
#include "widgets/label.h"
#include "widgets/pointer.h"

std::optional<int> NextToWatch(std::span<const int> candidates, std::optional<int> watched, int steps) {
  if (candidates.empty()) return std::nullopt;
  // An empty watched equals no ID, so it is handled like one that is missing from the list.
  const auto found = std::ranges::find(candidates, watched);
  if (found == candidates.end()) return candidates.front();
  const int count = std::ssize(candidates);
  // With 4, 7 and 9 on offer and 9 watched, one step leads to index 3 of 3, which wraps to 0 and
  // so to 4. Zero steps keep the watched one.
  return candidates[WrapValue(static_cast<int>(found - candidates.begin()) + steps, 0, count)];
}

class SpectatingScreen : public Component {
  MEMBERS(SpectatingScreen);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<Label>, spectatingPlayerText);
  FIELD(Ref<SceneObject>, playButton);

  // With nobody left, the view stays where it is.
  void SpectateDelta(int steps) {
    candidates.clear();
    // True spectators may also step to a fresh wreck; whoever is out of the round steps among the
    // living.
    for (const Player* robot : Players::All())
      if (View().isSpectator ? IsWorthWatching(robot) : robot->IsAlive() && MayBeWatched(*robot))
        candidates.push_back(robot->playerID);
    // A reference into the camera, so the assignment below turns the view at once.
    Ref<Player>& watched = View().spectatingPlayer;
    if (const auto next =
            NextToWatch(candidates, watched ? std::optional(watched->playerID) : std::nullopt, steps))
      watched = Players::Find(*next);
  }
  OPERATION(SpectateDelta)

 private:
  std::vector<int> candidates;
  Shown<const Player*> named;

  static CarSmoothFollow& View() { return CarSmoothFollow::Provide(); }

  // Who is out of the round may not spy on the enemy for their side, if they have one.
  static bool MayBeWatched(const Player& robot) {
    // The local player must exist when the last test is reached, which is for non-spectators in
    // modes with two teams.
    return !robot.isMine &&
           (View().isSpectator || !Gamemodes::TwoTeams() || robot.SameTeamAs(*Player::LocalPlayer));
  }

  static bool IsWorthWatching(const Player* robot) {
    // How long the view stays on a robot after its death before LateUpdate moves on.
    constexpr float SecondsOnMatesWreck = 1, SecondsOnWreck = 1.5f;
    return robot && MayBeWatched(*robot) &&
           (robot->IsAlive() || Clock::Since(robot->timeLastKilled) <
                                    (View().isSpectator ? SecondsOnWreck : SecondsOnMatesWreck));
  }

  // This may be an enemy whom MayBeWatched rules out; LateUpdate then replaces it.
  void Enabled() override { View().spectatingPlayer = HUD::Instance->lastDeath.killer; }

  void LateUpdate() override {
    if (Input::WasPressed(Key::Mouse0) && !Pointers::IsOverInterface()) SpectateDelta(1);
    if (!View().isSpectator) NetworkManager::NotAFK();  // who is out of the round can only watch
    // Zero steps bring the first candidate if the watched one has dropped out.
    if (!IsWorthWatching(View().spectatingPlayer)) SpectateDelta(0);
    playButton->SetActive(View().isSpectator);
    // Read after the changes above, so name and colour belong to the robot chosen in this frame.
    const Player* watched = View().spectatingPlayer;
    if (named.Changes(watched)) spectatingPlayerText->text = watched ? ShownName(*watched) : "";
    if (watched) spectatingPlayerText->color = ColorOf(*watched);
  }
};
COMPONENT(SpectatingScreen);

// What the master keeps moving on the map, for the others to follow.
#include "base/log.h"
#include "match/match_manager.h"
#include "match/points/conquest_point.h"
#include "network/rooms/room_client.h"
#include "network/rooms/state_stream.h"
#include "objects/component_entry.h"
#include "robot/team_score.h"
#include "weapons/bullets/guided_shots.h"

struct MatchStreamState {
  MEMBERS(MatchStreamState);
  FIELD(std::vector<CaptureState>, points);
  FIELD(std::vector<GuidedShotState>, guidedBullets);
};

class MatchStream : public NetworkComponent, public Streamed<MatchStreamState> {
  MEMBERS(MatchStream);

 private:
  std::optional<MatchStreamState> WriteState() override;
  void ReadState(const MatchStreamState& state, double sentAt) override;
};

COMPONENT(MatchStream);

std::optional<MatchStreamState> MatchStream::WriteState() {
  MatchStreamState state;
  for (const ConquestPoint* point : MatchManager::Instance->conquestPoints) state.points.push_back(*point);
  if (state.points.empty() && !GuidedShots::Current().HasNews()) return {};
  state.guidedBullets = GuidedShots::Current().States();
  return state;
}

static bool IsSound(const CaptureState& point) {
  return point.ownerTeamValue >= 0 && point.ownerTeamValue <= 1 && point.OwnerTeam >= NoTeam &&
         point.OwnerTeam <= AlienTeam;
}

void MatchStream::ReadState(const MatchStreamState& state, double sentAt) {
  constexpr double OldestState = .5;
  const auto& points = MatchManager::Instance->conquestPoints;
  if (state.points.size() != points.size() || !std::ranges::all_of(state.points, IsSound))
    return Log::WarnOnce("ignored: conquest points that don't fit this map");
  for (size_t i = 0; i < points.size(); i++) points[i]->Take(state.points[i]);
  if (!std::ranges::all_of(state.guidedBullets, &GuidedShotState::IsPossible))
    return Log::WarnOnce("ignored: a missile outside the world");
  GuidedShots::Current().FollowMaster(state.guidedBullets,
                                      float(std::clamp(RoomClient::Time() - sentAt, 0., OldestState)));
}

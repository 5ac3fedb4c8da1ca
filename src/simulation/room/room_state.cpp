#include "room/room_state.h"

#include "base/log.h"
#include "network/rooms/room_client.h"
#include "objects/per_game.h"
#include "tuning/gamemodes.h"

bool RoomState::Take(const Properties& properties) {
  bool isSound = true;
  MemberAccess::Walk<RoomState>([&](auto member) {
    const auto found = properties.find(member.name);
    if (found == properties.end()) return;
    auto& field = this->*member.pointer;
    if (auto value = found->second.template As<std::remove_reference_t<decltype(field)>>())
      field = std::move(*value);
    else
      isSound = false;
  });
  return isSound;
}

Properties RoomState::AsProperties() const {
  Properties properties;
  MemberAccess::Walk<RoomState>([&](auto member) { properties.emplace(member.name, this->*member.pointer); });
  return properties;
}

const RoomState& RoomState::Current() {
  static const RoomState outside;
  return RoomClient::Current() ? PerGame<RoomState>() : outside;
}

template <class T>
void RoomState::Set(T RoomState::*property, const std::type_identity_t<T>& value) {
  if (!RoomClient::InRoom() || !RoomClient::IsMaster()) return;
  MemberAccess::Walk<RoomState>([&](auto member) {
    if constexpr (std::is_same_v<decltype(member.pointer), T RoomState::*>) {
      if (member.pointer != property) return;
      RoomClient::SetRoomProperty(member.name, value);
      // Read back, since the room may not allow the write.
      T& field = PerGame<RoomState>().*property;
      field = RoomClient::RoomProperties().Read<T>(member.name, field);
    }
  });
}
template void RoomState::Set(bool RoomState::*, const bool&);
template void RoomState::Set(int RoomState::*, const int&);
template void RoomState::Set(float RoomState::*, const float&);
template void RoomState::Set(double RoomState::*, const double&);
template void RoomState::Set(std::string RoomState::*, const std::string&);

// What friends have agreed on is nothing to strangers, who are led into any open room. Its creator may claim
// that it has a password, but whoever came in without one knows better.
static void DropPrivateRules(RoomState& state) {
  const RoomState usual;
  state.Password = usual.Password;
  state.MapVoting = usual.MapVoting;
  state.PlayerHealth = usual.PlayerHealth;
  state.TimeScale = usual.TimeScale;
}

// Reads the room rather than the change, which may be older than what this client has written since.
static void FollowRoom() {
  RoomState& state = PerGame<RoomState>();
  if (!state.Take(RoomClient::RoomProperties())) Log::WarnOnce("ignored: a room property of the wrong kind");
  if (!RoomClient::IsOffline() && !(state.IsPrivate() && RoomClient::HasGivenPassword()))
    DropPrivateRules(state);
  Gamemodes::SetCurrentGamemode(state.Gamemode);
  RoomState::changed.Raise();
}

static struct RoomFollower : Trackable {
  RoomFollower() {
    RoomClient::joined.Subscribe(*this, [] {
      PerGame<RoomState>() = {};
      FollowRoom();
    });
    RoomClient::roomPropertiesChanged.Subscribe(*this, [](const Properties&) { FollowRoom(); });
  }
} roomFollower;

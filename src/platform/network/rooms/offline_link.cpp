// The rooms of a game that plays alone, kept by the same code as on the server.
#include "base/clock.h"
#include "network/rooms/room_link.h"
#include "network/server/room_host.h"

class OfflineLink : public RoomLink, private GuestOutlet {
 public:
  OfflineLink() { host.Arrive(OnlyGuest); }

 private:
  static constexpr GuestId OnlyGuest = 1;
  static constexpr float LongestFrame = 0.1f;  // as for game time: loading a map takes nothing from the match
  RoomHost host{*this, RoomHost::Serves::OwnGame};
  std::vector<std::string> waiting;
  double time = FirstRoomTime;

  void Send(std::string bytes) override {
    host.Take(OnlyGuest, bytes);
    Spares<std::string>::Give(std::move(bytes));
  }

  // Time follows the frames, which tests run faster than
  // the watch. As online, the time scale doesn't touch it.
  void Receive(Arrivals& arrivals) override {
    arrivals.time = time += std::min(Clock::UnscaledFrameTime(), LongestFrame);
    arrivals.messages.swap(waiting);
  }

  void Send(std::span<const GuestId>, std::string_view bytes) override {
    waiting.emplace_back(Spares<std::string>::Take()) = bytes;
  }
  void Dismiss(GuestId, Disconnection) override {}
};

std::unique_ptr<RoomLink> RoomLink::Offline() {
  return std::make_unique<OfflineLink>();
}

// The line to a room server. A thread of its own tends it, so that the server hears from this client while a
// map loads, and round trips and the clock are measured without the wait for the next frame.
#include <atomic>
#include <future>
#include <mutex>
#include <thread>

#include "network/rooms/room_link.h"
#include "network/rooms/room_messages.h"
#include "network/rooms/shared_clock.h"
#include "network/rooms/watch.h"
#include "network/server_addresses.h"

constexpr float LongestSilence = 8, LongestConnecting = 6, LongestGoodbye = 0.5f, LongestWait = 0.02f;
// Of what the game has not fetched, as when it hangs in a debugger.
constexpr size_t UnfetchedWithoutStates = 1 << 20, MostUnfetched = 8 * LargestServerMessage;

class OnlineLink : public RoomLink {
 public:
  OnlineLink(const std::string& address, std::string greeting)
      : greeting(std::move(greeting)),
        isServerHere(address.starts_with("127.0.0.1")),
        thread([this, address] { Run(address); }) {}
  ~OnlineLink() override {
    Flush();
    isClosing = true;
    thread.join();
  }

 private:
  std::vector<std::string> unsent;  // the game's thread alone touches it
  std::atomic<bool> isClosing = false;
  const std::string greeting;
  const bool isServerHere;

  std::mutex mutex;  // for all below
  UdpStation station{std::nullopt, {}, LongestSilence};
  UdpStation::Peer server = 0;
  bool isConnected = false;
  SharedClock clock;
  double askedAt = 0, tendedAt = 0;
  Arrivals arrived;
  size_t unfetchedBytes = 0;
  std::thread thread;

  // A server on this machine sleeps with it, and both go on where they were.
  double Now() const { return isServerHere && !watchInstead ? AwakeTime() : WatchTime(); }

  void Send(std::string bytes) override { unsent.push_back(std::move(bytes)); }

  void Flush() override {
    if (unsent.empty()) return;
    const std::lock_guard lock(mutex);
    if (!isConnected) return;
    for (std::string& bytes : unsent) {
      station.Send({&server, 1}, bytes, RoomMessage::MayBeLost(bytes));
      Spares<std::string>::Give(std::move(bytes));
    }
    unsent.clear();
    station.Flush();
  }

  void Receive(Arrivals& arrivals) override {
    const std::lock_guard lock(mutex);
    arrivals.end = arrived.end;
    arrivals.isReached = isConnected;
    if (!clock.IsSet()) return;  // so that the time is right from the first event on
    arrivals.messages.swap(arrived.messages);
    unfetchedBytes = 0;
    arrivals.time = clock.At(Now());
    arrivals.counts = arrived.counts;
  }

  // A name server may take long, and nobody who gives up should have to wait for it.
  std::optional<UdpAddress> Resolve(const std::string& address, double deadline) const {
    std::packaged_task search([address] { return UdpAddress::Resolve(address, DefaultRoomsPort); });
    auto found = search.get_future();
    std::thread(std::move(search)).detach();
    while (!isClosing && Now() < deadline)
      if (found.wait_for(std::chrono::duration<float>(LongestWait)) == std::future_status::ready)
        return found.get();
    return std::nullopt;
  }

  void Run(const std::string& address) {
    const double deadline = (tendedAt = Now()) + LongestConnecting;
    const std::optional<UdpAddress> found = Resolve(address, deadline);
    std::unique_lock lock(mutex);
    if (found && station.IsOpen()) server = station.Connect(*found, RoomProtocol);
    while (server && !isClosing && !arrived.end && (clock.IsSet() || Now() < deadline)) Tend(lock);
    if (isConnected && !arrived.end && isClosing) SayGoodbye(lock);
    station.DisconnectAllNow(0);
    isConnected = false;
    if (!arrived.end) arrived.end = Disconnection::Unreachable;
  }

  // What was said last must still arrive.
  void SayGoodbye(std::unique_lock<std::mutex>& lock) {
    station.DisconnectWhenSent(server, 0);
    for (const double end = Now() + LongestGoodbye; !arrived.end && Now() < end;) Tend(lock);
  }

  void Tend(std::unique_lock<std::mutex>& lock) {
    for (UdpStation::News& news : station.Receive()) Take(news);
    if (isConnected && Now() - askedAt >= clock.SecondsBetweenQuestions()) {
      askedAt = Now();
      station.Send({&server, 1}, *RoomMessage::Encode(RoomMessage::Time{askedAt}), true);
      station.Flush();
    }
    station.Count(server, arrived.counts);
    // The server has given up a machine that slept for so long, which would otherwise play on by itself.
    const double now = Now();
    if (now - std::exchange(tendedAt, now) > LongestSilence) arrived.end = Disconnection::Lost;
    if (arrived.end) return;
    lock.unlock();
    station.Wait(LongestWait);
    lock.lock();
  }

  void Take(UdpStation::News& news) {
    if (news.kind == UdpStation::News::Connected) {
      isConnected = true;
      station.Send({&server, 1}, greeting, false);
    } else if (news.kind == UdpStation::News::Disconnected) {
      const Disconnection said = EnumeratorOf<Disconnection>(news.word).value_or(Disconnection::Lost);
      arrived.end = isConnected ? said : Disconnection::Unreachable;
    } else if (!TakeTime(news.bytes)) {
      Keep(std::move(news.bytes));
    }
  }

  bool TakeTime(std::string_view bytes) {
    constexpr double LatestTime = 1e10;  // sums of times stay finite
    const auto message = RoomMessage::IsTime(bytes) ? RoomMessage::Decode(bytes) : std::nullopt;
    if (!message) return false;
    const auto& time = std::get<RoomMessage::Time>(*message);
    if (time.askedAt > 0 && std::abs(time.atServer) < LatestTime)
      clock.Take(time.askedAt, time.atServer, Now());
    return true;
  }

  void Keep(std::string bytes) {
    if (unfetchedBytes > UnfetchedWithoutStates && RoomMessage::MayBeLost(bytes)) return;
    unfetchedBytes += sizeof bytes + bytes.size();
    arrived.messages.push_back(std::move(bytes));
    if (unfetchedBytes > MostUnfetched) arrived.end = Disconnection::FellBehind;
  }
};

std::unique_ptr<RoomLink> RoomLink::Online(const std::string& address, std::string greeting) {
  return std::make_unique<OnlineLink>(address, std::move(greeting));
}

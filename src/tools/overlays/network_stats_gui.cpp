// What passes between this game and its room server, in a window:
// ./play --network-statistics. Shift and Tab close and open it.
#include <cstdio>

#include "base/log.h"
#include "core/singleton.h"
#include "device/debug_window.h"
#include "device/input.h"
#include "network/rooms/room_client.h"
#include "network/rooms/room_traffic.h"
#include "objects/component_entry.h"
#include "objects/game.h"
#include "objects/routine.h"

namespace {
// The values go through C's variable arguments, so each must match its place in the format, and a
// std::string cannot be passed. Text beyond 399 characters is cut off.
template <class... Values>
std::string Formatted(const char* format, Values... values) {
  char text[400];
  std::snprintf(text, sizeof text, format, values...);
  return text;
}

std::string Counts(std::int64_t out, std::int64_t in) {
  // The casts are needed because int64_t is plain long on some platforms, while %lld expects long
  // long.
  return Formatted("Out %4lld | In %4lld | Sum %4lld", static_cast<long long>(out),
                   static_cast<long long>(in), static_cast<long long>(out + in));
}

std::string Wire(std::int64_t bytes, std::int64_t packets, std::int64_t messages) {
  return Text(bytes, " bytes in ", packets, " packets with ", messages, " messages");
}

int Milliseconds(double seconds) {
  // Rounds to the nearest: 0.0126 seconds become 13, where a bare cast would give 12.
  return static_cast<int>(std::lround(seconds * 1000));
}

std::string Health(const RoomTraffic& traffic) {
  return Formatted(
      "ping: %d[+/-%d]ms resent:%lld \n\nmax ms between\nsend: %4d \ndispatch: %4d \n\nlongest dispatch for: "
      "\nev(%d):%3dms \nop(%d):%4dms",
      traffic.roundTrip, traffic.roundTripVariance, static_cast<long long>(traffic.resent),
      Milliseconds(traffic.longestBetweenSends), Milliseconds(traffic.longestBetweenDispatches),
      traffic.longestEvent.kind, Milliseconds(traffic.longestEvent.seconds), traffic.longestReply.kind,
      Milliseconds(traffic.longestReply.seconds));
}
}  // namespace

// Update keeps the debug window in step with statsWindowOn and tells RoomClient whether to count.
// A routine measures the speeds once a second, apart from the drawing, and Draw shows them beside
// totals that it fetches afresh.
class NetworkStatsGui : public Component {
  MEMBERS(NetworkStatsGui);
  FIELD(bool, statsWindowOn) = true;
  FIELD(bool, statsOn) = true;
  FIELD(bool, healthStatsVisible) = true;
  FIELD(bool, trafficStatsOn) = true;
  FIELD(bool, bandWidthStatsOn) = true;
  FIELD(bool, buttonsOn) = true;

 private:
  static constexpr const char* Title = "Messages (shift+tab)";
  // The totals at the last measurement, from which the next one is subtracted.
  std::int64_t lastSendByteSize = 0, lastReceivedByteSize = 0;
  std::int64_t uploadByteSpeed = 0, downloadByteSpeed = 0;

  void FirstFrame() override { ComputeBytesSpeed(); }

  Routine ComputeBytesSpeed() {
    while (true) {
      co_await Seconds(1);
      const RoomTraffic traffic = RoomClient::Traffic();
      // exchange stores the new total and returns the old one, so one line both measures and
      // prepares the next second: from 5000 to 6200 bytes gives 1200. The first measurement starts
      // from 0 and takes in everything counted so far.
      uploadByteSpeed = traffic.bytesOut - std::exchange(lastSendByteSize, traffic.bytesOut);
      downloadByteSpeed = traffic.bytesIn - std::exchange(lastReceivedByteSize, traffic.bytesIn);
    }
  }

  void Update() override {
    if (Input::WasPressed(Key::Tab) && Input::IsDown(Key::LeftShift)) {
      // Set on closing as well as on opening, so counting goes on behind a closed window and its
      // figures are there when it returns.
      statsOn = true;
      statsWindowOn = !statsWindowOn;
    }
    RoomClient::CountTraffic(statsOn);
    // Compares what is wanted with what is shown, so that Show and Hide are called on a change and
    // not in every frame.
    if (statsWindowOn == DebugWindow::IsShown(Title)) return;
    if (statsWindowOn)
      DebugWindow::Show(*this, Title, [this] { Draw(); }, {0, 100});
    else
      DebugWindow::Hide(Title);
  }

  void Draw() {
    DebugWindow::Toggle("buttons", buttonsOn);
    DebugWindow::SameLine();
    DebugWindow::Toggle("health", healthStatsVisible);
    DebugWindow::SameLine();
    DebugWindow::Toggle("traffic", trafficStatsOn);

    const RoomTraffic traffic = RoomClient::Traffic();
    // At least 1, as the averages divide by it and the first second would otherwise divide by
    // zero. The division drops fractions: 59 messages in 60 seconds average 0.
    const std::int64_t seconds = std::max(static_cast<std::int64_t>(traffic.duration), std::int64_t{1});
    // Gathers the same lines that the window shows, ready for the log.
    std::vector<std::string> log = {Counts(traffic.messagesOut, traffic.messagesIn),
                                    Text(seconds, "sec average:"),
                                    Counts(traffic.messagesOut / seconds, traffic.messagesIn / seconds)};
    for (const std::string& line : log) DebugWindow::Label(line);
    // With the buttons hidden, DrawButtons is not called at all, so nothing can be pressed. The
    // answer is kept until the end, when the sections for traffic and health have joined the log.
    const bool isLogWanted = buttonsOn && DrawButtons();
    // A hidden section adds an empty line to the log instead of its figures.
    log.push_back(trafficStatsOn ? DrawTraffic(traffic) : "");
    if (bandWidthStatsOn) DrawBandwidth();
    log.push_back(healthStatsVisible ? Health(traffic) : "");
    if (healthStatsVisible) {
      DebugWindow::Heading("Health Stats");
      DebugWindow::Label(log.back());
    }
    if (isLogWanted) Log::Info(Join(log, "\n"));
  }

  // Says whether the log is to have it all.
  bool DrawButtons() {
    // Changes the field alone; Update passes it on to RoomClient.
    DebugWindow::Toggle("stats on", statsOn);
    DebugWindow::SameLine();
    if (DebugWindow::Button("Reset")) {
      RoomClient::ResetTraffic();
      // A reset also resumes counting if it had been switched off.
      statsOn = true;
    }
    DebugWindow::SameLine();
    return DebugWindow::Button("To Log");
  }

  static std::string DrawTraffic(const RoomTraffic& traffic) {
    DebugWindow::Heading("Traffic Stats");
    const std::string incoming =
        "Incoming: \n" + Wire(traffic.bytesIn, traffic.packetsIn, traffic.messagesIn);
    const std::string outgoing =
        "Outgoing: \n" + Wire(traffic.bytesOut, traffic.packetsOut, traffic.messagesOut);
    DebugWindow::Label(incoming);
    DebugWindow::Label(outgoing);
    return incoming + "\n" + outgoing;
  }

  void DrawBandwidth() const {
    DebugWindow::Heading("Bandwidth Stats");
    // Members that exist just locally do not count, as the warning is about having fewer than two
    // real ones in the room.
    if (std::ranges::count(RoomClient::Members(), false, &RoomMember::isLocalOnly) <= 1)
      DebugWindow::Label("Data not representative, you need at least two player");
    DebugWindow::Label(Text("Download:", downloadByteSpeed, " Bytes/s"));
    DebugWindow::Label(Text("Upload:", uploadByteSpeed, " Bytes/s"));
  }
};
COMPONENT(NetworkStatsGui);

namespace {
void OpenIfWanted() {
  if (Game::Options().Last("--network-statistics")) Singleton<NetworkStatsGui>();
}

const Trackable listener;
// Subscribes as a side effect of initializing the constant, so the window can open once the game
// has; the value itself is not used.
const bool windowIsEntered = (Game::opened.Subscribe(listener, OpenIfWanted),
                              StartOption::Enter({"--network-statistics", "",
                                                  "shows what passes between the game and its room server"}));
}  // namespace

// How much a client may send. The room server dismisses whoever sends more, so a game keeps to it by itself,
// whatever the others make it answer.
#pragma once
#include <algorithm>
#include <map>

#include "network/rooms/room.h"

struct SendingLimit {
  static constexpr double SavedSeconds = 8;  // for which a client may have saved up

  // For how many seconds of what a client may send this counts. The master speaks for the whole match, and
  // hands a newcomer hundreds of things at once.
  static double PriceOf(size_t messages, size_t bytes, bool isMaster) {
    constexpr double MessagesEachSecond = 500, BytesEachSecond = 64 * 1024, MastersShare = 4;
    return std::max(static_cast<double>(messages) / MessagesEachSecond,
                    static_cast<double>(bytes) / BytesEachSecond) /
           (isMaster ? MastersShare : 1);
  }
};

// What this game has sent in a room, and who made it do so: what it sends while it handles a member's message
// counts as that member's, whichever message it is.
class SendingAccount {
 public:
  int asker = 0;  // whose message is being handled

  void Book(double price, double now) {
    busyUntil = std::max(busyUntil, now) + price;
    if (asker == 0) return;
    double& until = askedUntil[asker];
    until = std::min(std::max(until, now) + price * MostPlacesInRoom, now + SendingLimit::SavedSeconds);
  }
  // Far from the limit, since all that a line has held back for seconds reaches the server at once.
  bool IsBusy(double now) const { return busyUntil - now > 1; }
  // Everybody may make a busy game send an equal share. Less than that is never refused, and the nearer the
  // limit is, the less of what somebody has saved up counts.
  bool MayAsk(int member, double now) const {
    const auto asked = askedUntil.find(member);
    return !IsBusy(now) || asked == askedUntil.end() ||
           asked->second - now <= std::max(0.0, SendingLimit::SavedSeconds / 2 - (busyUntil - now));
  }
  void Forget(int member) { askedUntil.erase(member); }

 private:
  double busyUntil = 0;              // when all that was sent would have been sent at the permitted rate
  std::map<int, double> askedUntil;  // the same for each member, at an equal share of that rate
};

// The room server's time, as a client can tell it from answers that were under way for unknown times.
#pragma once
#include <deque>

class SharedClock {
 public:
  bool IsSet() const { return !answers.empty(); }
  double SecondsBetweenQuestions() const { return IsSettled() ? 1 : 0.1; }
  // All but the server's time by this machine's watch.
  void Take(double askedAt, double atServer, double answeredAt);
  double At(double watch);

 private:
  struct Answer {
    double roundTrip, offset;
  };
  std::deque<Answer> answers;
  double offset = 0, goal = 0, readAt = 0;
  bool IsSettled() const { return answers.size() >= 5; }
};

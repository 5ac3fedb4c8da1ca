// What takes time is believed only as often as there was time for it, and each second counts once. What is
// sent at once was done since the last of its kind. What comes late may also have been done before that.
#pragma once
#include "backend_server/endpoint.h"

class SpareTime {
 public:
  SpareTime(const Request& request, std::int64_t& last, double& left, double most);

  double Seconds() const { return isLate ? left + since : since; }
  void Spend(double seconds);

 private:
  const std::int64_t now;
  const bool isLate;
  const double most;
  std::int64_t& last;
  double& left;  // of the time before the last
  double since;
};

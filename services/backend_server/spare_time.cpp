/*
 * Checks claimed durations against the time that has passed: the constructor caps that time, and
 * Spend uses it up.
 */
#include "backend_server/spare_time.h"

#include <cmath>

SpareTime::SpareTime(const Request& request, std::int64_t& last, double& left, double most)
    : now(request.now),
      isLate(request.form.Flag("resent")),
      most(std::max(0., most)),
      last(last),
      left(left),
      since(std::min(request.Since(last), this->most)) {}

void SpareTime::Spend(double seconds) {
  if (!isLate) left += std::exchange(since, 0);
  left -= seconds;
  // Late, with left 5 and since 10: spending 9 leaves since 6.
  since = std::max(0., since + std::min(0., left));
  left = std::clamp(left, 0., most);
  last = now - std::llround(since);
}

// Leads a camera from stop to stop, round and round. Heights count from the ground.
#include "base/clock.h"
#include "base/easing.h"
#include "objects/component_entry.h"
#include "picture/ground.h"

struct TourStop {
  MEMBERS(TourStop);
  FIELD(Vector3, eye);
  FIELD(Vector3, sight);
};

class CameraTour : public Component {
  MEMBERS(CameraTour);
  FIELD(std::vector<TourStop>, stops);
  FIELD(float, secondsBetween) = 5;

 private:
  // Where no ground is found, the height is taken from zero.
  static Vector3 OverGround(Vector3 place) {
    const std::optional<GroundPoint> ground = Ground::At(place);
    return place + Up * (ground ? ground->height : 0);
  }

  void Update() override {
    if (stops.empty() || secondsBetween <= 0) return;
    // With 5 seconds between stops, second 12 gives way 2.4 and share 0.4, which eases to 0.352.
    // Of three stops it leads from the last back to the first.
    const float way = Clock::Now() / secondsBetween, share = way - std::floor(way);
    const float eased = share * share * (3 - 2 * share);
    const TourStop &from = stops[size_t(way) % stops.size()], &to = stops[size_t(way + 1) % stops.size()];
    const Vector3 eye = OverGround(Blend(from.eye, to.eye, eased));
    // The ground is added after blending, so that the path follows hills between two stops.
    Object().MoveTo({eye, Along(OverGround(Blend(from.sight, to.sight, eased)) - eye)});
  }
};
COMPONENT(CameraTour);

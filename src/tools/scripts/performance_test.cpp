// Two ways to do the same thing, a million times each.
#include "base/log.h"
#include "network/rooms/watch.h"
#include "objects/component_entry.h"
#include "overlays/readings.h"

class PerformanceTest : public Component {
  MEMBERS(PerformanceTest);
  FIELD(Ref<SceneObject>, testObject);

 private:
  // Runs the work once and logs its time. The result goes into the line as well, so the work
  // counts for something and the two methods can be checked against each other.
  static void Compare(int method, const std::function<std::string()>& run) {
    const double start = WatchTime();
    const std::string result = run();
    Log::Info("Method ", method, " took: ", Fixed((WatchTime() - start) * 1000, 0), " ms ", result);
  }

  template <class Way>
  static std::string Transformed(Way&& way) {
    Vector3 sum;
    // Adds up what each round returns, so that no round goes unused, and reports the mean.
    for (int i = 0; i < Rounds; i++) sum += way(Vector3{1, 1, 1});
    return Text(Reading(false), " pos: ", Reading(sum / Rounds));
  }

  static constexpr int Rounds = 1000000;

  void FirstFrame() override {
    const SceneObject& own = Object();
    // Worked out once and outside the timing, so method 2 pays for the product alone.
    const Pose inverse = Inverse(own.World());
    Compare(1, [&] { return Transformed([&](Vector3 point) { return own.ToLocal(point); }); });
    Compare(2, [&] { return Transformed([&](Vector3 point) { return inverse * point; }); });

    // The bare pointer keeps its address after Destroy, so method 2 only tells whether there was
    // an object to begin with. It is compared but not followed from then on.
    SceneObject* plain = testObject.Get();
    if (plain) plain->Destroy();
    const auto count = [](auto&& isThere) {
      int there = 0;
      for (int i = 0; i < Rounds; i++) there += isThere();
      // True only if every single round said yes.
      return Reading(there == Rounds);
    };
    Compare(1, [&] { return count([&] { return static_cast<bool>(testObject); }); });
    Compare(2, [&] { return count([&] { return plain != nullptr; }); });
  }
};
COMPONENT(PerformanceTest);

// A jaw snaps at any robot that comes between the points of its shape.
#include "base/clock.h"
#include "base/text.h"
#include "objects/component_entry.h"
#include "picture/display.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "weapons/melee/contact_damagers.h"
#include "weapons/melee/melee.h"

// Casts a ray across each gap between a start and a stop point, and sets biting on the
// InCollisionDamager beside it when a robot is met. That flag just makes the pieces snap; the
// damage comes from the damager's own checks.
class Jaw : public Component {
  MEMBERS(Jaw);

 private:
  static constexpr float BitesFor = .5f;
  struct Gap {
    Ref<SceneObject> raycastStart, raycastStop;
  };
  std::vector<Gap> gaps;
  Ref<Player> player;
  Ref<InCollisionDamager> teeth;
  float timeLastBite = -10;

  void FirstFrame() override {
    player = Object().FindAbove<Player>();
    teeth = Object().Find<InCollisionDamager>();
    Visual* shape = Object().Find<Visual>();
    // If this returns, gaps stays empty and Update stops at its first test, so it needs no tests
    // of player or teeth.
    if (!player || !teeth || !shape || !Display::IsOpen()) return;
    // Counts from 0 up to the first missing number: after 0, 1 and 3, the last is not found.
    for (int i = 0; SceneObject* start = shape->Node(Text("raycastStart", i)); i++)
      gaps.push_back({start, shape->Node(Text("raycastStop", i))});
  }

  void Update() override {
    // A bite lasts at least half a second, without new rays; after that the jaw looks in each
    // frame until it bites again.
    if (gaps.empty() || Clock::Since(timeLastBite) <= BitesFor) return;
    teeth->biting = player->IsAlive() && std::ranges::any_of(gaps, [&](const Gap& gap) {
                      const Vector3 from = gap.raycastStart->Position(), to = gap.raycastStop->Position();
                      return ReachFor(*player, {from, Unit(to - from)}, Distance(from, to)).has_value();
                    });
    if (teeth->biting) timeLastBite = Clock::Now();
  }
};
COMPONENT(Jaw);

// Whether rays find bodies that leap about: ./play --scene raycasts. In each frame some of them go somewhere
// else and change how they collide, and then a ray must hit one of them.
#include "base/clock.h"
#include "base/easing.h"
#include "base/log.h"
#include "base/random.h"
#include "device/debug_window.h"
#include "objects/component_entry.h"
#include "objects/game.h"
#include "objects/scene.h"
#include "objects/update_order.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "physics/rigid_body.h"

// Update scatters the bodies and LateUpdate then aims at one of them, so each ray meets bodies
// that have only just leapt. The window shows the tally and changes the settings while this runs.
class RaycastCamTest : public Component {
  MEMBERS(RaycastCamTest);
  static constexpr int order = UpdateOrder::Last;
  FIELD(Asset<Template>, rigidbodyTemplate);
  FIELD(float, count) = 100;
  FIELD(float, chanceToMove) = 10;  // percent
  FIELD(Vector2, radiusMinMax){30, 3000};

  void SetChanceToMove(float share) { chanceToMove = share * 100; }
  // The bodies are made anew because their number is fixed when they are placed. This also sets
  // the tally back to zero.
  void SetCount(float wanted) {
    count = Round(wanted);
    Respawn();
  }

 private:
  // A body and the pose it was placed in, to which it returns in frames when it doesn't leap.
  struct Copy {
    Ref<RigidBody> body;
    Pose home;
  };
  std::vector<Copy> copies;
  int hits = 0, misses = 0;

  void FirstFrame() override {
    Game::targetFrameRate = 60;
    Respawn();
    DebugWindow::Show(*this, "Raycasts", [this] { Draw(); });
  }

  void Draw() {
    // The sliders work on copies, so a change goes through the setters: a share of 0.1 becomes 10
    // percent. The two distances are written directly and count for leaps from then on, while
    // homes stay put until the next respawn.
    float share = chanceToMove / 100, wanted = count;
    if (DebugWindow::Slider("chance to move", share, 0, 1)) SetChanceToMove(share);
    if (DebugWindow::Slider("count", wanted, 1, 500)) SetCount(wanted);
    DebugWindow::Slider("nearest", radiusMinMax.x, 1, 3000);
    DebugWindow::Slider("farthest", radiusMinMax.y, 1, 3000);
    // At least 1 below the line avoids dividing by zero before the first ray. Three hits and one
    // miss give 75.00%.
    DebugWindow::Label(Text("Hits: ", hits, "\nNonhits: ", misses, "\nHit %: ",
                            Fixed(100.f * float(hits) / float(std::max(hits + misses, 1)), 2), "%"));
  }

  void Respawn() {
    // A body that is already gone is passed over.
    for (const Copy& copy : copies)
      if (copy.body) copy.body->Object().Destroy();
    copies.clear();
    hits = misses = 0;
    Log::Info("Resetting all ", Clock::FrameNumber());
    // Found by the name of its class in test_loggers.cpp, so the two must be renamed together.
    // Only the first body gets it, which keeps the log to one position a frame.
    const ComponentType& logger = *ComponentType::Named("rigidbodylogscript");
    for (int i = 0; i < static_cast<int>(count); i++) {
      SceneObject& object = rigidbodyTemplate->Place(Somewhere());
      Scenes::Keep(object);
      RigidBody& body = *object.Find<RigidBody>();
      body.isInterpolated = true;
      copies.push_back({body, object.World()});
      if (i == 0) object.Add(logger);
    }
  }

  // Distances count from the origin of the world, not from the camera. The facing is drawn apart
  // from the place.
  Pose Somewhere() const {
    const Vector3 way = Unit(Chance().InSphere());
    return {way * Chance().Real(radiusMinMax.x, radiusMinMax.y), Along(Unit(Chance().InSphere()))};
  }

  void Update() override {
    const auto byChance = [] { return Chance().Whole(0, 2) == 1; };
    for (const auto& [body, home] : copies) {
      const bool moves = Chance().Real(0, 100) < chanceToMove;
      // Whatever doesn't leap is put back home, which also undoes any drift since the last frame.
      // It keeps the collision settings from its last leap.
      body->Object().MoveTo(moves ? Somewhere() : home);
      if (!moves) continue;
      body->detectsCollisions = byChance();
      body->isKinematic = byChance();
      body->isInterpolated = byChance();
    }
  }

  void LateUpdate() override {
    constexpr float Width = 1;
    if (copies.empty()) return;
    RigidBody& goal = *OneOf(copies).body;
    // Update may have switched these off for the chosen body, and a miss would then prove nothing.
    goal.detectsCollisions = true;
    goal.isKinematic = false;
    const Vector3 eye = Object().Position();
    const Ray ray{eye, Unit(goal.Object().Position() - eye)};
    Object().TurnTo(Along(ray.direction));
    // Any body counts as a hit, so one that stands in front of the goal will do.
    if (CastRay(ray, NoLimit)) {
      hits++;
      return;
    }
    Log::Error("Did not hit! ", Clock::Now(), " ", ++misses);
    // Tries the same line again with some width, to tell a near miss from a ray that found nothing
    // at all.
    if (const auto hit = CastSphere(ray, Width, NoLimit))
      Log::Error("DID HIT SPHERECAST! ", hit->collider->Object().name);
  }
};
COMPONENT(RaycastCamTest);

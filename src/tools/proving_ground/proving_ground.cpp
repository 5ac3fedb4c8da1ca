#include "base/random.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "physics/rigid_body.h"
#include "physics/solid_landscape.h"
#include "physics/world.h"
#include "picture/particles.h"
#include "picture/visual.h"
#include "proving_ground/chase_camera.h"
#include "proving_ground/trial_driver.h"

// Sends a column of cars round a circuit, and sets off a charge among them now and then.
// The last car is the person's.
class ProvingGround : public Component {
  MEMBERS(ProvingGround);
  FIELD(Ref<SolidLandscape>, landscape);
  FIELD(Ref<ChaseCamera>, camera);
  FIELD(std::vector<Asset<Template>>, cars);  // taken in turn
  FIELD(std::vector<Color>, colors);          // likewise
  FIELD(std::vector<Vector2>, circuit);       // x and z of its stops; it never meets itself head on
  FIELD(float, clearance) = 3;                // from walls: a column swings wider than a single car
  FIELD(int, carCount) = 20;
  FIELD(float, gravity) = 20;
  FIELD(float, secondsBetweenBlasts) = 5;
  FIELD(float, blastImpulse) = 9000;  // rocks a car, but leaves it on its wheels
  FIELD(float, blastScale) = 3;

 private:
  Random random{1};

  void FirstFrame() override {
    World::gravity = Up * -gravity;
    const Vector2 half = landscape->map->places.playable;
    Paths::Build(*Object().InScene(),
                 {.radius = clearance, .within = Box::Around({}, {2 * half.x, 400, 2 * half.y})});
    std::vector<Vector3> stops;
    for (const Vector2 stop : circuit) stops.push_back(OnPaths({stop.x, 0, stop.y}));
    for (int number = 0; number < carCount; number++) PlaceCar(number, stops);
    Every(secondsBetweenBlasts, &ProvingGround::SetOffCharge);
  }

  void Destroyed() override { World::gravity = World::UsualGravity; }

  Vector3 OnPaths(Vector3 place) const {
    constexpr float SearchRadius = 10;
    place.y = landscape->map->HeightAt(place);
    return Paths::Nearest(place, SearchRadius).value_or(place);
  }

  void PlaceCar(int number, const std::vector<Vector3>& stops) {
    constexpr int Abreast = 2;
    constexpr float Gap = 7;
    const Pose start = Object().World();  // the head of the column
    Vector3 place = start * Vector3{(number % Abreast - 0.5f) * Gap, 0, -number * Gap / Abreast};
    place.y = landscape->map->HeightAt(place) + 0.5f;
    SceneObject& car = cars[number % cars.size()]->Place({place, start.rotation});
    if (!colors.empty()) car.Find<Figure>()->coat.color = colors[number % colors.size()];
    TrialDriver& driver = *car.Find<TrialDriver>();
    driver.stops = stops;
    driver.listensToKeys = number == carCount - 1;
    camera->Follow(car);
  }

  void SetOffCharge() {
    constexpr float Ahead = 22, Scatter = 8, Radius = 12, Lift = 4;
    const SceneObject& car = *camera->target.Get();
    const Vector3 above =
        car.ToWorld(Forward * Ahead) + OnPlane(random.InSphere(), Up) * Scatter + Up * Scatter;
    const std::optional<Hit> ground = CastRay({above, -Up}, INFINITY, {Layers::Mask({"Default"})});
    if (!ground) return;
    EffectStyle style;
    style.scale = blastScale;
    Effects::Play("Big_Explosion", {ground->point + ground->normal, Along(ground->normal)}, style);
    for (const Collider* collider : Overlap(ground->point, Radius, {Layers::Mask({"WheelCollider"})}))
      collider->Body()->Blast(blastImpulse, ground->point, Radius, Lift, PushKind::Impulse);
  }
};
COMPONENT(ProvingGround);

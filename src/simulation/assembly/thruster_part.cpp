/*
 * Places the thruster's nozzle for the robot's side and runs the flame in it. RecalculatePositions
 * must come first, since it makes the flame that the other methods use; until then SetBurning does
 * nothing. LateUpdate moves the burning flame between stern and bow.
 */
#include "assembly/thruster_part.h"

#include "assembly/part_object.h"
#include "catalogue/cosmetics.h"
#include "objects/component_entry.h"
#include "picture/particles.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"

COMPONENT(ThrusterPart);

void ThrusterPart::RecalculatePositions() {
  if (!player->turboTrailPos) return;
  CopyPlace(Object(), *player->turboTrailPos);
  const std::string shape = player->LooksAlien() ? "thruster_alien" : "thruster_human";
  if (!nozzle || nozzle->name != shape) {
    // The flame hangs below the nozzle, so both are made anew when the side changes.
    if (nozzle) nozzle->Discard();
    Visual& visual = Visual::Place(shape, Object());
    nozzle = visual.Object();
    flame = visual.Node("flame")->AddChild("Flame").Add<Particles>(
        [](Particles& made) { made.playsAtOnce = false; });
  }
  ApplyThrusterColor();
}

const Gradient* ThrusterPart::FlameColors() const {
  const Thruster& thruster = static_cast<const Thruster&>(*playerCustomizable);
  return thruster.TypeOfThruster == ThrusterType::Default ? nullptr : &thruster.thrusterColor;
}

void ThrusterPart::ApplyThrusterColor() {
  flame->effect = player->LooksAlien() ? "TurboFlame_Alien" : "TurboFlame_Human";
  flame->ramp = FlameColors();
  // A burning flame starts afresh with the new look. This also lights a flame just made for a new
  // nozzle, as that doesn't play by itself.
  if (!isBurning) return;
  flame->Stop();
  flame->Clear();
  flame->Play();
}

// In reverse it pushes from the bow: as far ahead as the stern is behind, but not from thin air.
void ThrusterPart::LateUpdate() {
  if (!isBurning || !flame || !player->bodyCenter) return;
  SceneObject& object = flame->Object();
  // Back to the nozzle first, as the last frame may have left it at the bow and the stern is
  // measured from here.
  object.local = {};
  if (player->carController->ShapedInput().y >= 0) return;
  const SceneObject& hull = *Object().Parent();
  const Pose stern = Inverse(hull.World()) * object.World();
  const SceneObject& body = *player->bodyCenter;  // its scale is the hull's size
  const float middle = body.local.position.z;
  // With the middle at 0, the stern at -2 and a hull 3 long, the bow is at min(2, 1.5) = 1.5, the
  // hull's front end.
  const Vector3 bow{stern.position.x, stern.position.y,
                    middle + std::min(middle - stern.position.z, body.localScale.z / 2)};
  object.MoveTo(hull.World() * Pose{bow, About(Up, 180) * stern.rotation});
}

void ThrusterPart::SetBurning(bool burning) {
  // Repeated calls with the same value don't restart the flame.
  if (!flame || std::exchange(isBurning, burning) == burning) return;
  burning ? flame->Play() : flame->Stop();
}

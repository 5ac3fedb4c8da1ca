#include "wrecks/burnt_shapes.h"

#include "assembly/vehicle_body_references.h"
#include "catalogue/body.h"
#include "picture/visual.h"
#include "robot/player.h"

namespace {
// Tracks lie still on a wreck, also where their treads were running one by
// one, and a rotor was only out of the way of the sights.
bool IsLeft(const SceneObject& object) {
  if (object.name.ends_with("_tread")) return false;
  return object.IsActive() || object.name.ends_with("_rest") || object.name.starts_with("helicopter_blade");
}

Placement Within(const Placement& whole, const Placement& place) {
  return {{whole * place.pose.position, whole.pose.rotation * place.pose.rotation},
          Scale(whole.scale, place.scale)};
}

WreckPiece* VisitShape(const Asset<Model>& living, const Placement& place, WreckPiece& carrier,
                       const LeftShape& visit) {
  if (living->pieces.empty()) return visit(BurntShapeOf(living), place, carrier);
  if (const auto fixed = Assets::Find<Model>(living->fixedPart)) visit(BurntShapeOf(fixed), place, carrier);
  std::vector<WreckPiece*> carriers;
  for (const ModelPiece& piece : living->pieces) {
    WreckPiece* own = piece.parent >= 0 ? carriers[piece.parent] : &carrier;
    carriers.push_back(
        own ? VisitShape(Assets::Find<Model>(piece.model), Within(place, piece.place), *own, visit)
            : nullptr);
  }
  return &carrier;
}
}  // namespace

Asset<Model> BurntShapeOf(const Asset<Model>& living) {
  std::string name = living->name;
  if (name.ends_with("_fast")) name.replace(name.size() - 4, 4, "slow");  // a rotor's blur
  const Asset<Model> burnt = Assets::Find<Model>(name + "_wreck");
  return burnt ? burnt : living;
}

// Where the flanks had given way to tracks or legs, they are not back.
Asset<Model> HullWreckOf(const Player& robot) {
  const Body& body = *robot.body;
  const Asset<Model> bare = robot.vehicleBodyReferences->showsFlanks
                                ? nullptr
                                : Assets::Find<Model>(body.objectPrefab + "_bare_wreck");
  return bare ? bare : Assets::Find<Model>(body.GetWreckPrefab(body.TypeOfBody));
}

void VisitShapes(const SceneObject& part, WreckPiece& carrier, const LeftShape& visit) {
  if (!IsLeft(part)) return;
  const Visual* visual = part.Find<Visual>();
  WreckPiece* own = &carrier;
  if (visual && visual->shape)
    own = VisitShape(visual->shape, {part.World(), part.WorldScale()}, carrier, visit);
  if (!own) return;
  for (const auto& child : part.Children()) VisitShapes(*child, *own, visit);
}

/*
 * Builds a robot for show out of named models and sets it on the ground. Created places the
 * chassis, hangs the body on it and then arms, addons, turret and guns on the body, so the hull
 * must exist before all of these. FirstFrame later lifts and tilts the whole.
 */
#include "tools/showroom/exhibit.h"

#include "objects/component_entry.h"
#include "picture/ground.h"

COMPONENT(Exhibit);

// Mudguards hang on the arms of wheels, and would float without them.
static void HideGuards(Visual& hull) {
  const Asset<Model> whole = hull.shape;
  const std::vector<Ref<Visual>>& pieces = hull.Unfold();
  // One index serves both lists, so the unfolded pieces must come in the order of the model's own.
  for (size_t i = 0; i < pieces.size(); i++) {
    const ModelAnchor* anchor = whole->Anchor(whole->pieces[i].anchor);
    if (anchor && anchor->under.starts_with("wheelLegs")) pieces[i]->Object().SetActive(false);
  }
}

void Exhibit::Created() {
  Object().Add<Figure>([&](Figure& figure) { figure.coat = coat; });
  Visual& chassis = Visual::Place("movement_" + movement, Object());
  Visual* carried = chassis.Hang("body_" + body, "head");
  // A chassis that can't carry the body leaves it standing on the exhibit itself.
  Visual& hull = carried ? *carried : Visual::Place("body_" + body, Object());
  for (int i = 0; i < 4 && !arms.empty(); i++) hull.Hang("body_arm_" + arms, Text("wheelLegs_", i));
  if (arms.empty()) HideGuards(hull);
  AddAddons(hull);
  Visual* top = turret.empty() ? nullptr : hull.Hang("turret_" + turret, "turret");
  // Gun 0 tries the anchor guns_0 of the turret first, then the one of the same name on the hull.
  for (size_t i = 0; i < guns.size(); i++)
    if (!top || !top->Hang("weapon_" + guns[i], Text("guns_", i)))
      hull.Hang("weapon_" + guns[i], Text("guns_", i));
}

void Exhibit::AddAddons(Visual& hull) const {
  constexpr Vector3 FitToBody{1 / 1.9f, 1,
                              1 / 3.5f};  // they are drawn for this size, and the anchor has the body's
  // Counts up just for addons that are neither "around" nor "front": mounts "around", "", "front",
  // "" take bodyCenter, body_addon_1, front, body_addon_2.
  int slot = 1;
  for (const std::string& name : addons) {
    const Asset<Model> addon = Assets::Find<Model>("addon_" + name);
    const std::string mount = addon ? addon->mount : "";
    Visual* hung = hull.Hang("addon_" + name, mount == "around"  ? "bodyCenter"
                                              : mount == "front" ? mount
                                                                 : Text("body_addon_", slot++));
    if (hung && mount == "around") hung->Object().localScale = Scale(hung->Object().localScale, FitToBody);
  }
}

void Exhibit::FirstFrame() {
  const Vector3 place = Object().Position();
  // Adds the ground to the height, so a second run would lift it twice.
  if (const std::optional<GroundPoint> ground = Ground::At(place))
    Object().MoveTo({{place.x, place.y + ground->height, place.z},
                     Along(OnPlane(Object().Ahead(), ground->normal), ground->normal)});
}

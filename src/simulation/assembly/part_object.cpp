/*
 * Turns a name into an object below the given parent. PlacePartObject goes through the pool, which
 * falls back on MakePartObject; that one places the template and adds the shape of the same name
 * if there is one, or places the bare shape where no template exists.
 */
#include "assembly/part_object.h"

#include "assembly/instantiation_pool.h"
#include "picture/visual.h"

SceneObject& PlacePartObject(const std::string& name, SceneObject& parent) {
  return GameObjectInstantiationPool::Instantiate(name, parent);
}

SceneObject& MakePartObject(const std::string& name, SceneObject& parent) {
  const Asset<Template> authored = Assets::Find<Template>(name);
  if (!authored) return Visual::Place(name, parent).Object();
  return authored->PlaceUnder(parent, [&](SceneObject& object) {
    if (const Asset<Model> shape = Assets::Find<Model>(name))
      object.Add<Visual>([&](Visual& visual) { visual.shape = shape; });
  });
}

// By way of the common parent rather than the world, whose numbers are coarse far from its middle.
void CopyPlace(SceneObject& object, const SceneObject& model) {
  object.local = model.local;
  object.localScale = model.localScale;
  for (const SceneObject* outer = model.Parent(); outer && outer != object.Parent();
       outer = outer->Parent()) {
    // A pose carries no scale, so the position is scaled by hand first. Without rotation, a mount
    // at x 1 below a node at x 3 with scale 2 ends up at 3 + 2 * 1 = 5.
    object.local =
        outer->local * Pose{Scale(object.local.position, outer->localScale), object.local.rotation};
    object.localScale = Scale(object.localScale, outer->localScale);
  }
}

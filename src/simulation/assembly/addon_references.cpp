#include "assembly/addon_references.h"

#include "objects/component_entry.h"
#include "picture/visual.h"

COMPONENT(AddonReferences);

AddonReferences* AddonReferences::Read(SceneObject& part) {
  Visual* shape = part.Find<Visual>();
  if (!shape) return nullptr;
  std::vector<Ref<SceneObject>> turrets;
  while (SceneObject* place = shape->Node(Text("turretOverrides_", turrets.size() + 1)))
    turrets.push_back(place);
  SceneObject* button = shape->Node("selectablePartButtonTransform");
  if (turrets.empty() && !button) return nullptr;
  AddonReferences& references = part.Add<AddonReferences>();
  references.turretOverrides = std::move(turrets);
  references.selectablePartButtonTransform = button;
  return &references;
}

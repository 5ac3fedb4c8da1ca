// Places that a part's shape keeps for the robot around it, as anchors of these names. A part has this only
// where its shape names one of them.
#pragma once
#include <vector>

#include "objects/component.h"

class AddonReferences : public Component {
  MEMBERS(AddonReferences);
  std::vector<Ref<SceneObject>> turretOverrides;  // where the guns stand while it is worn; ..._1 and so on
  Ref<SceneObject> selectablePartButtonTransform;

  static AddonReferences* Read(SceneObject& part);
};

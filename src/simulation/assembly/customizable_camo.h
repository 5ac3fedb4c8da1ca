// The slot of the camo. It dresses the whole robot: paint,
// pattern, and what camo, effect and trail hang on it.
#pragma once
#include "assembly/customized_part.h"

struct CamoObject;

class CustomizableCamo : public CustomizedPart {
  MEMBERS(CustomizableCamo, CustomizedPart);
  std::vector<Ref<SceneObject>> decorations;

  void ApplyCamo();  // at once; Player::RefreshCamoEtc has it done in the next frame
  void SetObjectsVisible(bool visible);

 private:
  bool areObjectsVisible = true;

  void Created() override;
  void Paint();
  void Decorate(const CamoObject& entry);
};

// A thing that always wears the same camo, whoever's it is.
#pragma once
#include "catalogue/part_types.h"
#include "objects/component.h"

struct Camo;
struct Coat;

void WearCamo(Coat& coat, const Camo& camo);

class CamoRenderer : public Component {
  MEMBERS(CamoRenderer);
  FIELD(CamoType, camo){};
  FIELD(bool, applyOnStart) = true;
  void ApplyCamo(CamoType wanted);

 private:
  void FirstFrame() override;
};

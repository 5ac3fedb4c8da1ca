// Makes a map's ground and its obstacles solid, as fixed colliders on children of its object and on its
// layer. Like the picture of the map, they lie around the world's origin.
#pragma once
#include "objects/component.h"
#include "picture/landscape.h"

class SolidLandscape : public Component {
  MEMBERS(SolidLandscape);
  FIELD(Asset<Landscape>,
        map);  // read when it is created; the children are named "Ground" and after their shapes

 private:
  void Created() override;
};

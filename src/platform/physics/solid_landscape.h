// Makes a map's ground and its obstacles solid, as fixed colliders on children of its object and on its
// layer. Like the picture of the map, they lie around the world's origin.
#pragma once
#include "objects/component.h"
#include "picture/landscape.h"

class SolidLandscape : public Component {
  MEMBERS(SolidLandscape);
  static constexpr bool takesLong = true;
  // Read when it is created; unless set, that of the Ground beside
  // it. The children are named "Ground" and after their shapes.
  FIELD(Asset<Landscape>, map);
  // Shapes that collide as their convex skin, so that a hull slides past their posts and ribs.
  FIELD(std::vector<std::string>, smoothShapes);

 private:
  void Created() override;
};

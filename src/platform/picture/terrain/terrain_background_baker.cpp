// Lets the ground beside it be drawn as squares that share one mesh, instead of by a mesh of its own: for
// maps with sides from 1000 m on, whose mesh would be too large.
#include "objects/component_entry.h"
#include "picture/ground.h"

class TerrainBackgroundBaker : public Component {
  MEMBERS(TerrainBackgroundBaker);

 private:
  void Created() override {
    if (Ground* ground = Object().Find<Ground>()) ground->drawInstanced = true;
  }
};

COMPONENT(TerrainBackgroundBaker);

// Colours the ground beside it by a picture of the whole map from above, +x to the right and +z up.
#include "objects/component_entry.h"
#include "picture/ground.h"

class FakeTerrainBasemap : public Component {
  MEMBERS(FakeTerrainBasemap);
  FIELD(Asset<Texture>, basemap);

 private:
  void FirstFrame() override {
    if (Ground* ground = Object().Find<Ground>()) ground->basemap = basemap;
  }
};

COMPONENT(FakeTerrainBasemap);

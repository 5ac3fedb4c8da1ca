// Paints the mesh beside it onto the ground below, instead of showing it. A map's own ruts and markings are
// in its recipe; this is for what only one of the scenes on it has.
#pragma once
#include "picture/visual.h"

struct DecalPaint {
  MEMBERS(DecalPaint);
  FIELD(std::string, surface) = "scorch";  // a `surface` of the recipes, once along the mesh
  FIELD(Color, color){0.03f, 0.025f, 0.022f};
  FIELD(float, amount) = 0.7f;
  FIELD(float, bump) = 0;
  FIELD(bool, tints) = false;  // the colour is one for what lies below: half a grey changes nothing
};

class TerrainDecal : public Component {
  MEMBERS(TerrainDecal);
  FIELD(DecalPaint, material);
  Ref<MeshVisual> Renderer;

 private:
  void Created() override;
};

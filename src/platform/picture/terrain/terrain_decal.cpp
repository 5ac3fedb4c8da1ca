/*
 * Finds the mesh beside it and, if there is one, hides it.
 */
#include "picture/terrain/terrain_decal.h"

#include "objects/component_entry.h"

COMPONENT(TerrainDecal);

void TerrainDecal::Created() {
  Renderer = Object().Find<MeshVisual>();
  if (Renderer) Renderer->SetEnabled(false);
}

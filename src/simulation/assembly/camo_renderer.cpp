#include "assembly/camo_renderer.h"

#include "catalogue/cosmetics.h"
#include "catalogue/player_customizables.h"
#include "objects/component_entry.h"
#include "picture/visual.h"

COMPONENT(CamoRenderer);

void WearCamo(Coat& coat, const Camo& camo) {
  coat.camo = camo.camoTexture;
  coat.camoSpeed = camo.camoMovementSpeed;
  coat.camoRamp = camo.fresnelRampApplication;
  coat.camoRampLight = camo.fresnelOverlayMultiplier;
  coat.camoYMult = camo.camoTextureYMult;
  coat.camoYAdd = camo.camoTextureYAdd;
}

void CamoRenderer::FirstFrame() {
  if (applyOnStart) ApplyCamo(camo);
}

void CamoRenderer::ApplyCamo(CamoType wanted) {
  Visual& visual = *Object().Find<Visual>();
  if (!visual.coat) visual.coat.emplace();
  WearCamo(*visual.coat, PlayerCustomizables::Get(wanted));
}

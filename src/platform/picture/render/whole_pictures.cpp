/*
 * Keeps a second set of surfaces and camos for the figures that ask for whole pictures.
 * FollowFigures gathers what is worn and has BringNext load at most one picture a call, surfaces
 * before camos. Replace refuses until what it needs is there, so a shape keeps its usual pictures
 * meanwhile.
 */
#include "picture/render/whole_pictures.h"

#include <algorithm>

#include "base/clock.h"
#include "picture/gl/textures.h"
#include "picture/render/running.h"
#include "picture/visual.h"

void WholePictures::FollowFigures(const Finishes& finishes) {
  constexpr float KeptFor = 10;  // a robot is gone between its death and its next life
  std::vector<int> wornCamos;
  bool isWorn = false;
  for (const Figure* figure : Running<Figure>::All()) {
    if (!figure->wearsWholePictures) continue;
    isWorn = true;
    const int camo = Finishes::IndexIn(finishes.camos, figure->coat.camo);
    if (camo >= 0 && finishes.camos[camo].picture >= 0) wornCamos.push_back(finishes.camos[camo].picture);
  }
  // Dropping all sets filled and wanted to 0 as well, so the next wearer starts from the first
  // layer.
  if (isWorn) {
    timeLastWorn = Clock::Now();
    BringNext(finishes, wornCamos);
  } else if (surfaces && Clock::Since(timeLastWorn) > KeptFor) {
    *this = {};
  }
}

// Twelve surfaces and two camos take fourteen calls.
void WholePictures::BringNext(const Finishes& finishes, const std::vector<int>& wornCamos) {
  if (!surfaces) {
    wanted = finishes.wornSurfaces;
    surfaces = MakeTileLayers(SurfaceSize, int(wanted));
  }
  if (filled < wanted) {
    FillTileLayer(surfaces, int(filled), finishes.surfaces[filled]);
    filled++;
    return;
  }
  std::erase_if(camos, [&](const auto& one) { return !std::ranges::count(wornCamos, one.first); });
  for (const int picture : wornCamos)
    if (!camos.contains(picture)) {
      camos[picture] = MakeLayers({&finishes.camoPictures[picture], 1});
      return;
    }
}

bool WholePictures::Replace(ShapePictures& pictures, std::optional<int> camo) const {
  // Before anything is worn both counts are 0, which the second test alone would take for
  // complete.
  if (filled == 0 || filled < wanted) return false;
  const auto found = camo ? camos.find(*camo) : camos.end();
  if (camo && found == camos.end()) return false;
  pictures.surfaces = surfaces;
  if (camo) pictures.camos = found->second;
  return true;
}

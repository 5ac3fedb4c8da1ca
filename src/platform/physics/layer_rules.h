// What the layers mean to physics: which of them meet, and which ones a cast looks at.
#pragma once
#include "objects/layers.h"

class Json;
class JsonNotes;

LayerMask LayersMetBy(int layer);  // either of two layers may say that it passes the other
LayerMask UsualCastLayers();       // all but "Ignore Raycast"

constexpr LayerMask LayerBit(int layer) {  // none for a layer that there isn't
  return layer >= 0 && layer < 32 ? LayerMask(1) << layer : 0;
}
constexpr bool HasLayer(LayerMask mask, int layer) {
  return mask & LayerBit(layer);
}

// A mask as a field. In content it is a list of names: ["Default", "NonLocalPlayer"].
struct LayerSet {
  LayerMask mask = 0;
  operator LayerMask() const { return mask; }
};
void ReadJson(const Json& json, LayerSet& set, JsonNotes& notes);
Json WriteJson(const LayerSet& set);

#include "physics/layer_rules.h"

#include "base/content.h"
#include "base/json.h"
#include "base/log.h"

namespace {

struct Rules {
  int edition = -1;
  std::array<LayerMask, 32> met{};
  LayerMask usualForCasts = AllLayers;
};

Rules ReadRules() {
  Rules rules{Content::Edition()};
  rules.met.fill(AllLayers);
  const std::vector<Layer>& layers = Layers::All();
  for (size_t one = 0; one < std::min(layers.size(), rules.met.size()); one++) {
    if (layers[one].name == "Ignore Raycast") rules.usualForCasts &= ~(1u << one);
    if (layers[one].passesAll) {
      for (LayerMask& met : rules.met) met &= ~(1u << one);
      rules.met[one] = 0;
    }
    for (const std::string& name : layers[one].passes) {
      const int other = Layers::Number(name);
      if (!HasLayer(AllLayers, other)) {
        Log::Error("the layer ", layers[one].name, " passes ", name, ", which is no layer");
        continue;
      }
      rules.met[one] &= ~(1u << other);
      rules.met[other] &= ~(1u << one);
    }
  }
  return rules;
}

const Rules& PresentRules() {
  static Rules rules;
  if (rules.edition != Content::Edition()) rules = ReadRules();
  return rules;
}

}  // namespace

LayerMask LayersMetBy(int layer) {
  return HasLayer(AllLayers, layer) ? PresentRules().met[layer] : 0;
}

LayerMask UsualCastLayers() {
  return PresentRules().usualForCasts;
}

void ReadJson(const Json& json, LayerSet& set, JsonNotes& notes) {
  std::vector<std::string> names;
  ReadJson(json, names, notes);
  set.mask = 0;
  for (const std::string& name : names) {
    if (const int layer = Layers::Number(name); layer >= 0)
      set.mask |= 1u << layer;
    else
      notes.Add(Text("has no layer \"", name, "\""));
  }
}

Json WriteJson(const LayerSet& set) {
  std::vector<std::string> names;
  for (const Layer& layer : Layers::All())
    if (HasLayer(set, Layers::Number(layer.name))) names.push_back(layer.name);
  return WriteJson(names);
}

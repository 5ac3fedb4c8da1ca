/*
 * Reads the list of layers from content and turns their names into places in that list and into
 * bit masks.
 */
#include "objects/layers.h"

#include "base/content.h"
#include "base/log.h"

static const bool layersAreKnown = ContentKind::Enter<std::vector<Layer>>("layers");

const std::vector<Layer>& Layers::All() {
  static std::vector<Layer> all;
  static int edition = -1;
  // Stores the new edition while comparing the old one, so the list is read once for each edition.
  if (std::exchange(edition, Content::Edition()) != Content::Edition()) {
    all = {{"Default", {}}};
    Content::Read("layers", all);
  }
  return all;
}

int Layers::Number(std::string_view name) {
  const auto found = std::ranges::find(All(), name, &Layer::name);
  return found == All().end() ? -1 : static_cast<int>(found - All().begin());
}

LayerMask Layers::Mask(std::initializer_list<std::string_view> names) {
  LayerMask mask = 0;
  for (const std::string_view name : names) {
    // Layers 0 and 2 give the mask 5.
    const int number = Number(name);
    if (number < 0)
      Log::Error("there is no layer ", name);
    else
      mask |= 1u << number;
  }
  return mask;
}

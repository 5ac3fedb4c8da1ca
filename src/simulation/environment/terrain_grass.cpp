// Grass that is worked out for the whole map at once: for large maps on which little grows.
#include "base/parallel.h"
#include "environment/grass.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "picture/display.h"
#include "picture/quality.h"

class TerrainGrass : public Grass {
  MEMBERS(TerrainGrass, Grass);
  static constexpr int order = UpdateOrder::Effects;

 private:
  std::vector<Chunk> chunks;  // in rows along x; none before they are needed

  const Chunk* Find(Cell cell) const override {
    return Holds(cell) ? &chunks[cell.y * chunksWidth + cell.x] : nullptr;
  }

  int ChunksAtOnce() const override { return chunksWidth * chunksHeight; }

  void GrowAll() {
    chunks.resize(chunksWidth * chunksHeight);
    InParallel(int(chunks.size()), [&](int i) { chunks[i] = Grow({i % chunksWidth, i / chunksWidth}); });
  }

  void LateUpdate() override {
    if (!Display::IsOpen() || Quality::current.detailDensity <= 0) return;
    if (chunks.empty()) GrowAll();
    Draw(std::min(detailDistance, Quality::current.detailDistance));
  }
};

COMPONENT(TerrainGrass);

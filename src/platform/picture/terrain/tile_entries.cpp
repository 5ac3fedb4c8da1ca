#include "picture/terrain/tile_entries.h"

#include "base/log.h"
#include "picture/gl/context.h"
#include "picture/gl/program.h"
#include "picture/gl/textures.h"
#include "picture/render/units.h"

static constexpr size_t MostSlots = 600;  // as in ground.frag

TileEntries::TileEntries(int side)
    : side(side),
      IndirectionTexture(MakeValueTexture(side, side, GL_R16UI)),
      UpdateIndirectionParamsBuffer(MakeBuffer()),
      IndirectionDataBuffer(MakeBufferOf(std::vector<IndirectionData>(MostSlots))) {
  GLint isSupported = GL_FALSE;
  glGetInternalformativ(GL_TEXTURE_2D, GL_R16UI, GL_INTERNALFORMAT_SUPPORTED, 1, &isSupported);
  Log::Info("indirection texture width : ", side);
  Log::Info("is indirection texture format supported : ", TrueOrFalse(isSupported));
}

void TileEntries::PlaceTile(int slot, vec2 offset, float size) {
  const IndirectionData data{offset, size};
  glNamedBufferSubData(IndirectionDataBuffer, GLintptr(slot * sizeof data), sizeof data, &data);
}

void TileEntries::Show(int slot, vec2 offset, float size) {
  const Region region{ivec2(offset * float(side)), int(size * float(side))};
  if (GlContext::IsSoftware()) {  // which computes a hundred times slower than it clears
    const auto entry = GLushort(slot);
    glClearTexSubImage(IndirectionTexture, 0, region.from.x, region.from.y, 0, region.side, region.side, 1,
                       GL_RED_INTEGER, GL_UNSIGNED_SHORT, &entry);
    return;
  }
  // The card works on all of a list at once, so what lies on top needs one of its own.
  if (std::ranges::any_of(pendingRegions, [&](const Region& other) { return region.Meets(other); })) Write();
  pendingRegions.push_back(region);
  const int block = std::min(region.side, UpdateIndirectionParamsMaxWidth);
  for (int x = 0; x < region.side; x += block)
    for (int y = 0; y < region.side; y += block) pending.push_back({slot, block, region.from + ivec2(x, y)});
}

void TileEntries::Write() {
  static const Program program = Program::Computing("tile_entries");
  constexpr int Workers = 64;  // as in tile_entries.comp
  if (pending.empty()) return;
  Refill(UpdateIndirectionParamsBuffer, pending);
  glUseProgram(program);
  glBindBufferBase(GL_SHADER_STORAGE_BUFFER, 1, UpdateIndirectionParamsBuffer);
  glBindImageTexture(0, IndirectionTexture, 0, false, 0, GL_WRITE_ONLY, GL_R16UI);
  glUniform1i(0, GLint(pending.size()));
  glDispatchCompute(GLuint(pending.size() + Workers - 1) / Workers, 1, 1);
  glMemoryBarrier(GL_SHADER_IMAGE_ACCESS_BARRIER_BIT | GL_TEXTURE_FETCH_BARRIER_BIT);
  pending.clear();
  pendingRegions.clear();
}

void TileEntries::Bind() const {
  glBindTextureUnit(GroundEntriesUnit, IndirectionTexture);
  glBindBufferBase(GL_UNIFORM_BUFFER, GroundTilesBlock, IndirectionDataBuffer);
}

#include "widgets/draw/interface_pass.h"

#include "picture/display.h"
#include "picture/gl/context.h"
#include "picture/gl/program.h"
#include "picture/gl/textures.h"
#include "widgets/draw/kept_layer.h"

namespace {
class InterfacePass {
 public:
  void Draw() {
    painter.PaintAllShown();
    if (painter.batches.empty()) return;
    glEnable(GL_BLEND);
    glBindVertexArray(layout);
    if (isSoftware && layer.Follow(painter))
      DrawLayer();
    else
      DrawBatches();
    glDisable(GL_BLEND);
  }

 private:
  using Vertex = InterfacePainter::Vertex;
  // One for each kind of paint source, then the layer's.
  static constexpr std::array Defines{"PLAIN", "ATLAS", "PICTURE", "OPAQUE_PICTURE", "LAYER"};
  const bool isSoftware = GlContext::IsSoftware();
  InterfacePainter painter;
  KeptLayer layer;
  GlTexture atlas = MakeBlankTexture(ShapeAtlas::Side, ShapeAtlas::Side, GL_R8);
  GlBuffer vertices = MakeBuffer(), indices = MakeBuffer();
  GlVertexArray layout = MakeVertexArray(vertices, sizeof(Vertex),
                                         {{2, GL_FLOAT, offsetof(Vertex, place)},
                                          {2, GL_FLOAT, offsetof(Vertex, source)},
                                          {4, GL_UNSIGNED_BYTE, offsetof(Vertex, color), Attribute::AsShare}},
                                         indices);
  std::array<const Program*, Defines.size()> programs{};

  bool Use(size_t number, GLuint picture) {
    const Program*& program = programs[number];
    if (!program) program = &Program::Named("interface", "interface", Defines[number]);
    if (!*program) return false;
    glUseProgram(*program);
    glUniform2f(0, Display::Size().x, Display::Size().y);
    glBindTextureUnit(0, picture);
    return true;
  }

  void DrawBatches() {
    if (const auto [first, count] = painter.atlas.TakeChangedRows(); count > 0)
      glTextureSubImage2D(atlas, 0, 0, first, ShapeAtlas::Side, count, GL_RED, GL_UNSIGNED_BYTE,
                          &painter.atlas.Pixels()[first * ShapeAtlas::Side]);
    Refill(vertices, painter.vertices);
    Refill(indices, painter.indices);
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    for (const InterfacePainter::Batch& batch : painter.batches)
      if (Use(batch.source.kind, batch.source.texture ? OnCard(*batch.source.texture) : GLuint{atlas}))
        glDrawElements(GL_TRIANGLES, batch.count, GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(batch.first * sizeof(std::uint32_t)));
  }

  void DrawLayer() {
    if (!layer.IsDrawn()) {
      layer.Begin();
      DrawBatches();
      layer.End(painter);
      Refill(vertices, layer.covered);
    }
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    if (Use(Defines.size() - 1, layer.Picture())) glDrawArrays(GL_TRIANGLES, 0, layer.covered.size());
  }
};
}  // namespace

void DrawInterfaceWithDisplay() {
  static const Mortal wholeRun;
  static bool isAsked = false;
  if (std::exchange(isAsked, true)) return;
  Display::drawingInterface.Tell(wholeRun, [] {
    static InterfacePass& pass = *new InterfacePass;  // never freed: the driver may be gone by then
    pass.Draw();
  });
}

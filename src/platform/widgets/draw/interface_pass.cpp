#include "widgets/draw/interface_pass.h"

#include "picture/display.h"
#include "picture/gl/program.h"
#include "picture/gl/textures.h"
#include "widgets/draw/interface_painter.h"

namespace {
class InterfacePass {
 public:
  void Draw() {
    painter.PaintAllShown();
    if (painter.batches.empty()) return;
    Upload();
    glEnable(GL_BLEND);
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glBindVertexArray(layout);
    for (const InterfacePainter::Batch& batch : painter.batches) Draw(batch);
    glDisable(GL_BLEND);
  }

 private:
  using Vertex = InterfacePainter::Vertex;
  InterfacePainter painter;
  GlTexture atlas = MakeBlankTexture(ShapeAtlas::Side, ShapeAtlas::Side, GL_R8);
  GlBuffer vertices = MakeBuffer(), indices = MakeBuffer();
  GlVertexArray layout = MakeVertexArray(vertices, sizeof(Vertex),
                                         {{2, GL_FLOAT, offsetof(Vertex, place)},
                                          {2, GL_FLOAT, offsetof(Vertex, source)},
                                          {4, GL_UNSIGNED_BYTE, offsetof(Vertex, color), Attribute::AsShare}},
                                         indices);
  std::array<const Program*, 4> programs{};

  void Upload() {
    if (const auto [first, count] = painter.atlas.TakeChangedRows(); count > 0)
      glTextureSubImage2D(atlas, 0, 0, first, ShapeAtlas::Side, count, GL_RED, GL_UNSIGNED_BYTE,
                          &painter.atlas.Pixels()[first * ShapeAtlas::Side]);
    Refill(vertices, painter.vertices);
    Refill(indices, painter.indices);
  }

  void Draw(const InterfacePainter::Batch& batch) {
    constexpr const char* Defines[] = {"PLAIN", "ATLAS", "PICTURE", "OPAQUE_PICTURE"};
    const Program*& program = programs[batch.source.kind];
    if (!program) program = &Program::Named("interface", "interface", Defines[batch.source.kind]);
    if (!*program) return;
    glUseProgram(*program);
    glUniform2f(0, Display::Size().x, Display::Size().y);
    glBindTextureUnit(0, batch.source.texture ? OnCard(*batch.source.texture) : GLuint{atlas});
    glDrawElements(GL_TRIANGLES, batch.count, GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(batch.first * sizeof(std::uint32_t)));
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

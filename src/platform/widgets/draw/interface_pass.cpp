#include "widgets/draw/interface_pass.h"

#include "picture/display.h"
#include "picture/gl/context.h"
#include "picture/gl/program.h"
#include "picture/gl/rehearsal.h"
#include "picture/gl/textures.h"
#include "widgets/draw/kept_layer.h"

namespace {
class InterfacePass {
 public:
  void Draw() {
    if (Display::IsWarmingUp()) WarmUp();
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

  // The software renderer also tells pictures apart by whether their sides are powers of two.
  void WarmUp() {
    constexpr std::uint8_t Pixels[3 * 3 * 4] = {};
    GLint screen = 0;
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &screen);
    Rehearsal::Of([&] {
      glEnable(GL_BLEND);
      glBindVertexArray(layout);
      const auto draw = [&](size_t program, GLuint picture) {
        if (Use(program, picture)) DrawCorners(0);
      };
      BlendBatches();
      for (const size_t program : {0, 1}) draw(program, atlas);
      for (const auto& [width, height] : {std::pair{2, 2}, {2, 3}, {3, 2}, {3, 3}})
        for (const bool hasSmallerCopies : {false, true})
          for (const size_t program : {2, 3})
            draw(program, MakeTexture(width, height, Pixels, {.hasSmallerCopies = hasSmallerCopies}));
      BlendLayer();
      draw(Defines.size() - 1, MakeBlankTexture(Display::Size().x, Display::Size().y));
      glDisable(GL_BLEND);
    });
    DrawInto(screen, Display::Size().x, Display::Size().y);
  }

  static void BlendBatches() {
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  }
  static void BlendLayer() { glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA); }

  void DrawBatches() {
    if (const auto [first, count] = painter.atlas.TakeChangedRows(); count > 0)
      glTextureSubImage2D(atlas, 0, 0, first, ShapeAtlas::Side, count, GL_RED, GL_UNSIGNED_BYTE,
                          &painter.atlas.Pixels()[first * ShapeAtlas::Side]);
    Refill(vertices, painter.vertices);
    Refill(indices, painter.indices);
    BlendBatches();
    for (const InterfacePainter::Batch& batch : painter.batches)
      if (Use(batch.source.kind, batch.source.texture ? OnCard(*batch.source.texture) : GLuint{atlas}))
        DrawIndexed(batch.first, batch.count);
  }

  void DrawLayer() {
    if (!layer.IsDrawn()) {
      layer.Begin();
      DrawBatches();
      layer.End(painter);
      Refill(vertices, layer.covered);
    }
    BlendLayer();
    if (Use(Defines.size() - 1, layer.Picture())) DrawCorners(layer.covered.size());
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

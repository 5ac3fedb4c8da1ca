/*
 * Draws the interface over the world through GL. Each frame the painter turns the panels into
 * triangles, new atlas shapes and the buffers go to the card, and the batches are drawn in order.
 * With software GL, an interface that stands still is drawn once into a kept layer, and from then
 * on only that layer is laid over the world. One InterfacePass holds all of this state, and the
 * display's drawing event calls it.
 */
#include "widgets/draw/interface_pass.h"

#include <bit>

#include "picture/display.h"
#include "picture/gl/context.h"
#include "picture/gl/program.h"
#include "picture/gl/shader_warm_up.h"
#include "picture/gl/textures.h"
#include "picture/quality.h"
#include "widgets/draw/kept_layer.h"

namespace {
// The warm-up has to come before Begin in Draw, as it runs a Begin and End of its own and so
// leaves blending switched off.
class InterfacePass {
 public:
  void Draw() {
    if (Display::IsWarmingUp()) WarmUp();
    painter.PaintAllShown();
    if (painter.batches.empty()) return;
    if (!isWarm && ShowsPicture()) WarmUpAtOnce();
    Begin();
    if (isSoftware && layer.Follow(painter))
      DrawLayer();
    else
      DrawBatches();
    End();
  }

 private:
  using Vertex = InterfacePainter::Vertex;
  // One for each kind of paint source, then the layer's.
  static constexpr std::array Defines{"PLAIN", "ATLAS", "ATLAS", "PICTURE", "OPAQUE_PICTURE", "LAYER"};
  // The numbers of the programs are those of PaintSource::Kind, 0 to 4, so the two lists must keep
  // the same order; the layer follows as 5.
  static constexpr size_t Layer = Defines.size() - 1;
  const bool isSoftware = GlContext::IsSoftware();
  InterfacePainter painter;
  KeptLayer layer;
  GlTexture atlas = MakeFlatTexture(ShapeAtlas::Side, ShapeAtlas::Side);
  GlSampler sharp = MakeSharpSampler();
  GlBuffer vertices = MakeBuffer(), indices = MakeBuffer();
  // Members are initialised in the order they are declared, so both buffers must stand above the
  // layout that is made from them.
  GlVertexArray layout = MakeVertexArray(vertices, sizeof(Vertex),
                                         {{2, GL_FLOAT, offsetof(Vertex, place)},
                                          {2, GL_FLOAT, offsetof(Vertex, source)},
                                          {4, GL_UNSIGNED_BYTE, offsetof(Vertex, color)}},
                                         indices);
  std::array<const Program*, Defines.size()> programs{};
  const Program* inUse = nullptr;
  bool isWarm = false;

  // Sets up program, picture and sampler for the next draw. On false there is no program to draw
  // with, and the callers leave that draw out.
  bool Use(size_t number, GLuint picture) {
    const Program*& program = programs[number];
    if (!program) program = &Program::Named("interface", "interface", Defines[number]);
    if (!*program) return false;
    // The display's size is sent only when the program changes. Begin forgets the program in use,
    // so each pass sends the size afresh and follows a resized display.
    if (std::exchange(inUse, program) != program) {
      glUseProgram(*program);
      glUniform2f(0, Display::Size().x, Display::Size().y);
    }
    glBindTextureUnit(0, picture);
    // A bound sampler overrides the filters of the texture itself, and 0 gives them back. Shapes
    // that lie on whole pixels, and the layer, are read through the sharp one.
    glBindSampler(0, number == PaintSource::SharpAtlas || number == Layer ? GLuint{sharp} : 0);
    if (number == PaintSource::Picture || number == PaintSource::OpaquePicture)
      glTextureParameterf(picture, GL_TEXTURE_LOD_BIAS, Quality::current.interfaceBias);
    return true;
  }

  // The software renderer also tells pictures apart by whether their sides are powers of two.
  void WarmUp() {
    constexpr std::uint8_t Pixels[3 * 3 * 4] = {};
    ShaderWarmUp::Begin([&] {
      Begin();
      const auto draw = [&](size_t program, GLuint picture) {
        // Drawing no corners puts the program and its state to use without showing anything.
        if (Use(program, picture)) DrawCorners(0);
      };
      for (const size_t program : {PaintSource::Plain, PaintSource::Atlas, PaintSource::SharpAtlas})
        draw(program, atlas);
      // Two stands for any side that is a power of two and three for any other, so these four
      // sizes cover each mixture.
      for (const auto& [width, height] : {std::pair{2, 2}, {2, 3}, {3, 2}, {3, 3}})
        for (const size_t program : {PaintSource::Picture, PaintSource::OpaquePicture}) {
          draw(program, MakeFlatTexture(width, height));
          for (const bool hasSmallerCopies : {false, true})
            draw(program, MakeTexture(width, height, Pixels, {.hasSmallerCopies = hasSmallerCopies}));
        }
      // A premultiplied texture can come as the Atlas kind too, and unlike the atlas its sides
      // need not be powers of two.
      draw(PaintSource::Atlas, MakeFlatTexture(3, 3));
      // A display of 2048 by 1080 is warmed up with a picture of 2 by 3.
      const auto like = [](float side) { return std::has_single_bit(unsigned(side)) ? 2 : 3; };
      draw(Layer, MakeFlatTexture(like(Display::Size().x), like(Display::Size().y)));
      End();
    });
    isWarm = true;
  }

  bool ShowsPicture() const {
    return std::ranges::any_of(painter.batches, [](const InterfacePainter::Batch& batch) {
      return batch.source.kind == PaintSource::Picture || batch.source.kind == PaintSource::OpaquePicture;
    });
  }

  // Once this thread has compiled a program itself, no other can help with its two dozen other states.
  void WarmUpAtOnce() {
    GLint screen = 0;
    // Kept so that the frame bound before the warm-up can be bound again after it.
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &screen);
    WarmUp();
    ShaderWarmUp::FinishSoon();
    DrawInto(screen, Display::Size().x, Display::Size().y);
  }

  void Begin() {
    inUse = nullptr;
    glEnable(GL_BLEND);
    // Colours arrive already multiplied by their alpha, so the source counts in full: half clear
    // white, 0.5 in each channel, over a grey of 0.4 gives 0.5 + 0.5 * 0.4 = 0.7.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glBindVertexArray(layout);
  }

  static void End() {
    glDisable(GL_BLEND);
    glBindSampler(0, 0);
  }

  // As white, multiplied with its alpha.
  void UploadNewShapes() {
    constexpr std::uint32_t EachByte = 0x01010101;
    for (const ShapeAtlas::Area& area : painter.atlas.TakeChanges()) {
      std::vector<std::uint32_t> white;
      white.reserve(area.width * area.height);
      for (int y = area.bottom; y < area.bottom + area.height; y++)
        for (int x = area.left; x < area.left + area.width; x++)
          white.push_back(painter.atlas.Pixels()[y * ShapeAtlas::Side + x] * EachByte);
      glTextureSubImage2D(atlas, 0, area.left, area.bottom, area.width, area.height, GL_BGRA,
                          GL_UNSIGNED_BYTE, white.data());
    }
  }

  void DrawBatches() {
    // Must come before the draws, which may already point at shapes added in this frame.
    UploadNewShapes();
    Refill(vertices, painter.vertices);
    Refill(indices, painter.indices);
    for (const InterfacePainter::Batch& batch : painter.batches)
      if (Use(batch.source.kind, batch.source.texture ? OnCard(*batch.source.texture) : GLuint{atlas}))
        DrawIndexed(batch.first, batch.count);
  }

  void DrawLayer() {
    if (!layer.IsDrawn()) {
      layer.Begin();
      DrawBatches();
      layer.End(painter);
      // The buffer now holds the layer's triangles and serves all frames until the layer is
      // dropped. Whenever DrawBatches fills it otherwise, Follow has the layer drawn anew before
      // its next use.
      Refill(vertices, layer.covered);
    }
    if (!Use(Layer, layer.Picture())) return;
    constexpr size_t Most = InterfacePainter::Batch::MostIndices;
    // The layer keeps to the batch limit too: 2400 corners go out as 1020, 1020 and 360, never
    // splitting a pair of triangles.
    for (size_t first = 0; first < layer.covered.size(); first += Most)
      DrawCorners(std::min(Most, layer.covered.size() - first), first);
  }
};
}  // namespace

void DrawInterfaceWithDisplay() {
  static const Trackable wholeRun;
  static bool isAsked = false;
  // A second call must not subscribe again, or the interface would be drawn twice in each frame.
  if (std::exchange(isAsked, true)) return;
  Display::drawingInterface.Subscribe(wholeRun, [] {
    static InterfacePass& pass = *new InterfacePass;  // never freed: the driver may be gone by then
    pass.Draw();
  });
}

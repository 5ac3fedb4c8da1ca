/*
 * Draws the marks and effects that a camera sees, as quads gathered anew for each picture. The
 * pass listens to two moments of WorldPass; at each it fills its quads from the running
 * components, and for effects also from the loose ones, then uploads and draws them in one call.
 * Both moments share the quads, buffers and vertex array, so one has to be gathered and drawn
 * before the other begins.
 */
#include "picture/effects/effect_pass.h"

#include "base/content.h"
#include "picture/decals.h"
#include "picture/effects/effect_run.h"
#include "picture/effects/loose_effects.h"
#include "picture/gl/program.h"
#include "picture/gl/textures.h"
#include "picture/render/running.h"
#include "picture/render/world_pass.h"
#include "picture/ribbons.h"

// Relies on EffectQuads::Begin having set the camera's layers, by which Shows decides.
template <class C>
static void AddAll(EffectQuads& quads) {
  for (const C* one : Running<C>::All())
    if (quads.Shows(one->Object().layer)) one->AddQuads(quads);
}

void GatherMarks(EffectQuads& quads) {
  AddAll<Decals>(quads);
}

// Sorting waits until all sources are in, because blending needs the far quads of one source drawn
// before the near ones of another.
void GatherEffects(EffectQuads& quads) {
  AddLooseEffects(quads);
  AddAll<Particles>(quads);
  AddAll<LineRibbon>(quads);
  AddAll<TrailRibbon>(quads);
  AddAll<TrailThing>(quads);
  quads.SortBackToFront();
}

namespace {

class EffectPass : public Trackable {
 public:
  EffectPass() {
    WorldPass::drawingMarks.Subscribe(*this, &EffectPass::DrawMarks);
    WorldPass::drawingEffects.Subscribe(*this, &EffectPass::DrawEffects);
  }

 private:
  static constexpr GLuint SpriteUnit = 5;
  EffectQuads quads;
  std::vector<EffectCorner> vertices;
  std::vector<uint32_t> indices;
  GlBuffer vertexBuffer, indexBuffer;
  GlVertexArray array;
  GlTexture sprites;
  const Program* markProgram = nullptr;
  int edition = -1;

  void Prepare() {
    // Notes the new edition while comparing the old, so the objects are made once per edition. The
    // constructor runs at static initialisation, so they wait for the first picture that needs
    // them.
    if (std::exchange(edition, Content::Edition()) == Content::Edition()) return;
    markProgram = &Program::Named("effect", "mark", "LOW");
    sprites = MakeLayers(Finishes::All()->sprites);
    MixSmallerCopies(sprites, false);
    vertexBuffer = MakeBuffer();
    indexBuffer = MakeBuffer();
    // Counts and offsets repeat the layout of EffectCorner, so a change to its fields has to be
    // made here too.
    array = MakeVertexArray(vertexBuffer, sizeof(EffectCorner),
                            {{3, GL_FLOAT, offsetof(EffectCorner, place)},
                             {2, GL_FLOAT, offsetof(EffectCorner, uv)},
                             {4, GL_FLOAT, offsetof(EffectCorner, color)},
                             {4, GL_FLOAT, offsetof(EffectCorner, kind)},
                             {3, GL_FLOAT, offsetof(EffectCorner, clearing)},
                             {3, GL_FLOAT, offsetof(EffectCorner, middle)}},
                            indexBuffer);
  }

  // Tells whether to go on to drawing. A pass that warms up goes on even without quads, so that
  // the objects and programs are made ahead of need.
  bool Gather(const WorldPass& pass, void (*gather)(EffectQuads&)) {
    quads.Begin(pass.viewpoint, pass.layers);
    gather(quads);
    if (quads.All().empty() && !pass.warmsUp) return false;
    Prepare();
    return true;
  }

  // Expects the program to be in use and Prepare to have run.
  void Draw() {
    quads.MakeTriangles(vertices, indices);
    Refill(vertexBuffer, vertices);
    Refill(indexBuffer, indices);
    glBindTextureUnit(SpriteUnit, sprites);
    glBindVertexArray(array);
    DrawIndexed(0, indices.size());
  }

  void DrawMarks(const WorldPass& pass) {
    // Gather has to come first: `markProgram` is null until the Prepare within it has run.
    if (!Gather(pass, GatherMarks) || !*markProgram) return;
    glUseProgram(*markProgram);
    glEnable(GL_POLYGON_OFFSET_FILL);
    // Shifts the marks' depth off that of the surface they lie on, which would otherwise flicker
    // through them. It is switched off afterwards, or later drawing would be shifted too.
    glPolygonOffset(-2, -2);
    Draw();
    glDisable(GL_POLYGON_OFFSET_FILL);
  }

  void DrawEffects(const WorldPass& pass) {
    static ProgramFamily programs("effect", "effect", {"LOW", "SOFT"});
    constexpr float ClearRadius = .16f;  // of the picture's height
    if (!Gather(pass, GatherEffects)) return;
    // The index is 1 without depth and 3 with it; the depth copy and the `lens` values below go
    // with the latter.
    const Program& program = programs[1 | pass.TellsDepth() << 1];
    if (!program) return;
    if (pass.TellsDepth()) pass.copyDepth();
    const Vector2 size = pass.viewpoint.size;
    glUseProgram(program);
    // What covers comes as a second colour, which leaves the alpha free for the glow.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC1_ALPHA);
    glUniform3fv(program.At("right"), 1, &quads.right.x);
    glUniform3fv(program.At("up"), 1, &quads.up.x);
    // In pixels: a picture 1000 high gets a radius of 160. The last value is 0 for a picture that
    // isn't on screen.
    glUniform4f(program.At("crosshair"), size.x * Effects::crosshairPlace.x,
                size.y * Effects::crosshairPlace.y, size.y * ClearRadius,
                pass.isOnScreen ? Effects::sightClearing : 0);
    const float nearest = pass.viewpoint.nearest, farthest = pass.viewpoint.farthest;
    if (pass.TellsDepth()) glUniform2f(program.At("lens"), nearest, farthest);
    Draw();
  }
};

// Never freed: the context may be gone before it. An unused pointer would be optimised away, and the pass
// would then count as a leak.
[[gnu::used]] const EffectPass* const effectPass = new EffectPass;

}  // namespace

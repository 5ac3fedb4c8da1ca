/*
 * Gathers the shapes a view shows into three lists of calls (opaque, see-through and shadow
 * casters), which the const draw methods then put out in passes of their own. Visuals, the map's
 * things and the orders of the frame all end in Add or AddShadow, except for the pieces of
 * combined figures: these wait until all visuals are known, and then a figure is drawn as one
 * joined shape with a bone for each piece. Gather must run before any drawing. Joined shapes are
 * kept from frame to frame.
 */
#include "picture/render/shape_pass.h"

#include <ranges>

#include "base/clock.h"
#include "picture/gl/program.h"
#include "picture/render/orders.h"
#include "picture/render/running.h"
#include "picture/render/units.h"
#include "picture/visual.h"

namespace {
constexpr unsigned CamoVariant = FirstOwnVariant, SootVariant = CamoVariant * 2,
                   TurfVariant = SootVariant * 2;
constexpr unsigned CoatVariants = CamoVariant | SootVariant;
// An array takes a location for each element: the four colours at PaintAt fill 1 to 4, so MannerAt
// comes at 5, and the layers from 25 on have to end before 30.
enum Location { PaintAt = 1, MannerAt = 5, EyesAt = 23, PolishAt = 24, CoatAt = 25, GroundSizeAt = 30 };

// Radii in the measure of View::DetailOf.
constexpr float NearAbove = 105, MiddleAbove = 32, CastsAbove = 5, DrawnAbove = 2;
constexpr float HazeOnFigures = .5f;  // they keep half their colour, so that sides can be told from afar
constexpr float AlwaysDrawn = 1.2f;   // metres of radius: no quality may hide a robot or its cover

constexpr float DetailOfWrecks = .6f;  // soot hides their edges, and nobody knows what they should look like

// A share below 1 makes a shape count as smaller: a radius of 150 gives NearDetail, but with the
// share of a wreck it is 150 * .6 = 90, which gives MiddleDetail.
Detail DetailFor(const View& view, const Ball& ball, float share = 1) {
  const float radius = view.DetailOf(ball) * share;
  return radius > NearAbove ? NearDetail : radius > MiddleAbove ? MiddleDetail : FarDetail;
}

Detail DetailFor(const View& view, const Figure& figure, float share = 1) {
  if (figure.keepsDetail) return NearDetail;
  return DetailFor(view, BallAround(Box::Around({}, figure.size), MatrixOf(figure.Object())), share);
}

Detail ShadowDetail(const View& view, Detail detail) {
  return view.IsLow() ? FarDetail : std::max(detail, MiddleDetail);
}

// Of some parts all pieces move. What is left has no bounds either, and would spoil those of its figure.
bool HasTriangles(const Visual& visual) {
  return visual.shape && !visual.shape->levels[NearDetail].indices.empty();
}

bool IsDrawn(const View& view, const Ball& ball) {
  return view.Sees(ball) && (ball.radius > AlwaysDrawn || view.DetailOf(ball) >= DrawnAbove) &&
         !view.IsBehindHills(ball);
}

bool CastsShadow(const View& view, const Ball& ball) {
  return view.shadows.Covers(ball) && view.DetailOf(ball) > CastsAbove;
}

// See BlobShadows::AddCast.
bool HasSpotAsShadow(const View& view, const Figure& figure) {
  return !view.quality.DynamicShadows && figure.darkensGround;
}

CoatUniforms UniformsIn(const Figure& figure, const Coat& coat, const Model& model, GpuCache& gpuCache) {
  CoatUniforms uniforms =
      gpuCache.UniformsOf(coat, model, figure.Object().Position().y + figure.foot, HazeOnFigures);
  gpuCache.SharpenFor(figure, uniforms);
  return uniforms;
}

ShapeCalls::Look LookOf(const View& view, const CardTriangles& triangles, bool isMirrored, const Ball& ball,
                        const CoatUniforms& uniforms) {
  const LampChoice lamps = view.lamps.ShiningOn(ball);
  // Camo without soot would be one more program to wait for when a map loads.
  const unsigned coat = uniforms.HasCamo() ? CoatVariants : uniforms.HasSoot() ? SootVariant : 0;
  const unsigned variant = view.VariantFor(lamps) | coat;
  return {triangles, isMirrored, variant, lamps, uniforms};
}

ProgramFamily& Programs() {
  static ProgramFamily programs("object", "object", {"LOW", "LAMPS", "CAMO", "SOOT", "TURF"});
  return programs;
}

// These shaders leave their colours as they are, and glow must stay where it is.
void BlendByAlpha() {
  glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE);
}

// Draws one stretch of the calls, solid or filmy as part says; with only set, just those whose
// nearest copy lies in that depth. The program has to be in use before the uniforms are handed
// over, since glUniform writes to the current one.
void DrawWithMaterials(const View& view, const ShapeCalls& calls, const ShapePictures& usual,
                       CardTriangles::Stretch CardTriangles::*part, std::optional<SceneDepth> only = {}) {
  // Takes the usual pictures as bound already. If they were not, a call that wants them would be
  // drawn with whatever is there, since bind skips what it believes to be in place.
  ShapePictures bound = usual;
  const auto bind = [&](ShapePictures pictures) {
    if (!pictures.surfaces) pictures.surfaces = usual.surfaces;
    if (!pictures.camos) pictures.camos = usual.camos;
    if (std::exchange(bound, pictures) == pictures) return;
    glBindTextureUnit(SurfacesUnit, pictures.surfaces);
    glBindTextureUnit(CamosUnit, pictures.camos);
  };
  for (const ShapeCalls::Call& call : calls.All()) {
    if ((call.triangles.*part).count == 0 || (only && DepthAt(call.away) != only)) continue;
    glUseProgram(Programs()[call.variant]);
    glUniform4fv(PaintAt, 4, &call.uniforms.paint[0].x);
    glUniform4fv(MannerAt, 1, &call.uniforms.manner.x);
    glUniform3fv(EyesAt, 1, &call.uniforms.eyes.x);
    glUniform3fv(PolishAt, 1, &call.uniforms.polish.x);
    if (call.variant & CoatVariants)
      glUniform4fv(CoatAt, call.uniforms.layers.size(), &call.uniforms.layers[0].x);
    if (call.variant & TurfVariant) glUniform1f(GroundSizeAt, view.groundSize);
    view.lamps.Hand(call.lamps);
    bind(call.uniforms.pictures);
    calls.Draw(call, call.triangles.*part);
  }
  bind(usual);
}
}  // namespace

// A negative determinant means a mirrored pose, as a scale of (-1, 1, 1) gives. Its triangles then
// run the other way round, and ShapeCalls::Draw swaps the front face for them.
PlacedShape::PlacedShape(GpuCache& gpuCache, const Asset<Model>& model, const mat4& pose)
    : model(model.get()),
      shape(&gpuCache.ShapeOf(model)),
      pose(pose),
      ball(BallAround(model->bounds, pose)),
      isMirrored(determinant(mat3(pose)) < 0) {}

void ShapePass::AddShadow(const View& view, const PlacedShape& placed, const CoatUniforms& uniforms,
                          Detail detail) {
  if (CastsShadow(view, placed.ball))
    casters.AddCopy({placed.shape->Triangles(uniforms.IsBurntOut() ? FarDetail : ShadowDetail(view, detail))},
                    placed.pose, 0);
}

// The shadow comes before the test for being drawn, since a shape out of view can still cast into
// it. An opacity of zero or less ends both.
void ShapePass::Add(const View& view, const PlacedShape& placed, const CoatUniforms& uniforms, Detail detail,
                    bool castsShadow) {
  if (uniforms.Opacity() <= 0) return;
  if (castsShadow) AddShadow(view, placed, uniforms, detail);
  if (!IsDrawn(view, placed.ball)) return;
  ShapeCalls::Look look =
      LookOf(view, placed.shape->Triangles(detail), placed.isMirrored, placed.ball, uniforms);
  if (placed.shape->IsTurf() && view.groundSize > 0) look.variant |= TurfVariant;
  CallsFor(uniforms).AddCopy(look, placed.pose, distance(placed.ball.middle, view.eye));
}

// Pieces of a combined figure are just noted here, and AddFigures adds them once all are known;
// other visuals are added at once. A visual's own coat goes before that of its figure, and the
// plain one serves if there is neither.
void ShapePass::AddVisual(const View& view, GpuCache& gpuCache, const Visual& visual) {
  static const Coat plain;
  Figure* figure = visual.InFigure();
  if (!RendererTest::Draws(figure ? figure->priority : RendererTest::Priority::SceneOpaque)) return;
  const PlacedShape placed(gpuCache, visual.shape, MatrixOf(visual.Object()));
  const Coat& coat = visual.coat ? *visual.coat : figure ? figure->coat : plain;
  const float share = IsBurntOut(BurnOf(coat, *placed.model)) ? DetailOfWrecks : 1;
  const auto detail = [&] {
    return figure ? DetailFor(view, *figure, share) : DetailFor(view, placed.ball, share);
  };

  const std::optional<Color>& outline = visual.outline || !figure ? visual.outline : figure->outline;
  if (outline && view.Sees(placed.ball))
    outlined.push_back({placed.shape->Triangles(detail()), placed.pose, placed.ball, *outline});

  // Other cameras see other layers, and would have the figure combined anew each time.
  const bool isLikeItsFigure = !visual.coat && visual.castsShadow && !visual.shape->isWreck;
  if (figure && figure->combinesPieces && isLikeItsFigure && view.isOnScreen)
    return pieces.push_back({placed, figure});

  Add(view, placed,
      figure ? UniformsIn(*figure, coat, *placed.model, gpuCache) : gpuCache.UniformsOf(coat, *placed.model),
      detail(),
      visual.castsShadow && !visual.LeavesShadowToMap() && !(figure && HasSpotAsShadow(view, *figure)));
}

// What a gun hides and shows again, such as its rocket, stays joined. Both are in the same order.
static bool HasAll(const std::vector<CardShape::Piece>& joined, auto&& shown) {
  // One walk through both lists: with A, B, C joined, A, C shown is found, but C, A is not,
  // because next never goes back.
  auto next = shown.begin();
  for (const CardShape::Piece& piece : joined)
    if (next != shown.end() && piece == *next) ++next;
  return next == shown.end();
}

// Combines a figure anew when a piece shows that its combination lacks; a piece that hides leaves
// it as it is. own must not be empty, and has to come in the order AddFigures sorts by.
CardShape& ShapePass::CombinationOf(const GpuCache& gpuCache, std::span<const FigurePiece> own) {
  const auto shown = std::views::transform(own, &FigurePiece::AsPiece);
  auto known = combined.find(own[0].figure);
  if (known == combined.end() || !HasAll(known->second.shape.Pieces(), shown))
    known = combined
                .insert_or_assign(own[0].figure,
                                  Combined{*own[0].figure, gpuCache.Combined({shown.begin(), shown.end()})})
                .first;
  return known->second.shape;
}

// For those that are not on the card yet, a plainer level does for a few frames of a fight. In the garage one
// looks closely at what is new.
void ShapePass::AddPieces(const View& view, std::span<const FigurePiece> own, const CoatUniforms& uniforms,
                          Detail detail) {
  size_t all = std::numeric_limits<size_t>::max();
  for (const FigurePiece& piece : own) {
    piece.shape->Join(detail, view.groundSize > 0 ? verticesToJoin : all);
    Add(view, piece, uniforms, piece.shape->ReadyInstead(detail).value_or(FarDetail),
        !HasSpotAsShadow(view, *piece.figure));
  }
}

// The largest pieces come first, so from afar the call just ends early.
void ShapePass::AddFigure(const View& view, GpuCache& gpuCache, std::span<const FigurePiece> own) {
  const Figure& figure = *own[0].figure;
  const CoatUniforms uniforms = UniformsIn(figure, figure.coat, *own[0].model, gpuCache);
  const Detail detail = DetailFor(view, figure);
  // One call takes MostPoses bones at most. As the largest pieces come first, it is the smallest
  // that are split off: were the limit 64, the last 6 of 70 would be drawn by themselves.
  if (own.size() > MostPoses) {
    AddPieces(view, own.subspan(MostPoses), uniforms, detail);
    own = own.first(MostPoses);
  }
  CardShape& shape = CombinationOf(gpuCache, own);
  if (uniforms.Opacity() <= 0) return;
  if (joinsAll) shape.Join(detail, verticesToJoin);  // so that its pieces needn't come by themselves first
  // Until some level is ready the pieces stand in for the whole, and Join is asked again whenever
  // the figure comes by.
  if (!shape.ReadyInstead(detail)) {
    AddPieces(view, own, uniforms, detail);
    return shape.Join(detail, verticesToJoin);
  }
  const auto triangles = [&](Detail level, size_t firstPieces) {
    shape.Join(level, verticesToJoin);
    return shape.Triangles(*shape.ReadyInstead(level), firstPieces);
  };

  Ball whole = own[0].ball;
  size_t drawn = 0, casting = 0;
  const bool casts = !HasSpotAsShadow(view, figure);
  bones.clear();
  // A bone has to lie at its piece's place in the joined shape, so hidden pieces get a zero
  // matrix, which shrinks them to a point. If A, B, C are joined, B is hidden and of the others
  // just A is in view, the bones are A, 0, C and drawn is 1. HasAll has made sure that the inner
  // loop meets its piece before the end.
  for (const FigurePiece& piece : own) {
    while (shape.Pieces()[bones.size()] != piece.AsPiece()) bones.emplace_back(mat4(0));  // without extent
    bones.emplace_back(piece.pose);
    whole.Grow(piece.ball);
    if (IsDrawn(view, piece.ball)) drawn = bones.size();
    if (casts && CastsShadow(view, piece.ball)) casting = bones.size();
  }
  // casting can be larger than drawn, since pieces out of view may still cast. Both calls get all
  // bones, but their triangles stop after the counted pieces.
  if (casting) casters.AddBones({triangles(ShadowDetail(view, detail), casting)}, bones, 0);
  if (drawn)
    CallsFor(uniforms).AddBones(LookOf(view, triangles(detail, drawn), false, whole, uniforms), bones,
                                distance(whole.middle, view.eye));
}

void ShapePass::AddFigures(const View& view, GpuCache& gpuCache) {
  // Half a millisecond's work, or a fight would falter when robots come into sight. A picture that follows
  // no other has the time, and nobody draws it again.
  constexpr size_t MostVertices = 6000;
  const auto frame = Clock::FrameNumber();
  // Frames in a row count as fluent: 42 after 41 does, while 44 after 41 or a second call within
  // 42 does not, and then there is no limit to what is joined. lastFrame starts at -10, so that
  // the first picture is not taken for fluent.
  const bool isFluent = view.isOnScreen && frame == std::exchange(lastFrame, frame) + 1;
  joinsAll = !isFluent || view.warmsUp;
  verticesToJoin = joinsAll ? std::numeric_limits<size_t>::max() : MostVertices;
  // Before any is looked up: a new figure may lie where one that is gone lay.
  std::erase_if(combined, [](const auto& one) { return !one.second.figure; });
  // By nothing that changes as they move or hide, or a figure would be combined anew in every frame.
  std::ranges::sort(pieces, {}, [](const FigurePiece& piece) {
    // The squared diagonal, negated so that the largest come first. Model and mirroring settle
    // ties, which keeps the order that HasAll depends on the same from frame to frame.
    const Vector3 size = piece.model->bounds.high - piece.model->bounds.low;
    return std::tuple(piece.figure, -Dot(size, size), piece.model, piece.isMirrored);
  });
  for (auto first = pieces.begin(); first != pieces.end();) {
    const auto end = std::ranges::upper_bound(first, pieces.end(), first->figure, {}, &FigurePiece::figure);
    AddFigure(view, gpuCache, {first, end});
    first = end;
  }
}

void ShapePass::AddOrders(const View& view, GpuCache& gpuCache) {
  const Orders& orders = Orders::OfThisFrame();
  for (const Orders::Shapes& order : orders.shapes) {
    if (!(view.layers >> order.layer & 1)) continue;
    const CoatUniforms uniforms = gpuCache.UniformsOf(order.coat, *order.shape);
    const bool casts = order.shadows != ShadowCastingMode::Off;
    for (const Placement& place : std::span(orders.places).subspan(order.first, order.count)) {
      const PlacedShape placed(gpuCache, order.shape, MatrixOf(place));
      const Detail detail = DetailFor(view, placed.ball);
      if (order.shadows == ShadowCastingMode::ShadowsOnly)
        AddShadow(view, placed, uniforms, detail);
      else
        Add(view, placed, uniforms, detail, casts);
    }
  }
}

void ShapePass::Gather(const View& view, GpuCache& gpuCache, std::span<const ShadedShape> things) {
  gpuCache.ForgetDropped();
  gpuCache.FollowFigures();
  for (ShapeCalls* calls : {&opaque, &seeThrough, &casters}) calls->Clear();
  outlined.clear();
  pieces.clear();
  for (const Visual* visual : Running<Visual>::All())
    if (HasTriangles(*visual) && view.Shows(visual->Object())) AddVisual(view, gpuCache, *visual);
  if (view.isOnScreen) AddFigures(view, gpuCache);
  for (const ShadedShape& thing : things)
    Add(view, thing, thing.uniforms, DetailFor(view, thing.ball), false);
  if (RendererTest::Draws(RendererTest::Priority::SceneOpaque)) AddOrders(view, gpuCache);
  for (ShapeCalls* calls : {&opaque, &seeThrough, &casters}) calls->Finish();
  usual = gpuCache.Pictures();
  if (!view.warmsUp) return;
  gpuCache.LoadCamos();
  AddEveryLook(view);
}

// Puts one shape into all three lists with each mix of coat and lamps, so that drawing a picture
// that warms up already asks for those programs. AddBones makes its call directly, so this works
// after Finish, where a copy from AddCopy would still wait for another.
void ShapePass::AddEveryLook(const View& view) {
  if (opaque.All().empty()) return;
  ShapeCalls::Look look = opaque.All()[0];
  look.lamps = {};
  const CardPose pose(mat4(1));
  for (const unsigned coat : {0u, SootVariant, CoatVariants, view.groundSize > 0 ? TurfVariant : 0u})
    for (const unsigned lamps : {0u, unsigned(LampsVariant)}) {
      look.variant = view.VariantFor({}) | coat | lamps;
      for (ShapeCalls* calls : {&opaque, &seeThrough, &casters}) calls->AddBones(look, {&pose, 1}, 0);
    }
  outlined.push_back({look.triangles, mat4(1), {view.eye, 1}, {}});
}

void ShapePass::DrawSolid(const View& view, SceneDepth depth) const {
  DrawWithMaterials(view, opaque, usual, &CardTriangles::solid, depth);
}

void ShapePass::DrawFilms(const View& view) const {
  BlendByAlpha();
  for (const ShapeCalls* calls : {&opaque, &seeThrough})
    DrawWithMaterials(view, *calls, usual, &CardTriangles::filmy);
}

// Depth first, so that only the nearest surface shows and the insides stay hidden.
void ShapePass::DrawSeeThrough(const View& view) const {
  if (seeThrough.All().empty()) return;
  static const Program& depthOnly = Program::Named("object", "depth");
  glUseProgram(depthOnly);
  // Writes depth alone. The colours follow in a second pass over the same triangles, at equal
  // depth, so the depth test in force must let equal values through.
  glColorMask(false, false, false, false);
  glDepthMask(true);
  seeThrough.DrawSolids();
  glColorMask(true, true, true, true);
  // Depth writing is still off when this returns; whoever draws solid things next has to turn it
  // on.
  glDepthMask(false);
  BlendByAlpha();
  DrawWithMaterials(view, seeThrough, usual, &CardTriangles::solid);
}

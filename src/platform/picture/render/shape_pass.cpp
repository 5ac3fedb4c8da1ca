#include "picture/render/shape_pass.h"

#include "picture/gl/program.h"
#include "picture/render/orders.h"
#include "picture/render/running.h"
#include "picture/visual.h"

namespace {
constexpr unsigned CoatVariant = FirstOwnVariant;
enum Location { PoseAt = 0, PaintAt = 1, MannerAt = 5, CoatAt = 6 };

// Radii in the measure of View::DetailOf.
constexpr float NearAbove = 105, MiddleAbove = 32, CastsAbove = 5, DrawnAbove = 2;
constexpr float HazeOnFigures = .5f;  // they keep half their colour, so that sides can be told from afar
constexpr float AlwaysDrawn = 1.2f;   // metres of radius: no quality may hide a robot or its cover
constexpr float LeastCaster = .35f;   // metres; the standing shadows are fine enough for smaller things

Detail DetailFor(const View& view, const Ball& ball) {
  const float radius = view.DetailOf(ball);
  return radius > NearAbove ? NearDetail : radius > MiddleAbove ? MiddleDetail : FarDetail;
}

void FaceAs(const PlacedShape& placed) {
  glFrontFace(placed.isMirrored ? GL_CCW : GL_CW);
}

ProgramFamily& Programs() {
  static ProgramFamily programs("object", "object", {"LOW", "NEAR", "LAMPS", "COAT"});
  return programs;
}

// These shaders leave their colours as they are, and glow must stay where it is.
void BlendByAlpha() {
  glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE);
}
}  // namespace

PlacedShape::PlacedShape(CardShape& shape, const mat4& pose, const Dress& dress)
    : shape(&shape),
      pose(pose),
      ball(BallAround(shape.model->bounds, pose)),
      dress(dress),
      isMirrored(determinant(mat3(pose)) < 0) {}

void PlacedShape::DrawDepth(const ShadowMap& map, Detail detail) const {
  const CardLevel& level = shape->Level(detail);
  map.Place(pose);
  glBindVertexArray(level.array);
  DrawTriangles(0, level.solid);
}

void ShapePass::Add(const View& view, const PlacedShape& placed, Detail detail, bool castsShadow) {
  const float least = placed.ball.radius > AlwaysDrawn ? 0 : DrawnAbove;
  if (placed.dress.Opacity() <= 0 || view.DetailOf(placed.ball) < least) return;
  if (castsShadow && view.DetailOf(placed.ball) > CastsAbove && view.nearShadows.Covers(placed.ball))
    casters.push_back({placed, view.IsLow() ? FarDetail : std::max(detail, MiddleDetail)});
  if (!view.Sees(placed.ball)) return;
  const LampChoice lamps = view.lamps.ShiningOn(placed.ball);
  const unsigned variant =
      view.VariantFor(lamps) | NearVariant | (placed.dress.HasLayers() ? CoatVariant : 0);
  (placed.dress.Opacity() < 1 ? seeThrough : opaque)
      .push_back(
          {placed, &placed.shape->Level(detail), lamps, variant, distance(placed.ball.middle, view.eye)});
}

void ShapePass::AddVisual(const View& view, Stock& stock, const Visual& visual) {
  static const Coat plain;
  const Figure* figure = visual.InFigure();
  const Coat& coat = visual.coat ? *visual.coat : figure ? figure->coat : plain;
  const mat4 pose = MatrixOf(visual.Object()), body = figure ? MatrixOf(figure->Object()) : pose;
  const float foot = body[3].y + (figure ? figure->foot : 0);
  const PlacedShape placed(stock.ShapeOf(visual.shape), pose,
                           stock.DressOf(coat, *visual.shape, foot, figure ? HazeOnFigures : 1));
  const Detail detail =
      DetailFor(view, figure ? BallAround(Box::Around({}, figure->size), body) : placed.ball);
  Add(view, placed, detail, visual.castsShadow);

  const std::optional<Color>& outline = visual.outline || !figure ? visual.outline : figure->outline;
  if (outline && view.Sees(placed.ball))
    outlined.push_back({&placed.shape->Level(detail), pose, placed.ball, *outline});
}

void ShapePass::AddOrders(const View& view, Stock& stock) {
  const Orders& orders = Orders::OfThisFrame();
  for (const Orders::Shapes& order : orders.shapes) {
    if (!(view.layers >> order.layer & 1)) continue;
    CardShape& shape = stock.ShapeOf(order.shape);
    Dress dress = stock.DressOf(order.coat, *order.shape, 0, 1);
    for (const Placement& place : std::span(orders.places).subspan(order.first, order.count)) {
      dress.manner.x = place.pose.position.y;
      const PlacedShape placed(shape, MatrixOf(place), dress);
      Add(view, placed, DetailFor(view, placed.ball), false);
    }
  }
}

void ShapePass::Gather(const View& view, Stock& stock, std::span<const PlacedShape> things) {
  opaque.clear();
  seeThrough.clear();
  casters.clear();
  outlined.clear();
  for (const Visual* visual : Running<Visual>::All())
    if (visual->shape && view.Shows(visual->Object())) AddVisual(view, stock, *visual);
  for (const PlacedShape& thing : things)
    Add(view, thing, DetailFor(view, thing.ball), !view.IsLow() && thing.ball.radius > LeastCaster);
  AddOrders(view, stock);
  // Few changes of program, and then front to back: what lies behind something is not worked out.
  std::ranges::sort(opaque, {}, [](const Draw& draw) { return std::pair(~draw.variant, draw.away); });
}

void ShapePass::WarmUp(const View& view) const {
  if (opaque.empty()) return;
  for (const unsigned extra : {0u, CoatVariant, unsigned(LampsVariant), CoatVariant | LampsVariant})
    Programs()[view.VariantFor({}) | NearVariant | extra].WarmUp(opaque[0].level->array);
}

void ShapePass::DrawShadows(const ShadowMap& map) const {
  for (const Caster& caster : casters) caster.placed.DrawDepth(map, caster.detail);
}

void ShapePass::DrawRange(const View& view, const Draw& draw, size_t first, size_t count) {
  if (count == 0) return;
  const Dress& dress = draw.placed.dress;
  glUseProgram(Programs()[draw.variant]);
  glUniformMatrix4fv(PoseAt, 1, false, &draw.placed.pose[0][0]);
  glUniform4fv(PaintAt, 4, &dress.paint[0].x);
  glUniform4fv(MannerAt, 1, &dress.manner.x);
  if (draw.variant & CoatVariant) glUniform4fv(CoatAt, 4, &dress.layers[0].x);
  view.lamps.Hand(draw.lamps);
  FaceAs(draw.placed);
  glBindVertexArray(draw.level->array);
  DrawTriangles(first, count);
  glFrontFace(GL_CW);
}

void ShapePass::DrawSolid(const View& view) const {
  for (const Draw& draw : opaque) DrawRange(view, draw, 0, draw.level->solid);
}

void ShapePass::DrawFilms(const View& view) const {
  BlendByAlpha();
  for (const auto* draws : {&opaque, &seeThrough})
    for (const Draw& draw : *draws) DrawRange(view, draw, draw.level->solid, draw.level->filmy);
}

// Depth first, so that only the nearest surface shows and the insides stay hidden.
void ShapePass::DrawSeeThrough(const View& view) const {
  if (seeThrough.empty()) return;
  static const Program& depthOnly = Program::Named("object", "depth");
  glUseProgram(depthOnly);
  glColorMask(false, false, false, false);
  glDepthMask(true);
  for (const Draw& draw : seeThrough) {
    glUniformMatrix4fv(PoseAt, 1, false, &draw.placed.pose[0][0]);
    FaceAs(draw.placed);
    glBindVertexArray(draw.level->array);
    DrawTriangles(0, draw.level->solid);
  }
  glColorMask(true, true, true, true);
  glDepthMask(false);
  BlendByAlpha();
  for (const Draw& draw : seeThrough) DrawRange(view, draw, 0, draw.level->solid);
}

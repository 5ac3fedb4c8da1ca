/*
 * Turns points into bands for the effects' quads. The three components register in Running while
 * enabled, and their AddQuads puts points into quads.band through AddPoint, then closes the band
 * with AddBand and the style's kind. A line takes its points as given; the trails gather theirs in
 * LateUpdate, with the last one following the object until it is far enough from the one before.
 * The points of a trail must stay in order of time, since trimming and drawing rely on it.
 */
#include "picture/ribbons.h"

#include "base/clock.h"
#include "base/log.h"
#include "objects/component_entry.h"
#include "picture/display.h"
#include "picture/effects/effect_book.h"
#include "picture/effects/quads.h"
#include "picture/render/running.h"

COMPONENT(LineRibbon);
COMPONENT(TrailRibbon);
COMPONENT(TrailThing);

// Widths become factors of the first one: .2 and .1 give a width of .2 with the curve (0, 1), (1,
// .5). An effect without a ribbon gives the default style and a warning.
RibbonStyle RibbonStyle::OfEffect(const std::string& name) {
  const auto& effects = EffectBook::All().effects;
  const auto effect = effects.find(name);
  const ParticleSystem* ribbon = nullptr;
  if (effect != effects.end())
    for (const ParticleSystem& system : effect->second.systems)
      if (!ribbon && system.kind == ParticleSystem::ribbon) ribbon = &system;
  if (!ribbon) {
    Log::WarnOnce("there is no ribbon in the effect ", name);
    return {};
  }
  RibbonStyle style{.sprite = EffectBook::All().SpriteName(ribbon->sprite),
                    .width = ribbon->width.front(),
                    .isLight = ribbon->light,
                    .cover = ribbon->cover,
                    .core = ribbon->core};
  std::vector<Vector2> widths;
  for (size_t i = 0; i < ribbon->width.size(); i++)
    widths.push_back({i / std::max(1.f, ribbon->width.size() - 1.f), ribbon->width[i] / style.width});
  style.widths = Curve(std::move(widths));
  // One tile is the whole ribbon, however long that grows.
  if (ribbon->tile > 1) style.tileLength = length(ribbon->travel) * ribbon->time / ribbon->tile;
  return style;
}

// The sprite repeats by length if there is a tile length: 3 m along at 2 m a tile is 1.5.
// Otherwise the share stretches it once over the whole.
static void AddPoint(const RibbonStyle& style, Vector3 place, float share, float way, EffectQuads& quads) {
  quads.band.push_back({AsVec(place), style.width * (style.widths.IsEmpty() ? 1 : style.widths.At(share)),
                        style.tileLength > 0 ? way / style.tileLength : share,
                        AsVec(style.colors.At(share)) * AsVec(style.tint)});
}

static vec4 KindOf(const RibbonStyle& style) {
  const float sprite = EffectBook::All().SpriteNamed(style.sprite);
  return style.isLight ? vec4(sprite, 0, style.cover, style.core) : vec4(sprite, 1, 0, 0);
}

// Lengths are measured between the points as given, before ToWorld. A line without length is left
// out, as shares are divided by the whole.
void LineRibbon::AddQuads(EffectQuads& quads) const {
  if (points.size() < 2) return;
  float whole = 0, way = 0;
  for (size_t i = 1; i < points.size(); i++) whole += Distance(points[i - 1], points[i]);
  if (whole <= 0) return;
  const auto add = [&](Vector3 place, float at) {
    AddPoint(*this, isInWorld ? place : Object().ToWorld(place), at / whole, at, quads);
  };
  // Two points alone would show only the ends of a gradient.
  const int steps = std::max<int>(1, 8 / (points.size() - 1));
  for (size_t i = 1; i < points.size(); i++) {
    const Vector3 along = points[i] - points[i - 1];
    // Two points get 8 steps, three get 4 a stretch, nine or more get 1. A step adds its start and
    // not its end, so no point comes twice and the last is added after the loop.
    for (int step = 0; step < steps; step++)
      add(points[i - 1] + along * step / steps, way + Length(along) * step / steps);
    way += Length(along);
  }
  add(points.back(), whole);
  quads.AddBand(KindOf(*this));
}

void LineRibbon::Enabled() {
  Running<LineRibbon>::Add(*this);
}
void LineRibbon::Disabled() {
  Running<LineRibbon>::Remove(*this);
}

void TrailRibbon::Clear() {
  points.clear();
  Extend();
}

// Times and ways stay as they are, so neither fading nor tiling jumps.
void TrailRibbon::Shift(Vector3 offset) {
  for (Point& point : points) point.place += offset;
}

// Evenly along its last way, so that colours and widths don't jump from frame to frame.
void TrailRibbon::Subdivide(const Point& from) {
  constexpr float UsualFrames = 60;
  // At 4 subdivisions and a frame of 1/30 s this is 8 steps: 7 points here, and Extend adds the
  // eighth at the object.
  const int steps = std::lround(Clock::FrameTime() * subdivisions * UsualFrames);
  const Vector3 way = Object().Position() - from.place;
  for (int i = 1; i < steps; i++) {
    const float share = i / static_cast<float>(steps);
    points.push_back(
        {from.place + way * share, mix(from.time, Clock::Now(), share), from.way + Length(way) * share});
  }
}

void TrailRibbon::Extend() {
  if (!isEmitting || !Display::IsOpen()) return;
  // With a least step of .2, a last point .15 beyond its neighbour is replaced by the new one; at
  // .25 it stays for good and a new one follows.
  if (points.size() > 1 && points.back().way - points[points.size() - 2].way < leastStep) points.pop_back();
  // A copy, because Subdivide adds to the vector and a reference into it could dangle.
  if (subdivisions > 1 && !points.empty()) Subdivide(Point(points.back()));
  const Vector3 place = Object().Position();
  points.push_back(
      {place, Clock::Now(), points.empty() ? 0 : points.back().way + Distance(points.back().place, place)});
}

void TrailRibbon::LateUpdate() {
  // Before Extend, so that the newest point still sits at the object.
  if (gravity != 0) Shift(Up * gravity * Clock::FrameTime());
  Extend();
  // One point that is too old stays, so that the end moves smoothly towards the next.
  const auto young = std::ranges::lower_bound(points, Clock::Now() - seconds, {}, &Point::time);
  points.erase(points.begin(), young == points.end() || young == points.begin() ? young : young - 1);
}

void TrailRibbon::AddQuads(EffectQuads& quads) const {
  if (seconds <= 0 || points.size() < 2) return;
  // The oldest point is cut to the exact age. At time 10 with .5 seconds, points of 9.4 and 9.6
  // give one halfway between them, at 9.5. Pairs that are both too old are passed over, which also
  // keeps the division from zero.
  const float oldest = Clock::Now() - seconds;
  for (size_t i = 0; i < points.size(); i++) {
    Point point = points[i];
    if (point.time < oldest) {
      if (i + 1 == points.size() || points[i + 1].time <= oldest) continue;
      const Point& next = points[i + 1];
      const float share = (oldest - point.time) / (next.time - point.time);
      point = {point.place + (next.place - point.place) * share, oldest, mix(point.way, next.way, share)};
    }
    AddPoint(*this, point.place, Clock::Since(point.time) / seconds, point.way, quads);
    // Size 1 means the first point of this band, so the band has to be empty on entry.
    if (fadeFirst && quads.band.size() == 1) quads.band[0].color.a = 0;
  }
  quads.AddBand(KindOf(*this));
}

// Starting anew keeps the band from stretching from where the object was when it was disabled.
void TrailRibbon::Enabled() {
  Running<TrailRibbon>::Add(*this);
  Clear();
}

void TrailRibbon::Disabled() {
  Running<TrailRibbon>::Remove(*this);
}

void TrailThing::Enabled() {
  Running<TrailThing>::Add(*this);
}

void TrailThing::Disabled() {
  Running<TrailThing>::Remove(*this);
  points.clear();
}

void TrailThing::LateUpdate() {
  std::erase_if(points, [&](const Point& point) { return Clock::Since(point.time) > lifeTime; });
  // The limits rise for good, even if the trail gets shorter again. The 31st point makes the count
  // 31, the angle 2.1 and the greatest distance 1.05.
  if (static_cast<int>(points.size()) > optimizeCount) {
    optimizeCount++;
    maxAngle += optimizeAngleInterval;
    maxVertexDistance += optimizeDistanceInterval;
  }
  // Once emit has been false here, setting it again doesn't bring the trail back.
  emittingDone |= !emit;
  emittingDone ? FadeAway() : Grow();
}

void TrailThing::Grow() {
  const Point now{Object().World(), Clock::Now()};
  while (points.size() < 2) points.push_back(now);
  // The last but one is the newest fixed point, and the last is overwritten below. This reference
  // must not be used after push_back, which may move the points.
  const Pose& last = points[points.size() - 2].pose;
  const float way = Distance(last.position, now.pose.position);
  if (way > maxVertexDistance ||
      (way > minVertexDistance && Angle(last.rotation, now.pose.rotation) > maxAngle))
    points.push_back(now);
  points.back() = now;
}

// Fading takes lifeTime seconds at most, and ends sooner if all points have aged away.
void TrailThing::FadeAway() {
  opacity -= Clock::FrameTime() / std::max(lifeTime, .01f);
  if (opacity <= 0 || points.empty()) Destroy();
}

void TrailThing::AddQuads(EffectQuads& quads) const {
  for (const Point& point : points) {
    const float age = std::min(1.f, Clock::Since(point.time) / std::max(lifeTime, .01f));
    AddPoint(*this, point.pose.position, age, age, quads);
    // Set after AddPoint, which has just put this point at the back of the band.
    quads.band.back().across = AsVec(point.pose.rotation * Up);
    quads.band.back().color.a *= opacity;
  }
  quads.AddBand(KindOf(*this));
}

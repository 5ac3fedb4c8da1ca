#include "picture/decals.h"

#include "base/log.h"
#include "objects/component_entry.h"
#include "picture/display.h"
#include "picture/effects/effect_book.h"
#include "picture/effects/quads.h"
#include "picture/recipes/noise.h"
#include "picture/render/running.h"
#include "picture/visual.h"

COMPONENT(Decals);

void Decals::Keep(const Mark& mark) {
  if (capacity <= 0 || !Display::IsOpen()) return;
  marks.reserve(capacity);
  if (marks.size() < static_cast<size_t>(capacity)) return marks.push_back(mark);
  marks[oldest] = mark;
  oldest = (oldest + 1) % marks.size();
}

void Decals::Add(const EffectFacts& effect, Vector3 place, float width, Vector3 normal) {
  if (Unit(normal) == Vector3{} || !IsFinite(place)) return;
  const float roll =
      360 * Hashed(static_cast<int>(marks.size() + oldest), static_cast<int>(std::fmod(place.x, 1e4f) * 64));
  const Rotation turn = Along(normal) * About(Forward, roll);
  const Vector3 middle = Object().ToLocal(place);
  const auto within = [&](Vector3 axis) {
    return Object().ToLocal(place + turn * axis * (width / 2)) - middle;
  };
  const Mark mark{&effect, middle, within(Right), within(Up)};
  // Soot upon soot would soon look like a black hole in the ground.
  constexpr float Large = 3;
  const auto covered = std::ranges::find_if(marks, [&](const Mark& other) {
    return width > Large && other.effect == &effect && Distance(other.middle, middle) < width / 4;
  });
  covered == marks.end() ? Keep(mark) : void(*covered = mark);
}

void Decals::Add(Vector3 place, float width, int item, Vector3 normal) {
  for (const auto& [name, effect] : EffectBook::All().effects)
    if (effect.item == item) return Add(effect, place, width, normal);
  Log::WarnOnce("no effect is the decal ", item);
}

void Decals::AddTrack(const TrackEdge& from, const TrackEdge& to) {
  const auto within = [&](const TrackEdge& edge) {
    return TrackEdge{Object().ToLocal(edge.left), Object().ToLocal(edge.right), edge.color, edge.way};
  };
  Keep({.from = within(from), .to = within(to)});
}

void Decals::RemoveOldest() {
  if (marks.empty()) return;
  std::rotate(marks.begin(), marks.begin() + std::exchange(oldest, 0), marks.end());
  marks.erase(marks.begin());
}

void Decals::Clear() {
  marks.clear();
  oldest = 0;
}

void Decals::AddSquare(const Mark& mark, float strength, EffectQuads& quads) const {
  constexpr float LiesOnGround = .4f;
  const vec3 middle = AsVec(Object().ToWorld(mark.middle));
  const vec3 x = AsVec(Object().ToWorld(mark.middle + mark.x)) - middle,
             y = AsVec(Object().ToWorld(mark.middle + mark.y)) - middle;
  if (!quads.Sees(middle, length(x + y))) return;
  const vec3 outwards = cross(x, y);
  const bool isLevel = normalize(outwards).y > .7f;
  // From behind, one near an edge would stand out over it. A level one bends with the ground.
  if (!isLevel && dot(outwards, quads.eye - middle) < 0) return;
  const std::vector<ParticleSystem>& layers = static_cast<const EffectRecipe*>(mark.effect)->systems;
  for (const ParticleSystem& layer : layers) {
    const float share = layer.size.x / layers[0].size.x;
    quads.AddLying({middle, {}, layer.ColorAt(0) * vec4(1, 1, 1, strength), layer.KindAt(0)}, x * share,
                   y * share, isLevel ? LiesOnGround : 0);
  }
}

void Decals::AddPiece(const Mark& mark, float strength, float sprite, EffectQuads& quads) const {
  const auto corner = [&](const TrackEdge& edge, bool isRight) {
    return EffectCorner{AsVec(Object().ToWorld(isRight ? edge.right : edge.left)), vec2(isRight, edge.way),
                        AsVec(edge.color) * vec4(1, 1, 1, strength), vec4(sprite, 1, 0, 0)};
  };
  const EffectQuads::Corners corners{corner(mark.from, false), corner(mark.from, true), corner(mark.to, true),
                                     corner(mark.to, false)};
  if (quads.Sees(corners[0].place, distance(corners[0].place, corners[2].place))) quads.Add(corners, 0);
}

void Decals::AddQuads(EffectQuads& quads) const {
  if (marks.empty()) return;
  // They fade with the figure that bears them, or they would hang in the air.
  const Figure* figure = Object().FindAbove<Figure>();
  const float opacity = figure ? std::min(figure->coat.opacity, 1.f) : 1;
  if (opacity <= 0) return;
  const float sprite = EffectBook::All().SpriteNamed(trackSprite), fading = 1 + capacity / 8;
  const float room = capacity - static_cast<float>(marks.size());
  for (size_t i = 0; i < marks.size(); i++) {
    const Mark& mark = marks[(oldest + i) % marks.size()];
    const float strength = opacity * std::min(1.f, (room + i + 1) / fading);
    if (mark.effect)
      AddSquare(mark, strength, quads);
    else
      AddPiece(mark, strength, sprite, quads);
  }
}

void Decals::Enabled() {
  Running<Decals>::Add(*this);
}
void Decals::Disabled() {
  Running<Decals>::Remove(*this);
}

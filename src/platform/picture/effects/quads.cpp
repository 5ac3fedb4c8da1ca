#include "picture/effects/quads.h"

#include "picture/ground.h"

void EffectQuads::Begin(const Viewpoint& viewpoint, LayerMask seenLayers) {
  frustum = Frustum(viewpoint);
  layers = seenLayers;
  eye = AsVec(viewpoint.pose.position);
  right = AsVec(viewpoint.pose.rotation * Right);
  up = AsVec(viewpoint.pose.rotation * Up);
  wideness = std::tan(radians(viewpoint.fieldOfView / 2)) / std::tan(radians(30.f));
  quads.clear();
  order.clear();
}

void EffectQuads::Add(const Corners& corners, float distance, bool isRound) {
  if (!std::isfinite(distance)) return;  // sorting would lose its way
  order.emplace_back(-distance, static_cast<int>(quads.size()));
  quads.push_back({corners, isRound});
}

void EffectQuads::AddLying(const EffectCorner& middle, vec3 x, vec3 y, float reach) {
  constexpr float BehindWhatFlies = 50;
  const float size = std::max(length(x), length(y)), away = distance(middle.place, eye);
  const Landscape* map = Ground::Current() ? Ground::Current()->map.get() : nullptr;
  const bool drapes =
      map && size > .9f && std::fabs(middle.place.y - map->HeightAt(Own(middle.place))) < reach;
  // Coarser ground is drawn further away, and may lie above the true one.
  const float lift = .05f + .004f * away;
  constexpr int MostCells = 10;
  const int cells = !drapes ? 1 : size > 3 && away < 100 ? MostCells : 5;
  EffectCorner rows[2][MostCells + 1];
  for (int j = 0; j <= cells; j++) {
    EffectCorner *row = rows[j % 2], *last = rows[(j + 1) % 2];
    for (int i = 0; i <= cells; i++) {
      const vec2 at = vec2(i, j) * (2.f / cells) - 1.f;
      row[i] = middle;
      row[i].place += x * at.x + y * at.y;
      if (drapes) row[i].place.y = map->HeightAt(Own(row[i].place)) + lift;
      row[i].uv = at * .5f + .5f;
      row[i].middle = row[i].place;
    }
    for (int i = 0; j > 0 && i < cells; i++)
      Add({last[i], last[i + 1], row[i + 1], row[i]}, away + (drapes ? BehindWhatFlies : 0));
  }
}

void EffectQuads::AddBand(vec4 kind) {
  EffectCorner before[2]{};
  vec3 side(0);
  for (size_t i = 0; i < band.size(); i++) {
    const BandPoint& point = band[i];
    const vec3 along = band[std::min(i + 1, band.size() - 1)].place - band[i ? i - 1 : 0].place;
    const vec3 across = point.across == vec3(0) ? cross(point.place - eye, along) : point.across;
    if (length(across) > 1e-6f) side = normalize(across);
    const vec3 half = side * (point.width * .5f);
    const EffectCorner now[2] = {{point.place + half, {0, point.v}, point.color, kind},
                                 {point.place - half, {1, point.v}, point.color, kind}};
    const float length = i ? distance(point.place, band[i - 1].place) : 0;
    if (length > 0 && std::max(before[0].color.a, point.color.a) > Faintest &&
        Sees(point.place, length + point.width))
      Add({before[0], before[1], now[1], now[0]}, distance(point.place, eye));
    std::ranges::copy(now, before);
  }
  band.clear();
}

void EffectQuads::SortBackToFront() {
  std::ranges::sort(order);
}

static EffectCorner Between(const EffectCorner& a, const EffectCorner& b, float share) {
  return {mix(a.place, b.place, share),
          mix(a.uv, b.uv, share),
          a.color,
          a.kind,
          mix(a.clearing, b.clearing, share),
          a.middle};
}

void EffectQuads::MakeTriangles(std::vector<EffectCorner>& vertices, std::vector<uint32_t>& indices) const {
  vertices.clear();
  indices.clear();
  for (const auto& [nearness, index] : order) {
    const auto& [corners, isRound] = quads[index];
    const auto first = static_cast<uint32_t>(vertices.size());
    for (int i = 0; i < 4; i++)
      if (isRound)
        for (const float share : {.29f, .71f})
          vertices.push_back(Between(corners[i], corners[(i + 1) % 4], share));
      else
        vertices.push_back(corners[i]);
    for (uint32_t i = first + 2; i < vertices.size(); i++) indices.insert(indices.end(), {first, i - 1, i});
  }
}

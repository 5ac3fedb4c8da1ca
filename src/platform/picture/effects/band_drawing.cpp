// Ribbons, arcs and shells.
#include "picture/effects/drawing.h"
#include "picture/recipes/noise.h"

static vec3 InWorld(const EffectRun& run, const ParticleSystem& system, vec3 way) {
  return AsVec(run.pose.rotation * Own(way * (run.style.scale * system.scale)));
}

static vec3 ArcPlace(const EffectRun& run, const ParticleSystem& system, int step, int steps) {
  const float share = step / static_cast<float>(steps),
              free = 4 * share * (1 - share);  // both ends stay where they are
  const int seed = run.seed + system.number * 17 + static_cast<int>(run.time / system.every) * 977;
  vec3 aside =
      (vec3(Hashed(step, seed, 1), Hashed(step, seed, 2), Hashed(step, seed, 3)) - .5f) * (2 * system.jag);
  aside.y += std::sin(share * system.wave.y + run.time * 8) * system.wave.x;
  const vec3 from = AsVec(run.pose.position) + InWorld(run, system, system.at);
  const vec3 to = run.style.beamEnd ? AsVec(*run.style.beamEnd) : from + InWorld(run, system, system.to);
  return mix(from, to, share) + InWorld(run, system, aside * free);
}

static vec3 RibbonPlace(const EffectRun& run, const ParticleSystem& system, float share) {
  const float played = run.time - run.startedAt;
  const float age = share * (system.steady ? system.time : std::min(system.time, played));
  const float turned = (run.time - age) * system.wave.y;
  const vec3 own = system.at + vec3(std::sin(turned), std::cos(turned), 0) * (system.wave.x * (.2f + share));
  if (run.hasMover) return AsVec(run.PlaceAt(run.time - age)) + InWorld(run, system, own);
  return AsVec(run.pose.position) +
         InWorld(run, system, own - system.travel * std::max(age, run.time - run.stoppedAt));
}

void DrawBand(const EffectRun& run, const ParticleSystem& system, EffectQuads& quads) {
  const float left = system.stays ? 1 : 1 - (run.time - run.startedAt - system.delay) / system.life.y;
  if (left <= 0) return;
  vec4 tint = run.TintOf(system);
  tint.a *= left * (1 - system.flicker * Hashed(static_cast<int>(run.time * 30), 3, system.number));
  const float scale = run.style.scale * system.scale * run.style.sizeFactor;
  for (int i = 0; i <= system.points; i++) {
    const float share = i / static_cast<float>(system.points);
    const vec3 place = system.kind == ParticleSystem::arc ? ArcPlace(run, system, i, system.points)
                                                          : RibbonPlace(run, system, share);
    quads.band.push_back({place, AlongList(system.width, share) * scale, share * system.tile,
                          run.ColorOf(system, share) * tint});
  }
  quads.AddBand(system.KindAt(0));
}

void DrawShell(const EffectRun& run, const ParticleSystem& system, EffectQuads& quads) {
  constexpr int Around = 18, Rows = 9;
  const float time = run.time - run.startedAt - system.delay, share = system.stays ? 0 : time / system.life.y;
  const float radius = system.radius * (1 + (system.grow - 1) * std::sqrt(share)) * run.style.scale *
                       system.scale * std::min(1.f, time * system.open + .02f);
  const vec3 middle = AsVec(run.pose.position) + InWorld(run, system, system.at);
  if (share > 1 || !quads.Sees(middle, radius * length(system.squash))) return;
  const mat3 turn = AsMatrix(run.pose.rotation);
  const vec4 base = run.ColorOf(system, share) * run.TintOf(system),
             kind(system.sprite, 0, system.cover, system.core);
  EffectCorner corners[Rows + 1][Around + 1];
  const float rim = system.rim * run.style.rimFactor;
  for (int row = 0; row <= Rows; row++)
    for (int i = 0; i <= Around; i++) {
      const float angle = i * FullTurn / Around, up = row / static_cast<float>(Rows);
      const float height = mix(system.dome ? 0.f : -FullTurn / 4, FullTurn / 4, up);
      const vec3 outwards(std::cos(angle) * std::cos(height), std::sin(angle) * std::cos(height),
                          std::sin(height));
      const vec3 place = middle + turn * (outwards * radius * system.squash);
      const float toEye = dot(normalize(turn * (outwards / system.squash)), normalize(quads.eye - place));
      const float light = system.fill + std::pow(clamp(1 - std::fabs(toEye), 0.f, 1.f), rim);
      corners[row][i] = {place, vec2(i * 2.f / Around, up) * system.tile,
                         base * vec4(1, 1, 1, toEye < 0 ? light * system.back : light), kind};
    }
  for (int row = 0; row < Rows; row++)
    for (int i = 0; i < Around; i++) {
      const EffectQuads::Corners quad{corners[row][i], corners[row][i + 1], corners[row + 1][i + 1],
                                      corners[row + 1][i]};
      if (std::ranges::any_of(quad,
                              [](const EffectCorner& one) { return one.color.a > EffectQuads::Faintest; }))
        quads.Add(quad, distance(quad[0].place, quads.eye));
    }
}

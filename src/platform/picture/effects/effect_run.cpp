/*
 * Plays one effect by noting births and passing what lives to the drawing functions. Reset sets
 * the recipe, which Start, Advance and Emit need; Start begins a playing, Advance moves it on and
 * bears what has come due, and AddQuads shows the state without changing it. Ages, delays and ends
 * are measured in the run's own time, which goes by the tempo. Chances are hashed from the seed
 * and a running number, so the same state gives the same picture.
 */
#include "picture/effects/effect_run.h"

#include "base/clock.h"
#include "picture/effects/drawing.h"
#include "picture/ground.h"
#include "picture/quality.h"
#include "picture/recipes/noise.h"

static constexpr size_t MostParticles = 2000;  // of one effect, whatever factors it is played with
static constexpr float LongestStride = 30;     // a longer move in one frame is a jump: nothing lies between

static float ShareAtThisQuality(const ParticleSystem& system) {
  // Systems that aren't marked `scaled` keep their full number at any quality.
  return system.scaled ? Quality::current.particleShare : 1;
}

// The facts must be the base of an EffectRecipe, or null. With all times at 0 and no births, the
// run counts as stopped and over.
void EffectRun::Reset(const EffectFacts* facts) {
  recipe = static_cast<const EffectRecipe*>(facts);
  time = startedAt = stoppedAt = endsAt = 0;
  Clear();
}

// If anything still plays, it is first brought up to now, and the new start counts from the
// present time, so older particles live on. Otherwise time begins at 0 again.
void EffectRun::Start(const Pose& where, const EffectStyle& how) {
  if (IsOver())
    Reset(recipe);
  else
    Advance(where, how);
  pose = where;
  style = how;
  // With the clock at now, the Advance below adds no time, and just bears the bursts that are due
  // at once.
  clock = Clock::Now();
  // From the time and place, so that pictures of the same moment are the same.
  seed = static_cast<int>(Hashed(static_cast<int>(Clock::FrameNumber()),
                                 static_cast<int>(std::fmod(where.position.x, 1e4f) * 64),
                                 static_cast<int>(std::fmod(where.position.z, 1e4f) * 64)) *
                          1e6f);
  born = 0;
  startedAt = time;
  stoppedAt = INFINITY;
  endsAt = recipe->isEndless ? INFINITY : time + recipe->seconds;
  // For a burst this means that it is still to come; for a stream, that its first particle falls
  // right at the start.
  owed.assign(recipe->systems.size(), 1);
  path.clear();
  Advance(where, how);
}

void EffectRun::Stop() {
  if (IsStopped()) return;
  stoppedAt = time;
  // An endless effect of 2 seconds that is stopped at 5 ends at 7; one that would have ended
  // sooner isn't prolonged.
  endsAt = std::min(endsAt, time + recipe->seconds);
}

// The times stay as they are, so an effect that still plays goes on bearing.
void EffectRun::Clear() {
  births.clear();
  path.clear();
}

// Dead particles are removed in Advance, so a run that isn't advanced doesn't get to its end.
bool EffectRun::IsOver() const {
  return births.empty() && time >= endsAt;
}

// Each landing is told once. The loop doesn't stop at the first, so several in one call give a
// single true.
bool EffectRun::TakeLanding() {
  bool hasAny = false;
  for (Birth& birth : births)
    if (!birth.hasLanded && HasLanded(*this, birth)) hasAny = birth.hasLanded = true;
  return hasAny;
}

bool EffectRun::IsWanted(const ParticleSystem& system) const {
  if (style.isOwn ? system.other : system.own) return false;
  if (static_cast<int>(Quality::current.level) > system.lastLevel) return false;
  if (system.variant && *system.variant != style.variant) return false;
  // The lower end belongs to the range and the upper doesn't, so adjoining ranges don't both show.
  if (system.health && !(style.health >= system.health->x && style.health < system.health->y)) return false;
  const float lot =
      Hashed(seed, 76) * 100;  // one for the whole effect, so that only one of several looks shows
  // With the ranges 0 to 50 and 50 to 100, a lot of 30 shows the first alone. An upper end of 100
  // takes in 100 itself. The chance is drawn separately by the system's number.
  return lot >= system.lot.x && (lot < system.lot.y || system.lot.y >= 100) &&
         Hashed(seed, system.number, 77) * 100 <= system.chance;
}

// Each time another way, but never into the ground.
Pose EffectRun::Turned(const ParticleSystem& system, const Pose& where) const {
  if (!system.turned) return where;
  // The root spreads the ways evenly over a disc, and the height lies between .5 and 1.5, so it
  // always points up. The seed alone decides, so a particle that rides along keeps its turn from
  // frame to frame.
  const float around = Hashed(seed, 1) * FullTurn, out = std::sqrt(Hashed(seed, 2));
  const Vector3 way{out * std::cos(around), .5f + std::sqrt(1 - out * out), out * std::sin(around)};
  return {where.position, Along(way)};
}

// Half the ground's own colour, so that it belongs there, and half that of its kind, so that it is seen.
static vec3 DustAt(Vector3 place) {
  const Landscape* map = Ground::Current() ? Ground::Current()->map.get() : nullptr;
  // Without a map the kind is gravel and nothing is mixed in; an unknown kind gives a middle grey.
  const GroundKind* kind = GroundKind::Find(
      map ? std::string_view(map->kinds[size_t(map->extraData.GetTextureAtPos(place))]) : "gravel");
  const vec3 usual = kind ? vec3(AsVec(kind->dust)) : vec3(.5f);
  return map ? mix(usual, vec3(AsVec(map->ColorAt(place))), .5f) : usual;
}

// Bear stores the result, so flying particles keep the tint and opacity of their birth, while
// parts that stay ask anew for each picture. A ramp brings its own colour through ColorOf, hence
// the white here.
vec4 EffectRun::TintOf(const ParticleSystem& system) const {
  if (system.tint == ParticleSystem::untinted || system.tint == ParticleSystem::byRamp)
    return {1, 1, 1, style.opacity};
  if (system.tint != ParticleSystem::byGround)
    return AsVec(system.tint == ParticleSystem::byMain ? style.mainTint : style.extraTint) *
           vec4(1, 1, 1, style.opacity);
  const vec3 dust = style.groundTint ? vec3(AsVec(*style.groundTint)) : DustAt(pose.position);
  // A dust of .4 with `lighten` .5 becomes .7.
  return {mix(dust, vec3(1), system.lighten), style.opacity};
}

vec4 EffectRun::ColorOf(const ParticleSystem& system, float share) const {
  if (system.tint != ParticleSystem::byRamp || !style.ramp) return system.ColorAt(share);
  // What stays has an endless life, so its share remains 0 and would show just the ramp's
  // beginning.
  constexpr float Middle = .5f;
  return AsVec(style.ramp->At(system.stays ? Middle : share));
}

void EffectRun::Bear(int index, float when, const Pose& where) {
  const ParticleSystem& system = recipe->systems[index];
  // Lots count up from the seed here; parts that stay count down from it in AddQuads, so the two
  // don't meet.
  const int lot = seed + ++born;
  const float life = mix(system.life.x, system.life.y, Hashed(lot, 0)) * style.lifeFactor;
  // After a long frame a particle may have lived and died in between: born at 1 with a life of .1,
  // it isn't kept at 1.2. The limit holds for all systems together.
  if (when + life <= time || births.size() >= MostParticles) return;
  births.push_back({when, life, lot, index, false, Turned(system, where), TintOf(system), style.scale,
                    style.sizeFactor, style.speedFactor});
}

// Births are spread over the frame's time and way, or a fast mover would leave clumps.
void EffectRun::Stream(int index, float before, const Pose& poseBefore) {
  const ParticleSystem& system = recipe->systems[index];
  const float begin = startedAt + system.delay;
  // Births further back than the longest life would be dead by now, so they are skipped.
  const float from = std::max({before, begin, time - system.life.y * style.lifeFactor});
  const float to = std::min({time, stoppedAt, system.duration > 0 ? begin + system.duration : INFINITY});
  // Also guards the division below: `to` can exceed `from` only if time has passed since `before`.
  if (to <= from) return;
  const float way = Distance(poseBefore.position, pose.position);
  // A rate of 30 over .1 seconds gives 3, and 2 per metre over 4 metres gives 8; a share of .5
  // makes 5.5 of these 11.
  const float count =
      (system.rate * style.rateFactor * (to - from) + style.perMetre * way) * ShareAtThisQuality(system);
  if (!(count > 0)) return;
  // Owed .25 and a count of 2 give births at .75 and 1.75; the next would fall at 2.75, which
  // leaves .25 owed again. The cap at 1 matters when MostParticles cuts the loop short.
  float next = 1 - owed[index];
  for (; next < std::min<float>(count, MostParticles); next++) {
    // The time runs within the span of births, but the place is taken from the whole frame's way.
    const float when = mix(from, to, next / count), share = (when - before) / (time - before);
    Bear(index, when, {poseBefore.position + (pose.position - poseBefore.position) * share, pose.rotation});
  }
  owed[index] = std::min(1.f, 1 - (next - count));
}

void EffectRun::Advance(const Pose& where, const EffectStyle& how) {
  const float before = time;
  const bool hasJumped = Distance(pose.position, where.position) > LongestStride;
  // After a jump the frame's way has no length, so no particles are strewn across the gap and the
  // ribbon starts anew.
  const Pose poseBefore = hasJumped ? where : pose;
  if (hasJumped) path.clear();
  time += (Clock::Now() - std::exchange(clock, Clock::Now())) * how.tempo;
  pose = where;
  style = how;
  // Comes before the births, so that the dead don't take up room under the limit.
  std::erase_if(births, [&](const Birth& birth) { return birth.time + birth.life <= time; });
  // Compares the time before this frame, so a stop that falls within the frame still gets the
  // births up to it.
  for (int index = 0; index < static_cast<int>(recipe->systems.size()) && before < stoppedAt; index++) {
    const ParticleSystem& system = recipe->systems[index];
    if (system.kind != ParticleSystem::burst || system.stays || !IsWanted(system)) continue;
    if (system.rate > 0) {
      Stream(index, before, poseBefore);
    } else if (owed[index] > 0 && time >= startedAt + system.delay) {
      owed[index] = 0;
      // At least one is born at any quality: 3 at a share of .2 would round down to none. They
      // count from the moment they were due, not from this frame.
      const int count = std::max(1, static_cast<int>(system.count * ShareAtThisQuality(system)));
      for (int i = 0; i < count; i++) Bear(index, startedAt + system.delay, pose);
    }
  }
  NotePath();
}

void EffectRun::Drift() {
  // The way follows the game's time, not the tempo, and is worked out before Advance resets the
  // clock.
  Advance({pose.position + style.drift * Clock::Since(clock), pose.rotation}, style);
}

// Bears one particle at once for each wanted burst system, whatever its rate, count or delay.
void EffectRun::Emit(const Pose& where, const EffectStyle& how) {
  // Otherwise the idle time since the last advance would be added next, and could end the new
  // particles at once.
  if (IsOver()) clock = Clock::Now();
  style = how;
  const size_t first = births.size();
  for (int index = 0; index < static_cast<int>(recipe->systems.size()); index++) {
    const ParticleSystem& system = recipe->systems[index];
    if (system.kind == ParticleSystem::burst && !system.stays && IsWanted(system)) Bear(index, time, where);
  }
  for (size_t i = first; i < births.size(); i++) births[i].isLoose = true;
}

void EffectRun::NotePath() {
  if (!hasMover || recipe->longestRibbon <= 0 || IsStopped()) return;
  // Two points of the same time would make PlaceAt divide by zero.
  if (!path.empty() && path.back().time >= time) path.pop_back();
  path.push_back({time, pose.position});
  while (path.size() > 2 && path[1].time < time - recipe->longestRibbon) path.erase(path.begin());
}

// The path is in order of time. Between points at 1 and 2, a time of 1.25 gives a quarter of the
// way; beyond either end the end point holds.
Vector3 EffectRun::PlaceAt(float when) const {
  if (path.empty()) return pose.position;
  const auto after = std::ranges::lower_bound(path, when, {}, &PathPoint::time);
  if (after == path.end()) return path.back().place;
  if (after == path.begin()) return after->place;
  const PathPoint& before = after[-1];
  return before.place + (after->place - before.place) * ((when - before.time) / (after->time - before.time));
}

void EffectRun::AddQuads(EffectQuads& quads) const {
  if (!recipe) return;
  // A copy, because the pose of one that rides along is replaced for this picture only.
  for (Birth birth : births) {
    const ParticleSystem& system = recipe->systems[birth.system];
    const bool ridesAlong = space == ParticleSpace::AsAuthored ? system.light : space == ParticleSpace::Local;
    if (ridesAlong && !birth.isLoose) birth.pose = Turned(system, pose);
    DrawParticle(*this, birth, quads);
  }
  // Particles outlive this end, the other parts don't.
  if (time >= endsAt) return;
  for (int index = 0; index < static_cast<int>(recipe->systems.size()); index++) {
    const ParticleSystem& system = recipe->systems[index];
    if (time < startedAt + system.delay || !IsWanted(system)) continue;
    // Ribbons are drawn until the end even after a stop, so that they can run out, while what
    // stays vanishes at once.
    if (system.kind == ParticleSystem::ribbon) {
      DrawBand(*this, system, quads);
    } else if (system.stays && IsStopped()) {
      continue;
    } else if (system.kind == ParticleSystem::arc) {
      DrawBand(*this, system, quads);
    } else if (system.kind == ParticleSystem::shell) {
      DrawShell(*this, system, quads);
    } else if (system.stays) {
      // Made anew for each picture from the same lots. Systems lie 64 lots apart, so up to 64
      // parts of one share none with the next.
      for (int i = 0; i < system.count; i++)
        DrawParticle(*this,
                     {startedAt + system.delay, INFINITY, seed - index * 64 - i, index, false, pose,
                      TintOf(system), style.scale, style.sizeFactor, style.speedFactor},
                     quads);
    }
  }
}

// Where a particle is at its age, and the quad that shows it.
#include "picture/effects/drawing.h"
#include "picture/ground.h"
#include "picture/recipes/noise.h"

namespace {

// Works out a particle afresh from its birth and the run's time; nothing is carried from picture
// to picture. The steps of Draw build on each other: flight needs the floor, growth the place, the
// bounce the size, and the span the velocity that the bounce has slowed.
class Particle {
 public:
  Particle(const EffectRun& run, const EffectRun::Birth& birth, EffectQuads& quads)
      : run(run),
        birth(birth),
        system(run.recipe->systems[birth.system]),
        quads(quads),
        origin(AsVec(birth.pose.position)),
        turn(AsMatrix(birth.pose.rotation)),
        normal(turn[2]),
        scale(birth.scale * system.scale),
        age(run.time - birth.time),
        share(age / birth.life),
        // A stream on a mover has no plane that it starts from.
        hasFloor(run.style.isOnFloor && !system.free && !(run.hasMover && run.recipe->isEndless)) {}

  void Draw() {
    FindFloor();
    Fly();
    Grow();
    // `size` is half the quad's width, and its corners lie 1.41 times as far out, so 1.5 covers
    // any turn.
    if (!quads.Sees(place, size * 1.5f + stretch * scale)) return;
    Bounce();
    Span();
    AddQuad();
  }

  // Goes by the particle's middle, not its size, and one that rises from the floor hasn't landed.
  // The quads aren't touched.
  bool HasLanded() {
    if (!hasFloor || system.bounce < 0) return false;
    FindFloor();
    Fly();
    return dot(place - floor, normal) <= 0 && dot(velocity, normal) < 0;
  }

 private:
  static constexpr float FloorReach = 3;  // the ground under an effect that starts at a robot's middle

  const EffectRun& run;
  const EffectRun::Birth& birth;
  const ParticleSystem& system;
  EffectQuads& quads;
  const vec3 origin;
  const mat3 turn;
  const vec3 normal;
  const float scale, age, share;
  const bool hasFloor;
  vec3 floor = origin, place, velocity, x, y;
  float size = 0, stretch = system.stretch;

  // The same index gives the same number in every picture. Bear uses 0 for the life; a new use
  // needs an index of its own, or two traits would vary together.
  float Lot(int which) const { return Hashed(birth.lot, which); }
  vec3 Lots(int first) const { return vec3(Lot(first), Lot(first + 1), Lot(first + 2)) * 2.f - 1.f; }
  // Within about 37 degrees of straight up.
  bool StandsUpright() const { return normal.y > .8f; }

  void FindFloor() {
    if (!hasFloor || !StandsUpright() || !Ground::Current()) return;
    const float height = Ground::Current()->map->HeightAt(birth.pose.position);
    // An origin 1.2 above the ground gets the ground as its floor; at .3 or 5 the floor stays at
    // the origin.
    if (origin.y - height > .5f && origin.y - height < FloorReach) floor.y = height;
  }

  std::pair<vec3, vec3> StartAndDirection() const {
    // The small addition keeps a vector of zeros from being normalized.
    const vec3 random = normalize(Lots(1) + 1e-4f);
    // The root spreads directions over the cone instead of crowding them at its axis.
    const float cone = system.cone * std::sqrt(Lot(4));
    vec3 direction =
        system.direction * std::cos(cone) + normalize(cross(system.direction, random)) * std::sin(cone);
    // So wide a cone means any direction at all.
    if (system.cone >= 3.14f) direction = random;
    if (system.up) direction.y = std::fabs(direction.y);
    if (system.out) direction.z = std::fabs(direction.z);

    vec3 start = system.at + system.spread * Lots(6);
    if (system.ring > 0) {
      // Follows the run's time and not the age, so the whole ring turns together: an `orbit` of .5
      // is half a turn each second.
      const float angle = FullTurn * (Lot(12) + system.orbit * (run.time - run.startedAt));
      const vec3 outwards(std::cos(angle), std::sin(angle), 0);
      start += outwards * system.ring;
      if (system.radial) direction = normalize(outwards + vec3(0, 0, system.lift));
    }
    if (system.ball > 0) {
      const vec3 outwards(random.x, random.y, system.out ? std::fabs(random.z) : random.z);
      // `random` has length 1, so the start lies on the ball's surface, or on its front half with
      // `out`. With both a ring and a ball, the ball decides the radial direction.
      start += outwards * system.ball;
      if (system.radial) direction = outwards;
    }
    return {start, direction};
  }

  void Fly() {
    const auto [start, direction] = StartAndDirection();
    const vec3 first = direction * (mix(system.speed.x, system.speed.y, Lot(5)) * birth.speedFactor);
    const vec3 down(0, system.gravity, 0), drift = run.hasMover ? system.wind : system.wind - system.travel;
    // What stays keeps its place, and takes only its direction from its speed.
    const float flown = system.stays ? 0 : age, left = std::exp(-system.drag * flown);
    // The way under drag, summed over the age: with a drag of 2 at .5 seconds, .37 of the speed is
    // left and the way is .32 of it. Without drag the formula would divide by zero.
    const float way = system.drag > 0 ? (1 - left) / system.drag : flown;
    // Gravity is taken off after the turn and scale, so it pulls straight down whichever way the
    // effect faces and whatever its size.
    place = origin + turn * ((start + first * way + drift * flown) * scale) - down * (.5f * flown * flown);
    if (system.onFloor) place += floor - origin;
    // A system placed exactly where the recipe's arc ends moves to the end that the style gives.
    // The comparison is exact, so the recipe's numbers have to match.
    if (run.style.beamEnd && system.at == run.recipe->beamEnd) place = AsVec(*run.style.beamEnd);
    velocity = turn * (first * left) - down * flown;
  }

  void Grow() {
    // Growth is fast at first: with `grow` 3, a quarter of the life already doubles the size.
    size = mix(system.size.x, system.size.y, Lot(10)) * scale * birth.sizeFactor *
           (1 + (system.grow - 1) * std::sqrt(share));
    // Signs that a player must see never get smaller on screen than `far` says.
    const float least = system.farSize * std::sqrt(quads.wideness) * distance(place, quads.eye);
    if (least <= size) return;
    // The length grows by the root alone: four times the size gives twice the stretch.
    stretch *= std::sqrt(least / std::max(1e-4f, size));
    size = least;
  }

  void Bounce() {
    // Negative once the particle has sunk in by more than half its size.
    const float above = dot(place - floor, normal) - size * .5f;
    if (!hasFloor || system.bounce < 0 || above >= 0) return;
    // Lifts it out by its depth plus a hop: with `bounce` .5 and .1 deep, it ends up about .04
    // above. The hop's share fades with depth, so no earlier bounce need be remembered.
    place -= normal * (above * (1 + system.bounce * std::exp(above * 1.6f)));
    velocity *= .15f;
  }

  void Span() {
    if (stretch > 0 && !system.flat) {
      const float speed = length(velocity);
      const vec3 along = speed > 1e-3f ? velocity / speed : normal;
      // Half the length, which reaches its full measure at a speed of 8 unless it is fixed.
      y = along * (stretch * scale * .5f * (system.fixed ? 1.f : std::min(1.f, speed * .1f + .2f)));
      // Across both the flight and the line of sight, so the streak shows the eye its broad side.
      x = cross(along, quads.eye - place);
      x *= size / std::max(1e-4f, length(x));
      // Moves the quad by half its length, so that its front end, or with `lead` its rear end,
      // sits at the particle.
      if (system.tail) place -= y;
      if (system.lead) place += y;
      return;
    }
    const float angle = (system.upright ? 0 : Lot(11) * FullTurn) + system.spin * (Lot(13) * 2 - 1) * age;
    const float c = std::cos(angle) * size, s = std::sin(angle) * size;
    // Flat ones lie in the effect's own plane, the others face the camera.
    const vec3 right = system.flat ? turn[0] : quads.right, up = system.flat ? turn[1] : quads.up;
    x = right * c + up * s;
    y = up * c - right * s;
  }

  // Rounding could push the cosine past 1, where acos gives no number, hence the clamp.
  float Facing() const { return clamp(dot(normal, normalize(quads.eye - origin)), -1.f, 1.f); }

  vec4 Shade() const {
    vec4 color = run.ColorOf(system, share) * birth.tint;
    // A new value thirty times per second of the run's time; a flicker of .4 leaves at least .6 of
    // the alpha.
    color.a *= 1 - system.flicker * Hashed(static_cast<int>(run.time * 30), birth.lot);
    // With `faceOn` 40, a view 10 degrees off keeps three quarters, and from 40 on nothing.
    if (system.faceOn > 0) color.a *= 1 - std::min(1.f, degrees(std::acos(Facing())) / system.faceOn);
    return color;
  }

  void AddQuad() {
    EffectCorner middle{place, vec2(.5f), Shade(), system.KindAt(share)};
    const float away = distance(place, quads.eye);
    if (system.flat) {
      // Different heights keep the layers of one effect from flickering through each other: number
      // 3 lies at .036.
      middle.place += normal * (.03f + .002f * system.number);
      const bool lies = run.style.isOnFloor && !system.free && StandsUpright();
      if (middle.color.a >= EffectQuads::Faintest) quads.AddLying(middle, x, y, lies ? FloorReach : 0);
      return;
    }
    // Fades before it fills the view, unless it is there to hide things.
    const float fills = system.hides ? 1 : 2.2f;
    // A size of 1 is gone within .66 and whole from 2.64; one that hides things has .3 and 1.2
    // instead.
    middle.color.a *= smoothstep(size * .3f * fills, size * 1.2f * fills, away);
    if (middle.color.a < EffectQuads::Faintest) return;
    // Drawn towards the eye by .35 of its size, but at most .3 of the way, so it can't pass the
    // eye.
    middle.place += (quads.eye - place) * std::min(.3f, size * .35f / std::max(.01f, away));
    middle.middle = middle.place;
    // A distant fireball keeps its body, a near one opens wide.
    const float looks = size / (away * quads.wideness);
    const bool staysThick = system.hides || (system.rate <= 0 && age < .12f);
    // At a look of .1 this gives .48, and at .2 it has reached 1.
    const float opening = staysThick ? 0 : std::min(1.f, looks * (3.2f + 16 * looks));
    const float facing = std::max(0.f, Facing()), room = std::min(size * .4f, .8f);
    const auto corner = [&](float u, float v) {
      EffectCorner result = middle;
      result.place += x * u + y * v;
      result.uv = vec2(u, v) * .5f + .5f;
      // The first value rises with height over the floor, from .05 upon it to 1.05 at .6 of the
      // size, and more when seen face on.
      result.clearing = {
          hasFloor ? dot(result.place - floor, normal) / (size * .6f) + .05f + facing * facing * 1.6f : 1,
          opening, room};
      return result;
    };
    quads.Add({corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)}, distance(middle.place, quads.eye),
              size > .3f && stretch == 0);
  }
};

}  // namespace

void DrawParticle(const EffectRun& run, const EffectRun::Birth& birth, EffectQuads& quads) {
  Particle(run, birth, quads).Draw();
}

bool HasLanded(const EffectRun& run, const EffectRun::Birth& birth) {
  // Particle needs some quads to refer to, but the landing test neither reads nor fills them.
  static EffectQuads undrawn;
  return Particle(run, birth, undrawn).HasLanded();
}

// The land beyond a map, coloured by vertex.
#include "ground_light.glsl"
#include "cliff.glsl"
layout(binding = 0) uniform sampler2DArray surfaces;
layout(location = 0) uniform vec2 layers;  // of sand and cliff

in vec3 place;
in vec3 farNormal;
in vec4 farColor;  // a: share of rock
#ifdef LOW
in vec4 mist;
#endif
out vec4 pixel;

// Layers lie level, and gullies run down across them.
vec4 Rock(bool alongX) {
  vec2 wall = Wall(place, alongX);
  vec4 strata = texture(surfaces, vec3(wall * vec2(.0035, .008), layers.y));
  vec4 gullies = texture(surfaces, vec3(wall.yx * vec2(.004, .005), layers.y));
  return vec4(strata.rg + (gullies.gr - .5) * 1.3, clamp((strata.b - .5) + (gullies.b - .5) * .6 + .5, 0., 1.), strata.a);
}

void main() {
  vec3 n = normalize(farNormal), base = farColor.rgb, towardsEye = eye.xyz - place;
  float away = length(towardsEye), nearness = exp2(-away * .022);
  towardsEye /= away;
  bool alongX = SideOf(place, n) > 0.;
  vec4 detail = texture(surfaces, vec3(place.xz * .21, layers.x)), cliff = Rock(alongX);
  float patches = texture(surfaces, vec3(place.xz * .023 + .3, layers.x)).a;  // hides that the sand repeats
  float rock = smoothstep(.38, .62, farColor.a + (cliff.b - detail.b) * .9 + (patches - .5) * .35);
  cliff.r += (patches - .5) * 1.3;  // they run straight down a wall, as flutes that still show from afar
  detail = mix(detail, cliff, rock);
  base *= mix(1., detail.b * 2., .35 + .65 * max(nearness, rock * .8)) * (.82 + .36 * patches) * mix(vec3(1), vec3(.74, .68, .72), rock * .6);
  vec2 bump = (detail.rg * 2. - 1.) * (rock * .9 + nearness * 1.1);
  vec3 bumpy = rock > .5 ? normalize(n + WallBump(bump, alongX) * .9) : WithBumps(n, bump);
  vec3 result = Lit(base, bumpy, towardsEye, Ambient(bumpy, .9, 1.), 1., 0.);
#ifndef LOW
  vec4 mist = HazeAt(place);
#endif
  pixel = Finished(mix(result, mist.rgb, mist.a), 0.);
}

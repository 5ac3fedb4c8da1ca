// The ground of a map. Tiles hold what lies there (see tile.frag); the entries tell which tile shows a place best.
// SQUARES: it is large, and has a cache of tiles.
// ROCK, EXTRA: parts of the map that hold cliffs; ice, water or lava.
// LARGE_TRIANGLES: it is near, and gets the finest detail.
#include "ground_light.glsl"
#include "shadow.glsl"
#include "lamps.glsl"
#include "cliff.glsl"
layout(binding = 0) uniform sampler2DArray surfaces;
#ifdef SQUARES
layout(binding = 2) uniform usampler2D _IndirectionTex;                // slot
layout(std140, binding = 1) uniform _IndirectionData { vec4 tiles[600]; };  // lower corner and side, by slot
#else
layout(binding = 2) uniform sampler2D _IndirectionTexture;  // slice; lower corner and side, as shares of the map's
#endif
layout(binding = 4) uniform sampler2DArray _DiffuseArray;
layout(binding = 5) uniform sampler2DArray _NormalArray;
layout(binding = 7) uniform sampler2D extraPicture;
layout(location = 0) uniform vec2 layers;  // of sand and cliff
layout(location = 1) uniform float mapSize;
layout(location = 2) uniform vec2 innerShare;  // of a tile, between the middles of its outermost pixels

in vec3 place;
#ifdef LOW
in vec4 mist;
in vec3 inNearMap, inWholeMap;
#endif
out vec4 pixel;

#ifdef ROCK
// Thick and thin layers, or tall cliffs look ribbed. They run on where the wall changes sides.
vec4 Stone(vec2 wall) {
  wall.y += abs(fract(dot(place, vec3(.003, .023, .003))) - .5) * 15.;
  return texture(surfaces, vec3(wall * vec2(.085, .08), layers.y));
}
// Its bumps, and how bright it is.
vec4 Rock(float side, float away) {
  bool alongX = side > 0.;
#ifdef LOW
  vec4 stone = Stone(Wall(place, alongX));
  stone = vec4(WallBump(stone.rg * 2. - 1., alongX), stone.b);
#else
  // Both sides, and where they meet the one whose stones stand out: a hard change would be a torn edge.
  vec4 stoneX = Stone(place.zy), stoneZ = Stone(place.xy);
  float share = smoothstep(-.35, .35, side * 2. + (stoneX.b - stoneZ.b) * 1.2);
  vec4 stone = mix(vec4(stoneZ.rg * 2. - 1., 0, stoneZ.b), vec4(0, stoneX.gr * 2. - 1., stoneX.b), share);
#endif
  // Up close it would smear, were there not the same stone in small.
  float closeness = clamp(1.3 - away * .03, 0., 1.) * .7;
  if (closeness > 0.) {
    vec2 at = Wall(place, alongX) * vec2(.31, .43);
    vec3 small = textureLod(surfaces, vec3(at, layers.y), log2(max(away * .2, 1.))).rgb - .5;
    stone += vec4(WallBump(small.rg * 2., alongX), small.b) * closeness;
  }
  return stone;
}
#endif

void main() {
  vec2 at = clamp(place.xz / mapSize + .5, 0., .99999);
#ifdef SQUARES
  uint slot = texelFetch(_IndirectionTex, ivec2(at * vec2(textureSize(_IndirectionTex, 0))), 0).r;
  vec4 tile = vec4(slot, tiles[slot].xyz);
#else
  vec4 tile = texelFetch(_IndirectionTexture, ivec2(at * vec2(textureSize(_IndirectionTexture, 0))), 0);
#endif
  vec3 within = vec3((at - tile.yz) / tile.w * innerShare.x + innerShare.y, tile.x);
#ifdef SMALLER_COPIES
  // By the place in the world: that in the tile jumps where the next one begins.
  vec2 right = dFdx(at) / tile.w, up = dFdy(at) / tile.w;
  vec4 paint = textureGrad(_DiffuseArray, within, right, up), form = textureGrad(_NormalArray, within, right, up);
#else
  vec4 paint = texture(_DiffuseArray, within), form = texture(_NormalArray, within);
#endif
  vec2 slope = form.xy * 2. - 1.;
  vec3 n = vec3(slope.x, sqrt(max(.02, 1. - dot(slope, slope))), slope.y), bumpy = n;
  vec3 base = paint.rgb * paint.rgb * 2., towardsEye = eye.xyz - place;
  float away = length(towardsEye), rock = 0.;
  towardsEye /= away;

  // The tiles' slopes are too coarse for a pillar: seen from the wrong side, its stone would smear.
  vec3 facet = cross(dFdx(place), dFdy(place));
  float side = SideOf(place, facet / max(abs(facet.x) + abs(facet.z), 1e-9));
#ifdef ROCK
  vec4 cliff = Rock(side, away);
  rock = smoothstep(.38, .62, form.z * 2.3 - .65 + (cliff.a - .5) * .9);
  float nearness = exp2(-away * .022);
  cliff.xyz += vec3(n.z, 0, -n.x) * (form.w - .5) * .9;  // patches run straight down a wall, as flutes that still show from afar
  base *= mix(vec3(1), mix(1., cliff.a * 2., .35 + .65 * max(nearness, .8)) * vec3(.84, .81, .83), rock);
  bumpy = rock > .5 ? normalize(n + cliff.xyz * (.8 + nearness) * rock) : n;
#endif
#if defined(LARGE_TRIANGLES) && !defined(LOW)
  // Grit, for where the tiles are blown up: turned, so that it doesn't line up with them.
  vec4 grit = texture(surfaces, vec3(mat2(.6, .8, -.8, .6) * (rock > .5 ? Wall(place, side > 0.) : place.xz) * .83, layers.x)) - .5;
  float closeness = clamp(1.15 - away * .05, 0., 1.);
  base *= 1. + grit.b * closeness * 1.1;
  grit.rg *= closeness * 1.4;
  bumpy = rock > .5 ? normalize(bumpy + WallBump(grit.rg, side > 0.)) : WithBumps(bumpy, grit.rg);
#endif
#ifdef LOW
  float sunshine = SunshineInMaps(inNearMap, inWholeMap);
#else
  float sunshine = Sunshine(place, n);
#endif
  vec3 ambient = Ambient(bumpy, paint.a, sunshine);
#ifdef LAMPS
  ambient += LampLight(place, bumpy);
#endif
  float rim = form.w * (1. - rock);
#ifdef EXTRA
  vec4 extra = texture(extraPicture, at);
  rim *= 1. - smoothstep(0., .05, extra.x + extra.y);
#endif
  vec3 result = Lit(base, bumpy, towardsEye, ambient, sunshine, rim);

  float heat = 0.;
#ifdef EXTRA
  float gloss = smoothstep(.3, .75, extra.y + (form.w - .5) * .2);
  if (gloss > 0.) {  // ice, water
    vec3 flatter = normalize(mix(n, vec3(0, 1, 0), .7));
    vec3 mirrored = reflect(-towardsEye, flatter);
    float slant = 1. - max(dot(flatter, towardsEye), 0.), slant2 = slant * slant;
    float gleam = pow(max(dot(flatter, normalize(towardsEye + towardsSun.xyz)), 0.), 220.) * .3;
    vec3 sky = MirroredSky(mirrored, .02) * (.15 + .85 * slant2 * slant2 * slant);
    result = mix(result, result * .75 + sky + sunLight.rgb * sunshine * gleam, gloss);
  }
  if (extra.x > .02) {  // lava under a torn crust, which drifts
    vec2 drift = vec2(time * .012, 0);
    float crust = texture(surfaces, vec3(place.xz * .06 + drift, layers.x)).a +
                  texture(surfaces, vec3(place.zx * .11 - drift, layers.x)).a - 1.;
    crust *= exp2(-away * .004);  // from afar, or from above on a map, its grains would be noise
    heat = smoothstep(.22, .95, extra.x * .5 + (form.w - .5) * 1.2 + crust * .9) * smoothstep(.03, .3, extra.x);
    result = mix(result * (1. - extra.x * .5), lavaColor.rgb * (.12 + heat * heat * 1.3), min(heat * 1.6, 1.));
  }
  result += lavaColor.rgb * extra.x * .10 * (1. - heat);
#endif
#ifndef LOW
  vec4 mist = HazeAt(place);
#endif
  pixel = Finished(mix(result, mist.rgb, mist.a), heat * .5);
}

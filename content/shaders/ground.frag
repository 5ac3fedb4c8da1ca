// The ground takes its form and colour from baked pictures; tiles of sand, rock and concrete add the detail.
// FAR: the land beyond the map, coloured by vertex. ROCK, PAD, EXTRA: parts of the map that hold such ground.
// LARGE_TRIANGLES: it is near, and gets the finest detail.
#include "shared.glsl"
#include "shadow.glsl"
#include "lamps.glsl"
layout(binding = 0) uniform sampler2DArray surfaces;
layout(binding = 3) uniform sampler2D shapePicture;
layout(binding = 4) uniform sampler2D colorPicture;
layout(binding = 7) uniform sampler2D extraPicture;
layout(location = 0) uniform vec3 layers;  // of sand, cliff and concrete
layout(location = 1) uniform float mapSize;

in vec3 place;
#ifdef FAR
in vec3 farNormal;
in vec4 farColor;
#endif
#ifdef LOW
in vec4 mist;
#endif
out vec4 pixel;

// Seen along x or z, by the steeper side. Each layer changes sides at a place of its own, like the stones at
// a house's corner, so that no seam runs down the wall.
vec2 Wall(vec3 n) {
  float stagger = abs(fract(place.y * .37) - .5) - .25;
  return abs(n.x) - abs(n.z) > stagger * 1.2 ? place.zy : place.xy;
}

vec4 Rock(vec3 n) {
  vec2 wall = Wall(n);
#ifdef FAR
  // Layers lie level, and gullies run down across them.
  vec4 strata = texture(surfaces, vec3(wall * vec2(.006, .014), layers.y));
  vec4 gullies = texture(surfaces, vec3(wall.yx * vec2(.007, .009), layers.y));
  return vec4(strata.rg + (gullies.gr - .5) * 1.3, clamp((strata.b - .5) * 1.3 + (gullies.b - .5) * .6 + .5, 0., 1.), strata.a);
#else
  // Thick and thin layers, or tall cliffs look ribbed. They run on where the wall changes sides.
  wall.y += abs(fract(dot(place, vec3(.003, .023, .003))) - .5) * 15.;
  return texture(surfaces, vec3(wall * vec2(.07, .095), layers.y));
#endif
}

void main() {
#ifdef FAR
  vec3 n = normalize(farNormal), base = farColor.rgb;
  float shade = .9, rockiness = farColor.a;
#else
  vec2 at = place.xz / mapSize + .5;
  vec4 form = texture(shapePicture, at), paint = texture(colorPicture, at);
  vec2 slope = form.xy * 2. - 1.;
  vec3 n = vec3(slope.x, sqrt(max(.02, 1. - dot(slope, slope))), slope.y), base = paint.rgb * paint.rgb;
  float shade = form.z, rockiness = form.w;
#endif
  vec3 towardsEye = eye.xyz - place;
  float away = length(towardsEye), nearness = exp2(-away * .022);
  towardsEye /= away;

  vec4 detail = texture(surfaces, vec3(place.xz * .21, layers.x));
  float patches = texture(surfaces, vec3(place.xz * .023 + .3, layers.x)).a;  // hides that the sand repeats
  float rock = 0., pad = 0.;
#ifdef ROCK
  vec4 cliff = Rock(n);
  rock = smoothstep(.38, .62, rockiness + (cliff.b - detail.b) * .9 + (patches - .5) * .35);
  cliff.r += (patches - .5) * 1.3;  // they run straight down a wall, as flutes that still show from afar
  detail = mix(detail, cliff, rock);
#endif
#ifdef PAD
  pad = smoothstep(.4, .6, paint.a);
  detail = mix(detail, texture(surfaces, vec3(place.xz * .125, layers.z)), pad);
#endif
#if defined(LARGE_TRIANGLES) && !defined(LOW)
  // Grit, for where the tiles above are blown up: turned, so that it doesn't line up with them.
  vec4 grit = texture(surfaces, vec3(mat2(.6, .8, -.8, .6) * (rock > .5 ? Wall(n) : place.xz) * .83, layers.x)) - .5;
  float closeness = clamp(1.15 - away * .05, 0., 1.);
  detail.rgb += grit.rgb * closeness * mix(vec3(.7, .7, .55), vec3(.6, .6, 1.1), pad);
#endif
#ifdef EXTRA
  vec4 extra = texture(extraPicture, at);
  float gloss = smoothstep(.3, .75, extra.y + (detail.a - .5) * .2);
  float flow = texture(surfaces, vec3(place.xz * .011 + .1, layers.x)).a;
  // What shines is smooth, and has pale veins instead of the ripples of sand; frayed, since their pixels are coarse.
  detail.rgb = mix(detail.rgb, vec3(.5), gloss * .85);
  base += gloss * nearness * .3 * max(1. - abs(flow - .5 + (detail.a - .5) * .035) * 70., 0.);
#endif
  base *= mix(1., detail.b * 2., .35 + .65 * max(nearness, rock * .8));
  base *= mix(.82 + .36 * patches, 1., pad * .6);
  base *= mix(vec3(1), vec3(.74, .68, .72), rock * .6);

  vec2 bump = (detail.rg * 2. - 1.) * mix(1., .35, pad) * (rock * .9 + nearness * 1.1);
  vec3 bumpy = rock > .5 ? n + vec3(n.z, 0, -n.x) * bump.x * .9 + vec3(0, bump.y * .9, 0)
                         : n + vec3(bump.x, -n.x * bump.x - n.z * bump.y, bump.y);
  bumpy = normalize(bumpy);
#ifdef FAR
  float sunshine = 1.;
#else
  float sunshine = Sunshine(place, n);
#endif
  float sun = max(dot(bumpy, towardsSun.xyz), 0.) * sunshine;
  // The sunlit land around lights the shade, too. With the sky's light alone, red sand under a roof would be black.
  vec3 ambient = mix(lightFromBelow.rgb, lightFromAbove.rgb, bumpy.y * .5 + .5) * mix(shade * .5 + .7, shade, sunshine);
#ifdef LAMPS
  ambient += LampLight(place, bumpy);
#endif
  vec3 result = base * (ambient + sunLight.rgb * sun);
  float grazing = 1. - max(dot(bumpy, towardsEye), 0.);
  grazing *= grazing;
  result += horizon.rgb * .09 * grazing * grazing * (.4 + sun * .3);

  float heat = 0.;
#ifdef EXTRA
  if (gloss > 0.) {  // ice, water
    vec3 flatter = normalize(mix(n, vec3(0, 1, 0), .7) + vec3(bump.x, 0, bump.y) * .05);
    vec3 mirrored = reflect(-towardsEye, flatter);
    float slant = 1. - max(dot(flatter, towardsEye), 0.), slant2 = slant * slant;
    float gleam = pow(max(dot(flatter, normalize(towardsEye + towardsSun.xyz)), 0.), 220.) * 1.2;
    vec3 sky = Sky(vec3(mirrored.x, abs(mirrored.y) + .02, mirrored.z)) * (.06 + .94 * slant2 * slant2 * slant);
    result = mix(result, result * .75 + sky + sunLight.rgb * sunshine * gleam, gloss);
  }
  heat = extra.x * .62 + (flow - .5) * .9 + (patches - .5) * .7 - (detail.b - .5) * .7;
  heat = smoothstep(.30, .72, heat) * smoothstep(.03, .25, extra.x);  // lava under a torn crust
  result = mix(result * (1. - extra.x * .5), lavaColor.rgb * (.35 + heat * 1.2), heat);
  result += lavaColor.rgb * extra.x * .10 * (1. - heat);
#endif
#ifndef LOW
  vec4 mist = HazeAt(place);
#endif
  pixel = Finished(mix(result, mist.rgb, mist.a), heat * .5);
}

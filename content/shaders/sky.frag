#define LARGE_TRIANGLES
#include "shared.glsl"
layout(binding = 0) uniform sampler2DArray surfaces;
layout(location = 0) uniform float cloudLayer;
in vec3 ray;
out vec4 pixel;

layout(location = 1) uniform vec3 towardsPlanet;

vec3 Stars(vec3 direction) {
  vec3 cell = floor(direction * 160.), inside = fract(direction * 160.) - .5;
  float lot = fract(sin(dot(cell, vec3(12.98, 78.23, 37.7))) * 43758.5);
  return vec3(.8, .9, 1.) * step(.992, lot) * smoothstep(.22, .0, length(inside)) * smoothstep(.02, .3, direction.y);
}

vec3 Planet(vec3 direction) {
  vec3 offset = (direction - towardsPlanet * dot(direction, towardsPlanet)) / .10;
  float r = length(offset);
  if (dot(direction, towardsPlanet) < 0. || r > 1.) return vec3(0);
  vec3 side = normalize(cross(vec3(.3, 1, .1), towardsPlanet)), up = cross(towardsPlanet, side);
  vec2 on = vec2(dot(offset, side), dot(offset, up));
  vec3 n = side * on.x + up * on.y - towardsPlanet * sqrt(max(0., 1. - r * r));
  float lit = max(dot(n, normalize(towardsSun.xyz + vec3(0, .25, 0))), 0.);
  float bands = texture(surfaces, vec3(on * vec2(.13, .32), cloudLayer)).a;
  return mix(vec3(.62, .36, .26), vec3(.80, .74, .62), smoothstep(.35, .65, bands)) * lit * lit * .9 *
         smoothstep(1., .97, r) * smoothstep(.02, .25, direction.y);
}

void main() {
  vec3 direction = normalize(ray), result = Sky(direction);
  float sun = max(dot(direction, towardsSun.xyz), 0.);

  vec2 ceiling = direction.xz / (max(direction.y, 0.) + .5);
  float coarse = texture(surfaces, vec3(ceiling * vec2(.32, .40) + .1, cloudLayer)).a;
  float fine = texture(surfaces, vec3(ceiling * vec2(.80, 1.0), cloudLayer)).a;
  float cloud = smoothstep(.53, .80, coarse * .68 + fine * .32) * smoothstep(.0, .16, direction.y) * .75;
  vec3 lit = mix(horizon.rgb, vec3(dot(sunLight.rgb, vec3(.33)) * .4), .35) * (1. + .8 * sun * sun * sun * sun * sun * sun);
#ifndef LOW
  // Where less cloud lies towards the sun it is bright, and its far side takes the colour of the sky.
  float sunward = texture(surfaces, vec3((ceiling + towardsSun.xz * .09) * vec2(.32, .40) + .1, cloudLayer)).a;
  lit = mix(mix(skyMiddle.rgb, lit, .55) * .85, lit * 1.55, smoothstep(-.05, .07, coarse - sunward + (fine - .5) * .1));
#else
  lit *= 1.7 - fine * .9;
#endif
  result = mix(result, lit, cloud * .56 * clouds);
#ifdef STARS
  result += Stars(direction) * stars * (1. - cloud);
#endif
#ifdef PLANET
  result += Planet(direction) * planet * (1. - cloud);
#endif

  float disc = smoothstep(.9994, .9997, sun);
  float glare = exp2((sun - 1.) * 505.);
  result += vec3(1., .85, .6) * disc * 12. + vec3(1, .6, .3) * glare * .8;
  pixel = Finished(result, disc * .9 + glare * glare * .5);
}

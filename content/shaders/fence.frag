// A wall of light that stands on the ground. uv.x is metres along it, uv.y the share of its height.
#include "material.glsl"
uniform float reach;    // metres from the eye at which it is gone; 0 is never
uniform float clearing; // metres from the eye within which it thins out, so as not to hide the aim
uniform float stripes;  // up to 1: how clearly it is hatched
uniform float _PlayMode; // 0 where nobody plays: then it stands still
uniform float unfilled; // from so many metres along it on, it is pale; 0 is nowhere

void main() {
  float up = clamp(uv.y, 0., 1.), away = distance(eye.xyz, place);
  float clear = min(away / (clearing + .01), 1.), near = (reach > 0. ? 1. - smoothstep(reach * .35, reach, away) : 1.) * clear * clear;
  float wave = abs(fract((uv.x + place.y - time * .8 * _PlayMode) / 2.4) - .5), blur = fwidth(uv.x + place.y) / 2.4 + .01;
  float hatch = mix(1., smoothstep(.25 - blur, .25 + blur, wave), stripes);
  float foot = 1. - smoothstep(.06, .16, up), veil = pow(1. - up, 1.5) * hatch * .8;
  bool isPale = unfilled > 0. && uv.x > unfilled;
  vec4 own = isPale ? vec4(2, 2, 2, .5) : color;
  // A white-hot line, so that it also stands out on ground of its own colour.
  float hot = (1. - smoothstep(.03, .06, up)) * (1. - stripes);
  pixel = Blended(own.rgb * (.7 + .25 * foot) + hot * .7, own.a * max(foot, veil) * near);
}

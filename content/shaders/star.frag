// A star and the rays of its glow, before the sky. It sinks into the air at the horizon.
#include "material.glsl"

void main() {
  vec2 from = uv * 2. - 1.;
  float away = length(from), left = max(1. - away, 0.);
  vec2 rays = exp2(-abs(from) * 60.) * left * left;
  float clear = smoothstep(.01, .2, normalize(place - eye.xyz).y);
  float light = left * left * left * .35 + (rays.x + rays.y) * .8 + exp2(-away * away * 2500.) * 6.;
  pixel = vec4(Film(color.rgb * light) * clear * smoothstep(0., .1, left), 0);
}

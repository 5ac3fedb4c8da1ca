// The border of a battle royale: a veil with falling bands, thicker towards the ground and from afar.
#include "material.glsl"
uniform float _PlayMode; // 0 where nobody plays: then they stand still

void main() {
  float rings = (place.y + time * 3. * _PlayMode) / 9., ribs = uv.x * 96.;
  vec2 toLine = abs(fract(vec2(rings, ribs)) - .5), width = fwidth(vec2(rings, ribs));
  vec2 lines = (1. - smoothstep(vec2(0), .03 + width, toLine)) * .03 / (.03 + width);
  float low = 1. - clamp(normalize(normal).y * 1.4, 0., 1.);
  float near = 1. - smoothstep(10., 90., distance(eye.xyz, place));
  float line = max(lines.x, lines.y);
  pixel = Blended(color.rgb * (1. + line), color.a * low * (.42 - .12 * near + .55 * line));
}

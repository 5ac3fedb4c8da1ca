// Dull, under sun, sky and lamps.
#include "material.glsl"
#include "shadow.glsl"
#include "lamps.glsl"

void main() {
  vec4 own = OwnColor();
  vec3 n = normalize(gl_FrontFacing ? normal : -normal);
  vec3 light = mix(lightFromBelow.rgb, lightFromAbove.rgb, n.y * .5 + .5);
  light += sunLight.rgb * max(dot(n, towardsSun.xyz), 0.) * Sunshine(place, n);
#ifdef LAMPS
  light += LampLight(place, n);
#endif
  pixel = Blended(own.rgb * light, own.a);
}

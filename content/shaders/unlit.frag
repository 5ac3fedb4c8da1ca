// Its own colour, whatever the light.
#include "material.glsl"
uniform float rim;  // up to 1: how much it fades where it faces the eye, as a bubble does

void main() {
  vec4 own = OwnColor();
  float grazing = 1. - abs(dot(normalize(normal + 1e-6), normalize(eye.xyz - place)));
  pixel = Blended(own.rgb, own.a * mix(1., grazing * grazing, rim));
}

// Chevrons of light that run along a board. uv.x is its length in widths of one.
#include "material.glsl"
uniform vec3 flow;
uniform float count; // of chevrons

void main() {
  float along = uv.x * count + flow.x + abs(uv.y - .5) * .8, blur = fwidth(along) + .01;
  float seen = smoothstep(.5 - blur, .5 + blur, abs(fract(along) - .5) * 2.);
  pixel = Blended(color.rgb * (.08 + seen), color.a);
}

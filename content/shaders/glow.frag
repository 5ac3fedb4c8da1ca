// A soft spot of light.
#include "material.glsl"

void main() {
  float left = max(1. - length(uv * 2. - 1.), 0.);
  pixel = Blended(color.rgb, smoothstep(0., .9, left) * color.a);
}

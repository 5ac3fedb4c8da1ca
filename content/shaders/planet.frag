// A body in the sky: the air before it is the sky's own, however far away it stands.
#include "material.glsl"

void main() {
  vec3 way = normalize(place - eye.xyz);
  float lit = max(dot(normalize(normal), normalize(towardsSun.xyz + vec3(0, .25, 0))), 0.);
  float clear = smoothstep(.01, .2, way.y);
  pixel = vec4(Film(Sky(way) + color.rgb * lit * clear), 1);
}

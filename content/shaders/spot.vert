// The dark spot under a robot, a little nearer to the eye than the ground.
#include "shared.glsl"
layout(location = 0) in vec3 vertexPlace;
layout(location = 1) in vec3 vertexAt;
out vec3 at;  // across and along from -1 to 1, and how dark it is
void main() {
  at = vertexAt;
  vec3 way = eye.xyz - vertexPlace;
  gl_Position = toScreen * vec4(vertexPlace + way * min(.5, .05 / length(way)), 1);
}

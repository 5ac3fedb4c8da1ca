// One triangle that covers the picture, behind everything.
#define LARGE_TRIANGLES
#include "frame.glsl"
out vec3 ray;
void main() {
  vec2 at = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 4. - 1.;
  ray = mat3(fromScreen) * vec3(at, 1);
  RelayFrameValues();
  gl_Position = vec4(at, 1, 1);
}

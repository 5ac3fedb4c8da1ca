// For shadows and masks.
#include "poses.glsl"
layout(location = 0) in vec3 vertexPlace;
layout(location = 0) uniform mat4 toTarget;
void main() {
  gl_Position = toTarget * vec4(vec4(vertexPlace, 1) * Pose(), 1);
#ifdef SUN
  gl_Position.z = max(gl_Position.z, -1.);  // a far mountain before a low sun is pressed flat instead of cut off
#endif
}

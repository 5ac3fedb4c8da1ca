// For shadows and masks.
#include "poses.glsl"
#ifdef SQUARES
#include "heights.glsl"
#endif
layout(location = 0) in vec3 vertexPlace;
layout(location = 0) uniform mat4 toTarget;
void main() {
  vec3 place = vec4(vertexPlace, 1) * Pose();
#ifdef SQUARES
  place = OnGround(place);
#endif
  gl_Position = toTarget * vec4(place, 1);
#ifdef SUN
  gl_Position.z = max(gl_Position.z, -1.);  // a far mountain before a low sun is pressed flat instead of cut off
#endif
}

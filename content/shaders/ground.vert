#include "shared.glsl"
#ifdef SQUARES
#include "poses.glsl"
#include "heights.glsl"
#endif
layout(location = 0) in vec3 vertexPlace;
out vec3 place;
#ifdef LOW
out vec4 mist;
#endif

void main() {
#ifdef SQUARES
  place = OnGround(vec4(vertexPlace, 1) * Pose());
#else
  place = vertexPlace;
#endif
#ifdef LOW
  mist = HazeAt(place);
#endif
  RelayFrameValues();
  gl_Position = toScreen * vec4(place, 1);
}

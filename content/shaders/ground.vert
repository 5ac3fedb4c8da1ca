#include "shared.glsl"
#include "shadow.glsl"
#ifdef SQUARES
#include "poses.glsl"
#include "heights.glsl"
#endif
layout(location = 0) in vec3 vertexPlace;
out vec3 place;
#ifdef LOW
out vec4 mist;
out vec3 inNearMap, inWholeMap;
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
#ifdef LOW  // As if all were level: that moves the edges of shadows by a pixel, and corners are few.
  inNearMap = InNearMap(place, vec3(0, 1, 0), gl_Position.w);
  inWholeMap = InWholeMap(place, vec3(0, 1, 0));
#endif
}

#include "shared.glsl"
layout(location = 0) in vec3 vertexPlace;
out vec3 place;
#ifdef LOW
out vec4 mist;
#endif

void main() {
  place = vertexPlace;
#ifdef LOW
  mist = HazeAt(vertexPlace);
#endif
  RelayFrameValues();
  gl_Position = toScreen * vec4(vertexPlace, 1);
}

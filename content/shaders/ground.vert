#include "shared.glsl"
layout(location = 0) in vec3 vertexPlace;
#ifdef FAR
layout(location = 1) in vec3 vertexNormal;
layout(location = 2) in vec4 vertexColor;  // a: share of rock
out vec3 farNormal;
out vec4 farColor;
#endif
out vec3 place;
#ifdef LOW
out vec4 mist;
#endif

void main() {
  place = vertexPlace;
#ifdef FAR
  farNormal = vertexNormal;
  farColor = vertexColor;
#endif
#ifdef LOW
  mist = HazeAt(vertexPlace);
#endif
  RelayFrameValues();
  gl_Position = toScreen * vec4(vertexPlace, 1);
}

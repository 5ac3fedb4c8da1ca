#include "shared.glsl"
layout(location = 0) in vec3 vertexPlace;
layout(location = 1) in vec3 vertexNormal;
layout(location = 2) in vec4 vertexColor;  // a: share of rock
out vec3 place;
out vec3 farNormal;
out vec4 farColor;
#ifdef LOW
out vec4 mist;
#endif

void main() {
  place = vertexPlace;
  farNormal = vertexNormal;
  farColor = vertexColor;
#ifdef LOW
  mist = HazeAt(vertexPlace);
#endif
  gl_Position = toScreen * vec4(vertexPlace, 1);
}

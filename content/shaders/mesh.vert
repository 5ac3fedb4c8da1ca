// For meshes that code builds. A material names the fragment shader that follows.
#include "shared.glsl"
layout(location = 0) in vec3 vertexPlace;
layout(location = 1) in vec3 vertexNormal;
layout(location = 2) in vec2 vertexUv;
layout(location = 3) in vec4 vertexColor;
uniform mat4 pose;
out vec3 place, normal;
out vec2 uv;
out vec4 cornerColor;

void main() {
  place = (pose * vec4(vertexPlace, 1)).xyz;
  normal = mat3(pose) * vertexNormal;
  uv = vertexUv;
  cornerColor = vertexColor;
  gl_Position = toScreen * vec4(place, 1);
}

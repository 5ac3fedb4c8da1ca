// For meshes that code builds. A material names the fragment shader that follows.
#include "shared.glsl"
#include "poses.glsl"
layout(location = 0) in vec3 vertexPlace;
layout(location = 1) in vec3 vertexNormal;
layout(location = 2) in vec2 vertexUv;
layout(location = 3) in vec4 vertexColor;
out vec3 place, normal;
out vec2 uv;
out vec4 cornerColor;

void main() {
  mat3x4 pose = Pose();
  place = vec4(vertexPlace, 1) * pose;
  normal = vertexNormal * mat3(pose);
  uv = vertexUv;
  cornerColor = vertexColor;
  gl_Position = toScreen * vec4(place, 1);
}

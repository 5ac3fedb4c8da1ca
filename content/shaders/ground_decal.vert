layout(location = 0) in vec3 vertexPlace;
layout(location = 1) in vec3 vertexUv;  // metres along, share of the width, and metres to the end
layout(location = 0) uniform vec4 posScale;  // of the tile: see tile.frag
layout(location = 1) uniform float mapSize;
out vec2 at;
out vec3 uv;

void main() {
  // Seen from high above. What hangs higher, or was put away far below, is left out.
  const float highest = 499., lowest = -500.;
  at = vertexPlace.xz / mapSize + .5;
  uv = vertexUv;
  vec2 pixel = (at - posScale.xy) / posScale.z * (posScale.w - 1.) + .5;
  float depth = (highest - vertexPlace.y) / (highest - lowest);
  gl_Position = vec4(pixel / posScale.w * 2. - 1., depth * 2. - 1., 1);
}

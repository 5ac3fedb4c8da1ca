// For grids of cells that are all alike: the picture of the ground's heights lifts them.
layout(binding = 3) uniform sampler2D _TerrainHeightmapTexture;
layout(location = 1) uniform float mapSize;

vec3 OnGround(vec3 place) {
  float count = float(textureSize(_TerrainHeightmapTexture, 0).x);
  vec2 at = ((place.xz / mapSize + .5) * (count - 1.) + .5) / count;
  return place + vec3(0, textureLod(_TerrainHeightmapTexture, at, 0.).r, 0);
}

// A finished tile, as the ground for what is painted on it.
layout(binding = 4) uniform sampler2DArray _CurrentTileDiffuse;
layout(binding = 5) uniform sampler2DArray _CurrentTileNormal;
layout(location = 0) out vec4 paint;
layout(location = 1) out vec4 form;

void main() {
  ivec3 pixel = ivec3(gl_FragCoord.xy, 0);
  paint = texelFetch(_CurrentTileDiffuse, pixel, 0);
  form = texelFetch(_CurrentTileNormal, pixel, 0);
}

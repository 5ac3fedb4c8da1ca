// Paint on a tile of ground, where the surface's mask says. It is thin: what lies below shows its grain through it.
// What has bumps sinks in, and so leaves concrete alone. The two results are those of tile.frag.
layout(binding = 0) uniform sampler2DArray surfaces;
layout(binding = 3) uniform sampler2D shapePicture;
layout(binding = 4) uniform sampler2DArray _CurrentTileDiffuse;  // the tile before anything was painted on it
layout(binding = 5) uniform sampler2DArray _CurrentTileNormal;
layout(binding = 13) uniform sampler2D colorPicture;  // a: share of concrete
layout(location = 2) uniform vec4 color;    // a: how much of it
layout(location = 3) uniform vec4 surface;  // its number, tiles a metre, strength of its bumps; 1 / metres of its soft ends
layout(location = 4) uniform float tints;   // 1: the colour is a tint for what lies below; half a grey changes nothing
in vec2 at;
in vec3 uv;
layout(location = 0) out vec4 paint;
layout(location = 1) out vec4 form;

void main() {
  vec4 own = texture(surfaces, vec3(uv.y, uv.x * surface.y, surface.x)), mean = texture(colorPicture, at);
  float amount = smoothstep(.4, .95, own.a) * color.a * smoothstep(0., .1, .5 - abs(uv.y - .5));
  amount *= smoothstep(0., 1., min(uv.x, uv.z) * surface.w);
  amount *= 1. - min(surface.z, 1.) * smoothstep(.2, .5, mean.a);

  ivec3 pixel = ivec3(gl_FragCoord.xy, 0);
  vec3 below = texelFetch(_CurrentTileDiffuse, pixel, 0).rgb;
  below *= below * 2.;
  float grain = clamp(dot(below, vec3(1)) / max(dot(mean.rgb, mean.rgb), .01), .5, 1.5);
  // Wheels have pressed the ground flat, but paint lies on its bumps.
  vec2 slope = mix(texelFetch(_CurrentTileNormal, pixel, 0).xy, texture(shapePicture, at).xy, min(surface.z, 1.) * .6);
  slope = slope * 2. - 1. + (own.rg * 2. - 1.) * surface.z;
  paint = vec4(sqrt(color.rgb * own.b * mix(vec3(grain), below * 2., tints)), 1) * amount;
  form = vec4(slope * .5 + .5, .1, 1) * amount;
}

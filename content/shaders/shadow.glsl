// 1 in sunlight, 0 in shade. One map holds all that stands still, the other what is near the camera.
// NEAR: what is drawn may lie within the second.
layout(binding = 1) uniform sampler2DShadow standingShadow;
layout(binding = 2) uniform sampler2DShadow nearShadow;

float Spread(sampler2DShadow map, vec3 at) {
#ifdef LOW
  return textureLod(map, at, 0.);
#else
  // Four taps, placed and weighted so that together they are one smooth tent over the pixels: no steps show.
  float size = float(textureSize(map, 0).x);
  vec2 corner = floor(at.xy * size + .5), way = at.xy * size + .5 - corner;
  vec2 before = 3. - 2. * way, after = 1. + 2. * way;
  vec2 low = (corner - 1.5 + (2. - way) / before) / size, high = (corner + .5 + way / after) / size;
  return (before.y * (before.x * textureLod(map, vec3(low, at.z), 0.) + after.x * textureLod(map, vec3(high.x, low.y, at.z), 0.)) +
          after.y * (before.x * textureLod(map, vec3(low.x, high.y, at.z), 0.) + after.x * textureLod(map, vec3(high, at.z), 0.))) / 16.;
#endif
}

// Steps along the normal, instead of a large bias, keep surfaces from shading themselves.
float Sunshine(vec3 place, vec3 normal) {
  float sun = Spread(standingShadow, (toStandingShadow * vec4(place + normal * .25, 1)).xyz);
#ifdef NEAR
  vec3 at = (toNearShadow * vec4(place + normal * .045, 1)).xyz;
  float fading = clamp(max(abs(at.x - .5), abs(at.y - .5)) * 20. - 8.9, 0., 1.);  // towards the map's border
  sun = min(sun, max(Spread(nearShadow, at), fading));
#endif
  return sun;
}

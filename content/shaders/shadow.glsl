// 1 in sunlight, 0 in shade. The picture holds a fine map of what is near the camera in its lower left corner, and
// above it a coarse one of all that stands still. shadowParts: the middle of the first, and where the second begins.
layout(binding = 1) uniform sampler2DShadow shadows;

float Spread(vec3 at) {
#ifdef LOW
  return textureLod(shadows, at, 0.);
#else
  // Four taps, placed and weighted so that together they are one smooth tent over the pixels: no steps show.
  vec2 size = vec2(textureSize(shadows, 0));
  vec2 corner = floor(at.xy * size + .5), way = at.xy * size + .5 - corner;
  vec2 before = 3. - 2. * way, after = 1. + 2. * way;
  vec2 low = (corner - 1.5 + (2. - way) / before) / size, high = (corner + .5 + way / after) / size;
  return (before.y * (before.x * textureLod(shadows, vec3(low, at.z), 0.) + after.x * textureLod(shadows, vec3(high.x, low.y, at.z), 0.)) +
          after.y * (before.x * textureLod(shadows, vec3(low.x, high.y, at.z), 0.) + after.x * textureLod(shadows, vec3(high, at.z), 0.))) / 16.;
#endif
}

// Steps along the normal, instead of a large bias, keep surfaces from shading themselves.
vec3 InWholeMap(vec3 place, vec3 normal) {
  vec3 at = (toWholeShadow * vec4(place + normal * .25, 1)).xyz;
  return vec3(at.x, max(at.y, shadowParts.z), at.z);
}

float StandingSunshine(vec3 place, vec3 normal) { return Spread(InWholeMap(place, normal)); }

// The step grows with the depth, where shapes are drawn coarser than those that cast.
vec3 InNearMap(vec3 place, vec3 normal, float depth) {
  return (toNearShadow * vec4(place + normal * (.035 + .003 * depth), 1)).xyz;
}

#ifdef FOR_PIXELS
float SunshineInMaps(vec3 near, vec3 whole) {
  // Pixels change over one by one, so that the shadows of what moves fade at the near map's border.
  float reach = .98 - fract(dot(gl_FragCoord.xy, vec2(.7549, .5698))) * .05;
  vec3 middle = vec3(shadowParts.xy, .5);
  return Spread(all(lessThan(abs(near - middle), middle * reach)) ? near : whole);
}

float Sunshine(vec3 place, vec3 normal) {
  return SunshineInMaps(InNearMap(place, normal, 1. / gl_FragCoord.w), InWholeMap(place, normal));
}
#endif

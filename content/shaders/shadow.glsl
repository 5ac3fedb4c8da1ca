// 1 in sunlight, 0 in shade. One map holds all that stands still, the other what is near the camera.
// NEAR: what is drawn may lie within the second.
layout(binding = 1) uniform sampler2DShadow standingShadow;
layout(binding = 2) uniform sampler2DShadow nearShadow;

float Spread(sampler2DShadow map, vec3 at) {
#ifdef LOW
  return textureLod(map, at, 0.);
#else
  vec3 a = vec3(1.1, .45, 0) / float(textureSize(map, 0).x), b = vec3(-a.y, a.x, 0);
  return .25 * (textureLod(map, at + a, 0.) + textureLod(map, at - a, 0.) + textureLod(map, at + b, 0.) +
                textureLod(map, at - b, 0.));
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

// The few lamps that shine most on what is drawn.
#ifdef LAMPS
layout(location = 10) uniform int lampCount;
// For each: place, 1 / range² | light, how fast its cone ends | direction, where its cone ends
layout(location = 11) uniform vec4 lamps[12];

#ifdef LOW
#define MOST_LAMPS 2
#else
#define MOST_LAMPS 4
#endif

// The bound is fixed so that the compiler unrolls it: software GL is slow at finding values by a number.
vec3 LampLight(vec3 place, vec3 normal) {
  vec3 sum = vec3(0);
  for (int i = 0; i < MOST_LAMPS * 3; i += 3) {
    if (i >= lampCount * 3) break;
    vec3 way = lamps[i].xyz - place;
    float square = dot(way, way), used = square * lamps[i].w, left = max(1. - used, 0.);
    way *= inversesqrt(square + 1e-4);
    float cone = clamp((-dot(way, lamps[i + 2].xyz) - lamps[i + 2].w) * lamps[i + 1].w, 0., 1.);
    // A little reaches round corners: a flash just above the ground would hardly light it otherwise.
    sum += lamps[i + 1].rgb * (left * left / (1. + 5. * used) * cone * max(dot(normal, way) * .8 + .2, 0.));
  }
  return sum;
}
#endif

// The values that hold for a whole frame, in the order of frame_values.cpp.
// fromScreen turns (x, y, 1), from -1 to 1 across the picture, into the direction that is seen there.
#define FRAME_VALUES(EACH) \
  EACH(mat4, toScreen) EACH(mat4, fromScreen) EACH(mat4, toWholeShadow) EACH(mat4, toNearShadow) \
  EACH(vec4, shadowParts) EACH(vec4, eye) EACH(vec4, towardsSun) \
  EACH(vec4, skyAbove) EACH(vec4, skyMiddle) EACH(vec4, horizon) EACH(vec4, halo) EACH(vec4, sunLight) \
  EACH(vec4, lightFromBelow) EACH(vec4, lightFromAbove) EACH(vec4, dustColor) EACH(vec4, lavaColor) \
  EACH(float, haze) EACH(float, hazeThinning) EACH(float, exposure) \
  EACH(float, clouds) EACH(float, planet) EACH(float, stars) EACH(float, time)
#define AS_UNIFORM(type, name) type name;
#define AS_FLAT(type, name) flat type name;
#define AS_COPY(type, name) relayed.name = name;

// Software GL fetches each number of a uniform anew for every pixel, which is a third of what our shaders cost; what
// the corners hand on is as good as free. But corners pay for it, so it is for LARGE_TRIANGLES only, whose vertex
// shader calls RelayFrameValues.
#if defined(SOFTWARE) && defined(LARGE_TRIANGLES)
#define RELAYS
#endif

#if defined(RELAYS) && defined(FOR_PIXELS)
in Relayed { FRAME_VALUES(AS_FLAT) };
#else
layout(std140, binding = 0) uniform Frame { FRAME_VALUES(AS_UNIFORM) };
#endif

#if defined(RELAYS) && !defined(FOR_PIXELS)
out Relayed { FRAME_VALUES(AS_FLAT) } relayed;
void RelayFrameValues() { FRAME_VALUES(AS_COPY) }
#else
void RelayFrameValues() {}
#endif

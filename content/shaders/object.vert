// Houses, stones and robots: one mesh, whose corners carry their materials.
// TURF: it grows, and stands in the shade that lies on the ground.
#include "shared.glsl"
#include "shadow.glsl"
#include "poses.glsl"
layout(location = 0) in vec3 vertexPlace;
layout(location = 1) in vec3 vertexNormal;
layout(location = 2) in vec2 vertexUv;
layout(location = 3) in vec4 vertexTangent;
layout(location = 4) in vec3 vertexMarks;    // baked light, edge, above 0 on a mark
layout(location = 6) in vec4 vertexColor;    // a: roughness
layout(location = 7) in vec4 vertexTraits;   // metal, glow, wear, dust
layout(location = 8) in vec4 vertexSurface;  // layer, strength of bumps, sheen, how much it covers
layout(location = 9) in vec2 vertexTint;     // number of the paint, glow that it gains in a flare

layout(location = 1) uniform vec4 paint[4];  // the second's alpha: flare; the third's: 1 where its origin is its foot
layout(location = 5) uniform vec4 manner;  // height of the foot, opacity, saturation, bright rim
layout(location = 23) uniform vec3 eyes;   // the fifth paint
#ifdef TURF
layout(location = 30) uniform float mapSize;
layout(binding = 24) uniform sampler2D groundShape;  // as tile.frag has it
#endif

invariant gl_Position;  // what is seen through is drawn twice, and must meet its own depth

out vec3 place, normal, light;  // light: baked light, edge, height above the foot
out vec3 inNearMap, inWholeMap;
#ifdef LOW
out vec4 mist;
#else
out vec4 tangent;
#endif
out vec2 uv;
flat out vec4 color, traits;
flat out vec4 surface;  // layer (-1: a mark), strength of bumps, sheen, cover
#if defined(CAMO) || defined(SOOT)
out vec3 ownPlace, ownNormal;
flat out int paintNumber;
#else
int paintNumber;
#endif

void main() {
  mat3x4 pose = Pose();
  vec4 world = vec4(vec4(vertexPlace, 1) * pose, 1);
  place = world.xyz;
  normal = vertexNormal * mat3(pose);
#ifdef LOW
  mist = HazeAt(place) * vec4(1, 1, 1, paint[3].a);
#else
  tangent = vec4(vertexTangent.xyz * mat3(pose), vertexTangent.w);
#endif
  light = vec3(vertexMarks.xy, world.y - mix(manner.x, pose[1].w, paint[2].a));
#ifdef TURF
  // At its root: a tuft is too small to reach out of it.
  light.x *= sqrt(textureLod(groundShape, vec2(pose[0].w, pose[2].w) / mapSize + .5, 0.).b);
#endif
  traits = vertexTraits;
  traits.y += vertexTint.y * paint[1].a;
  paintNumber = int(vertexTint.x);
  color = vertexColor;
  for (int i = 0; i < 4; i++) color.rgb *= paintNumber == i + 1 ? paint[i].rgb : vec3(1);  // faster than by index
  color.rgb *= paintNumber == 5 ? eyes : vec3(1);
  surface = vec4(vertexMarks.z > 0. ? -1. : vertexSurface.x, vertexSurface.yz, vertexSurface.w * manner.y);
  uv = vertexUv;
#if defined(CAMO) || defined(SOOT)
  ownPlace = vertexPlace;
  ownNormal = vertexNormal;
#endif
  gl_Position = toScreen * world;
  inNearMap = InNearMap(place, normalize(normal), gl_Position.w);
  inWholeMap = InWholeMap(place, normalize(normal));
}

// Houses, stones and robots: one mesh, its materials by number.
#include "shared.glsl"
#include "shadow.glsl"
#include "poses.glsl"
layout(location = 0) in vec3 vertexPlace;
layout(location = 1) in vec3 vertexNormal;
layout(location = 2) in vec2 vertexUv;
layout(location = 3) in vec4 vertexTangent;
layout(location = 4) in uvec4 vertexMarks;  // material, baked light, edge, cell

struct Material {
  vec4 color;    // a: roughness
  vec4 surface;  // layer, tiles a metre, strength of bumps, number of the paint
  vec4 traits;   // metal, glow, wear, dust
  vec4 more;     // sheen, how much it covers, glow that it gains in a flare
};
layout(std140, binding = 1) uniform Materials { Material materials[128]; };

layout(location = 1) uniform vec4 paint[4];  // the second's alpha: flare; the third's: 1 where its origin is its foot
layout(location = 5) uniform vec4 manner;  // height of the foot, opacity, saturation, bright rim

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
  Material material = materials[vertexMarks.x];
  mat3x4 pose = Pose();
  vec4 world = vec4(vec4(vertexPlace, 1) * pose, 1);
  place = world.xyz;
  normal = vertexNormal * mat3(pose);
#ifdef LOW
  mist = HazeAt(place) * vec4(1, 1, 1, paint[3].a);
#else
  tangent = vec4(vertexTangent.xyz * mat3(pose), vertexTangent.w);
#endif
  light = vec3(vec2(vertexMarks.yz) / 255., world.y - mix(manner.x, pose[1].w, paint[2].a));
  traits = material.traits;
  traits.y += material.more.z * paint[1].a;
  color = material.color;
  paintNumber = int(material.surface.w);
  if (paintNumber > 0) color.rgb *= paint[paintNumber - 1].rgb;
  surface = vec4(material.surface.x, material.surface.z, material.more.x, material.more.y * manner.y);
  uv = vertexUv * material.surface.y;
  if (vertexMarks.w > 0u) {
    uint cell = vertexMarks.w - 1u;
    uv = (vec2(cell & 3u, cell >> 2) + clamp(vertexUv, .01, .99)) * .25;
    surface.x = -1.;
  }
#if defined(CAMO) || defined(SOOT)
  ownPlace = vertexPlace;
  ownNormal = vertexNormal;
#endif
  gl_Position = toScreen * world;
  inNearMap = InNearMap(place, normalize(normal), gl_Position.w);
  inWholeMap = InWholeMap(place, normalize(normal));
}

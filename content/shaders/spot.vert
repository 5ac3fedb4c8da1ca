// The dark spot under a robot, a little nearer to the eye than the ground.
#include "shared.glsl"
#include "shadow.glsl"
layout(location = 0) in vec3 vertexPlace;
layout(location = 1) in vec4 vertexAt;  // across and along from -1 to 1; how dark it is; above 0 on a shadow
out vec3 at;
flat out vec3 form;  // half the sides of its even middle, and how wide its rim is
flat out vec3 taken;  // of the light that comes from the ground

// Of sunlight, on ground that is as the map's dust; a little more of green, or sand would turn olive.
vec3 ShareOfSun() {
  vec3 shaded = dustColor.rgb * lightFromAbove.rgb, sunny = shaded + dustColor.rgb * sunLight.rgb * max(towardsSun.y, 0.);
  return (1. - Film(shaded) / max(Film(sunny), .001)) * vec3(1, 1.05, 1.01);
}

void main() {
  bool isShadow = vertexAt.w > 0.;
  at = vertexAt.xyz;
  if (isShadow) at.z *= StandingSunshine(vertexPlace, vec3(0, 1, 0));  // what is dark already stays as it is
  taken = isShadow ? ShareOfSun() : vec3(.52, .58, .53);
  form = isShadow ? vec3(.36, .42, .60) : vec3(.42, .48, .5);
  // The ground is drawn the coarser the farther it is, and must not cut through.
  vec3 way = eye.xyz - vertexPlace;
  gl_Position = toScreen * vec4(vertexPlace + way * min(.5, .05 / length(way) + .025), 1);
}

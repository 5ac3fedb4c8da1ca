// How light falls on ground, near or far.
#include "shared.glsl"

vec3 WithBumps(vec3 n, vec2 bump) { return normalize(n + vec3(bump.x, -n.x * bump.x - n.z * bump.y, bump.y)); }

// The sunlit land around lights the shade, too. With the sky's light alone, red sand under a roof would be black.
vec3 Ambient(vec3 normal, float shade, float sunshine) {
  return mix(lightFromBelow.rgb, lightFromAbove.rgb, normal.y * .5 + .5) * mix(shade * .5 + .7, shade, sunshine);
}

// `rim`: how much more it shines at grazing angles than most ground.
vec3 Lit(vec3 base, vec3 normal, vec3 towardsEye, vec3 ambient, float sunshine, float rim) {
  float sun = max(dot(normal, towardsSun.xyz), 0.) * sunshine;
  float grazing = 1. - max(dot(normal, towardsEye), 0.);
  grazing *= grazing;
  return base * (ambient + sunLight.rgb * sun) + horizon.rgb * (.09 + rim * .5) * grazing * grazing * (.4 + sun * .3);
}

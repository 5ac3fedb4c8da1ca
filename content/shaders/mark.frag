// What lies flat on solid things is lit as they are.
#include "shared.glsl"
#include "shadow.glsl"
layout(binding = 5) uniform sampler2DArray sprites;
in vec3 place;
in vec2 uv;
in vec4 color;
flat in vec4 kind, mist;
out vec4 pixel;

void main() {
  vec3 normal = normalize(cross(dFdx(place), dFdy(place)));
  float cover = texture(sprites, vec3(uv, kind.x)).a * color.a;
  if (cover < .004) discard;
  normal = faceforward(normal, place - eye.xyz, normal);
  vec3 light = mix(lightFromBelow.rgb, lightFromAbove.rgb, normal.y * .5 + .5) +
               sunLight.rgb * max(dot(normal, towardsSun.xyz), 0.) * Sunshine(place, normal);
  pixel = vec4(Film(mix(color.rgb * light, mist.rgb, mist.a)) * cover, cover);
}

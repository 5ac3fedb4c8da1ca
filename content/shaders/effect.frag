// Smoke covers and is lit by the sun, fire and sparks add; both stand in one sorted list.
// SOFT: it thins out towards walls and robots, instead of ending at them in a hard line.
#include "shared.glsl"
layout(binding = 5) uniform sampler2DArray sprites;
uniform vec4 crosshair;      // x, y, radius in pixels, how much smoke thins there
#ifdef SOFT
layout(binding = 12) uniform sampler2D _DepthTavik;  // of all that is solid
uniform vec2 lens;                                   // nearest and farthest that the camera sees
#endif
in vec2 uv;
in vec3 clearing;
in vec4 color;
flat in vec4 kind, mist;
flat in vec3 forwards, acrossSprite, upSprite, sunHere;
layout(location = 0, index = 0) out vec4 pixel;  // alpha: glow
layout(location = 0, index = 1) out vec4 covered;

// How much is left so near to the next solid thing. What lies on one needs no room.
float Room() {
#ifdef SOFT
  if (clearing.z <= 0.) return 1.;
  float behind = texelFetch(_DepthTavik, ivec2(gl_FragCoord.xy), 0).r;
  float away = lens.x * lens.y / (lens.y - behind * (lens.y - lens.x));
  return clamp((away - 1. / gl_FragCoord.w) / clearing.z, 0., 1.);
#else
  return 1.;
#endif
}

void main() {
  vec4 sprite = texture(sprites, vec3(uv, kind.x));
  float radius = crosshair.z * clearing.y + .001;
  float sight = 1. - crosshair.w * (1. - smoothstep(radius * .4, radius, distance(gl_FragCoord.xy, crosshair.xy)));
  if (kind.y > 0.) {
    float cover = clamp((sprite.a - kind.w) / (1. - kind.w), 0., 1.) * color.a * clamp(clearing.x, 0., 1.) * sight * Room();
    if (cover < .004) discard;
    vec2 bump = sprite.rg * 2. - 1.;
    float sun = dot(normalize(acrossSprite * bump.x + upSprite * bump.y + forwards), towardsSun.xyz) * .5 + .5;
    float heat = max(kind.z, 0.) * smoothstep(.42, .85, sprite.b * .75 + sprite.a * .35) * 4.;
    vec3 shade = mix(lightFromBelow.rgb, lightFromAbove.rgb, .6);
    vec3 result = color.rgb * (shade + sunHere * sun * sun * .95) + vec3(1., .12, .007) * heat;
    pixel = vec4(Film(mix(result, mist.rgb, mist.a)) * cover, min(heat * .04, .12) * cover * (1. - mist.a));
    covered = vec4(cover);
  } else {
    float strength = sprite.a * color.a * clamp(clearing.x * 2., 0., 1.) * sight * Room();
    if (strength < .004) discard;
    vec3 result = mix(color.rgb, vec3(max(color.r, max(color.g, color.b))), smoothstep(.7, 1., sprite.a) * kind.w);
    pixel = vec4(Film(result * strength * 1.6) * min(1., strength * 2.5), strength * strength * .55);
    covered = vec4(min(1., strength * 2.) * kind.z);
  }
}

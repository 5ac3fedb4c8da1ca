// What the shader of every material begins with. A value that nobody gave is 0; a picture or `color`, white.
#include "shared.glsl"
uniform vec4 color;
uniform sampler2D picture;
in vec3 place, normal;
in vec2 uv;
in vec4 cornerColor;
out vec4 pixel;

vec4 OwnColor() {
  vec4 seen = texture(picture, uv);
  return color * cornerColor * vec4(seen.rgb * seen.rgb, seen.a);
}

// Blending wants colours multiplied with their alpha, and what adds light covers nothing.
vec4 Blended(vec3 light, float alpha) {
  vec4 mist = HazeAt(place);
#if defined(ADD)
  return vec4(Film(light) * alpha * (1. - mist.a), 0);
#elif defined(COVER)
  return vec4(Film(mix(light, mist.rgb, mist.a)) * alpha, alpha);
#else
  return Finished(mix(light, mist.rgb, mist.a), 0.);
#endif
}

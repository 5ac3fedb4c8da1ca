// The last pass over the world. EDGES smooths steps where nothing else did; MOTION, BLUR and CUBE are as in a camera's
// grading; CUTOUT lets the background through.
#include "edges.glsl"
layout(binding = 6) uniform sampler2D source;  // read in single pixels
layout(binding = 9) uniform sampler2D glow;
layout(binding = 10) uniform sampler2D blurred;
layout(binding = 11) uniform sampler3D cube;
layout(binding = 12) uniform sampler2D depth;
flat in vec4 grade;    // contrast, saturation, bloom, dark corners
flat in vec4 effects;  // strength of the cube, blur, alpha of the background, sharpening
flat in vec4 motion;   // how far the picture has moved and rolled; how bright white is
in vec2 at;
out vec4 pixel;

const vec3 brightness = vec3(.299, .587, .114);

// What motion adds to a pixel. The middle stays sharp: that is where one aims, and where the own robot turns with the
// camera.
vec3 Smear(vec3 own, vec2 uv) {
  vec2 way = (motion.xy + vec2(-at.y, at.x) * motion.z) * smoothstep(.05, .7, dot(at, at));
  vec3 sum = vec3(0);
  for (int i = 0; i < 4; i++) sum += texture(source, uv + way * (float(i) * .25 - .375)).rgb;
  return (sum * .25 - own) * .8;
}

void main() {
  vec2 uv = at * .5 + .5;
  vec3 own = texture(source, uv).rgb, color = own;
#ifdef EDGES
  color = Smoothed(source, uv, own, effects.w);
#endif
#ifdef MOTION
  color += Smear(own, uv);
#endif
#ifdef BLUR
  color = mix(color, texture(blurred, uv).rgb, min(effects.y * 4., 1.));
#endif
  color *= motion.w - dot(at, at) * grade.w;
#ifdef BLOOM
  color += texture(glow, uv).rgb * grade.z;
#endif
  color = (mix(vec3(dot(color, brightness)), color, grade.y) - .5) * grade.x + .5;
#ifdef CUBE
  float steps = float(textureSize(cube, 0).x);
  color = mix(color, texture(cube, (color * (steps - 1.) + .5) / steps).rgb, effects.x);
#endif
  pixel = vec4(color, 1);
#ifdef CUTOUT
  if (texelFetch(depth, ivec2(gl_FragCoord.xy), 0).r == 1.) pixel.a = effects.z;
#endif
}

// A picture at a quarter of the size. GLOW: only what glows in it.
layout(binding = 6) uniform sampler2D source;
layout(location = 0) uniform vec2 reach;
in vec2 at;
out vec4 pixel;
void main() {
  vec3 sum = vec3(0);
  for (int i = 0; i < 4; i++) {
    vec4 here = texture(source, at * .5 + .5 + (vec2(i & 1, i >> 1) * 2. - 1.) * reach);
#ifdef GLOW
    float white = smoothstep(.93, 1., min(here.r, here.g + .12)) * .35;  // whatever is almost white glows a little
    here.rgb *= min(here.a + white, 1.);
#endif
    sum += here.rgb;
  }
  pixel = vec4(sum * .25, 1);
}

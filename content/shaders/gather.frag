// A picture at a quarter of the size. GLOW: at an eighth, and only what glows in it.
layout(binding = 6) uniform sampler2D source;
layout(location = 0) uniform vec2 pixelSize;  // of the small picture
in vec2 at;
out vec4 pixel;

#ifdef GLOW
const int across = 4;
#else
const int across = 2;
#endif

void main() {
  vec3 sum = vec3(0);
  for (int i = 0; i < across * across; i++) {
    vec4 here = texture(source, at * .5 + .5 + ((vec2(i % across, i / across) + .5) / across - .5) * pixelSize);
#ifdef GLOW
    float white = smoothstep(.93, 1., min(here.r, here.g + .12)) * .35;  // whatever is almost white glows a little
    here.rgb *= min(here.a + white, 1.);
#endif
    sum += here.rgb;
  }
  pixel = vec4(sum / (across * across), 1);
}

// A line just outside of what the mask holds, and a breath of its colour within.
layout(binding = 6) uniform sampler2D mask;
layout(location = 0) uniform vec2 width;
in vec2 at;
out vec4 pixel;
void main() {
  vec2 uv = at * .5 + .5;
  vec4 own = texture(mask, uv), around = vec4(0);
  for (int i = 0; i < 8; i++) around += texture(mask, uv + vec2(cos(i * .7854), sin(i * .7854)) * width);
  pixel = around / max(around.a, 1.) * mix(1., .08, own.a);
}

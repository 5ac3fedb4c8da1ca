// Blurs along one direction. Each tap falls between two pixels and so reads both.
layout(binding = 6) uniform sampler2D source;
layout(location = 0) uniform vec2 reach;
in vec2 at;
out vec4 pixel;
void main() {
  vec2 uv = at * .5 + .5;
  pixel = texture(source, uv) * .227 + (texture(source, uv + reach * 1.385) + texture(source, uv - reach * 1.385)) * .3162 +
          (texture(source, uv + reach * 3.231) + texture(source, uv - reach * 3.231)) * .0703;
}

// Brings the world to the size of the window. Enlarging, it bends the way from one pixel to the next, so that the
// picture stays sharper than with a straight one.
layout(binding = 6) uniform sampler2D source;
layout(location = 0) uniform vec2 sourceSize;
layout(location = 1) uniform float scale;  // output pixels for each pixel of the source
in vec2 at;
out vec4 pixel;
void main() {
  vec2 place = (at * .5 + .5) * sourceSize;
  if (scale > 1.) {
    vec2 corner = floor(place - .5) + .5, way = place - corner;
    place = corner + mix(way, way * way * (3. - 2. * way), .8);
  }
  pixel = texture(source, place / sourceSize);
}

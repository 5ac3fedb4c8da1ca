// Measures how bright a picture is, and moves the exposure towards what would make it pleasant.
const int Side = 32, Workers = 32;  // points along a side; each worker takes a row
layout(local_size_x = Workers) in;
layout(binding = 6) uniform sampler2D picture;
layout(std430, binding = 0) buffer Eye { float exposure, adaptation; };
layout(location = 0) uniform vec3 wish;    // unadapted exposure, strength, share of the way to go in this frame
layout(location = 1) uniform vec2 limits;  // of the adaptation

const float Pleasant = .55, Darkest = .05;
shared vec2 rows[Workers];

void main() {
  uint row = gl_LocalInvocationIndex;
  vec2 sum = vec2(0);
  for (int column = 0; column < Side; column++) {
    vec2 at = (vec2(column, row) + .5) / Side;
    float weight = 1. - distance(at, vec2(.5));  // the middle counts most
    sum += vec2(dot(texelFetch(picture, ivec2(at * textureSize(picture, 0)), 0).rgb, vec3(.3, .6, .1)), 1) * weight;
  }
  rows[row] = sum;
  barrier();
  if (row > 0) return;
  for (int other = 1; other < Workers; other++) sum += rows[other];
  float goal = clamp(pow(Pleasant / max(sum.x / sum.y, Darkest), 2. * wish.y), limits.x, limits.y);
  adaptation = mix(adaptation, goal, wish.z);
  exposure = wish.x * adaptation;
}

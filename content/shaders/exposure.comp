// Measures how bright a picture is, and moves the exposure towards what would make it pleasant.
const int Workers = 32;  // each takes a row of points
layout(local_size_x = Workers) in;
layout(binding = 6) uniform sampler2D picture;
layout(std430, binding = 0) buffer Eye { float exposure, adaptation, noticed; };
layout(location = 0) uniform vec2 wish;      // unadapted exposure, strength
layout(location = 1) uniform vec2 limits;    // of the adaptation
layout(location = 2) uniform vec2 noticing;  // shares of the way in this frame, to a brighter and to a darker view
layout(location = 3) uniform vec3 steps;     // share of the way to the goal, most up, most down
layout(location = 4) uniform ivec2 points;   // along a side of the picture, and of its middle; 0: no look in this frame
layout(location = 5) uniform vec3 weights;   // of both; half the size of the middle

const float Pleasant = .55, Darkest = .05;
shared vec2 rows[Workers];

float RowOf(int count, int row, vec2 size) {
  float sum = 0.;
  if (row < count)
    for (int column = 0; column < count; column++) {
      vec2 at = ((vec2(column, row) + .5) / count - .5) * size + .5;
      sum += dot(texelFetch(picture, ivec2(at * textureSize(picture, 0)), 0).rgb, vec3(.3, .6, .1));
    }
  return sum / max(count * count, 1);
}

void main() {
  int row = int(gl_LocalInvocationIndex);
  vec2 size = vec2(textureSize(picture, 0));
  rows[row] = vec2(RowOf(points.x, row, vec2(1)), RowOf(points.y, row, vec2(size.y / size.x, 1) * 2. * weights.z));
  barrier();
  if (row > 0) return;
  if (points.x > 0) {
    vec2 sum = vec2(0);
    for (int i = 0; i < Workers; i++) sum += rows[i];
    float seen = dot(sum, weights.xy) / (weights.x + weights.y);
    noticed = noticed > 0. ? mix(noticed, seen, seen > noticed ? noticing.x : noticing.y) : seen;
  }
  if (noticed > 0.) {
    float goal = clamp(pow(Pleasant / max(noticed, Darkest), 2. * wish.y), limits.x, limits.y);
    adaptation += clamp((goal - adaptation) * steps.x, -steps.z, steps.y);
  }
  exposure = wish.x * adaptation;
}

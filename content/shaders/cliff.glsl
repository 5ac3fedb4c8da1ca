// Seen along x or z, by the steeper side. Each layer changes sides at a place of its own, like the stones at
// a house's corner, so that no seam runs down the wall.
vec2 Wall(vec3 place, vec3 n) {
  float stagger = abs(fract(place.y * .37) - .5) - .25;
  return abs(n.x) - abs(n.z) > stagger * 1.2 ? place.zy : place.xy;
}

// Walls are seen along x or z, by the steeper side. Each layer changes sides at a place of its own, like the
// stones at a house's corner, so that no seam runs down the wall. Above 0: along x.
float SideOf(vec3 place, vec3 n) {
  float stagger = (abs(fract(place.y * .37) - .5) - .25) * .4;
  vec2 way = abs(n.xz);
  return way.x - way.y - (way.x + way.y) * stagger;
}
vec2 Wall(vec3 place, bool alongX) { return alongX ? place.zy : place.xy; }
vec3 WallBump(vec2 bump, bool alongX) { return alongX ? vec3(0, bump.yx) : vec3(bump, 0); }

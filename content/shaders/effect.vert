// Particles, ribbons and marks: their corners come ready from the processor.
#include "shared.glsl"
#include "shadow.glsl"
layout(location = 0) in vec3 vertexPlace;
layout(location = 1) in vec2 vertexUv;
layout(location = 2) in vec4 vertexColor;
layout(location = 3) in vec4 vertexKind;
layout(location = 4) in vec3 vertexClear;
layout(location = 5) in vec3 vertexMiddle;
uniform vec3 right, up;  // of the camera
out vec3 place;
out vec2 uv;
out vec3 clearing;       // height above the floor, share of the clear circle round the crosshair, room before walls
out vec4 color;
flat out vec4 kind;      // sprite, lit by the sun?, heat (light: how much it covers), holes (light: white core)
flat out vec4 mist;
flat out vec3 forwards, acrossSprite, upSprite, sunHere;

// Several looks, so that smoke drifts into a shadow instead of jumping.
float SunAround(vec3 middle) {
  const vec3 above = vec3(0, 4, 0);
  return (StandingSunshine(middle + vec3(1, 0, .4), above) + StandingSunshine(middle + vec3(-.8, 0, .6), above) +
          StandingSunshine(middle + vec3(-.2, 0, -1), above)) / 3.;
}

void main() {
  place = vertexPlace;
  uv = vertexUv;
  color = vertexColor;
  kind = vertexKind;
  clearing = vertexClear;
  mist = HazeAt(vertexPlace);
  forwards = normalize(eye.xyz - vertexMiddle) * .6;  // one for both triangles: within smoke, their seam would show
  // Sprites are turned at random. Were their bumps not turned with them, each puff would have a sun of its own.
  vec3 arm = vertexPlace - vertexMiddle;
  vec2 seen = vec2(dot(arm, right), dot(arm, up)), drawn = uv * 2. - 1.;
  vec2 turn = vec2(dot(seen, drawn), seen.y * drawn.x - seen.x * drawn.y);
  turn = dot(turn, turn) > 0. ? normalize(turn) : vec2(1, 0);
  acrossSprite = right * turn.x + up * turn.y;
  upSprite = up * turn.x - right * turn.y;
  sunHere = sunLight.rgb * SunAround(vertexMiddle);
  gl_Position = toScreen * vec4(vertexPlace, 1);
}

// One triangle that covers the picture. Pixels get the settings from here, for the reason told in frame.glsl.
layout(location = 0) uniform vec4 settings[3];
out vec2 at;  // -1 to 1
flat out vec4 grade, effects, motion;
void main() {
  at = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 4. - 1.;
  grade = settings[0];
  effects = settings[1];
  motion = settings[2];
  gl_Position = vec4(at, 1, 1);
}

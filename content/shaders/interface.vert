layout(location = 0) in vec2 pixel;
layout(location = 1) in vec2 cornerSource;
layout(location = 2) in vec4 cornerColor;  // up to 255
layout(location = 0) uniform vec2 screenSize;
layout(location = 1) out vec2 source;
layout(location = 0) out vec4 color;

void main() {
  source = cornerSource;
  // Shares of 255 by factors that need no rounding: two triangles only count as a rectangle if their colours lie
  // exactly in a plane.
  color = vec4(cornerColor.rgb * cornerColor.a * (129. / 8388608.), cornerColor.a * (257. / 65536.));
  gl_Position = vec4(pixel / screenSize * 2.0 - 1.0, 0.0, 1.0);
}

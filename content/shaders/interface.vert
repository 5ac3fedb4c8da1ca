layout(location = 0) in vec2 pixel;
layout(location = 1) in vec2 cornerSource;
layout(location = 2) in vec4 cornerColor;
layout(location = 0) uniform vec2 screenSize;
out vec2 source;
out vec4 color;

void main() {
  source = cornerSource;
  color = cornerColor;
  gl_Position = vec4(pixel / screenSize * 2.0 - 1.0, 0.0, 1.0);
}

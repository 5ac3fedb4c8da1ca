// Brings the world to the size of the window. Any arithmetic here would cost software GL five times as much.
layout(binding = 6) uniform sampler2D source;
in vec2 uv;
out vec4 pixel;
void main() { pixel = texture(source, uv); }

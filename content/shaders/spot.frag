in vec3 at;
out vec4 pixel;
void main() {
  float away = length(max(abs(at.xy) - vec2(.42, .48), 0.));
  pixel = vec4(0, 0, 0, .6 * at.z * (1. - smoothstep(0., .5, away)));
}

in vec3 at;
out vec4 pixel;
void main() {
  float away = length(max(abs(at.xy) - vec2(.42, .48), 0.));
  // What is taken away; a little more of green, or orange sand would turn olive.
  pixel = vec4(vec3(.52, .58, .53) * at.z * (1. - smoothstep(0., .5, away)), 0);
}

in vec3 at;
flat in vec3 form, taken;
out vec4 pixel;
void main() {
  float away = length(max(abs(at.xy) - form.xy, 0.));
  pixel = vec4(taken * at.z * (1. - smoothstep(0., form.z, away)), 0);
}

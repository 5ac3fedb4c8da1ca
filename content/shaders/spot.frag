in vec3 at;
flat in vec3 form;
out vec4 pixel;
void main() {
  float away = length(max(abs(at.xy) - form.xy, 0.));
  // What is taken away; a little more of green, or orange sand would turn olive.
  pixel = vec4(vec3(.52, .58, .53) * at.z * (1. - smoothstep(0., form.z, away)), 0);
}

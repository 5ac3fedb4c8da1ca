// What robots may wear over their paint: a camo, and soot when they burn.
layout(binding = 8) uniform sampler2DArray camos;
// Layer (-1: no camo), tiles a metre, roughness, metal | colour of light, movement |
// colour at grazing angles, how far in it reaches | light on second plates, turns, burn, layer of soot among the
// surfaces | factor on its height, shift of that, light at grazing angles
layout(location = 25) uniform vec4 coat[5];

in vec3 ownPlace, ownNormal;  // as the shape was drawn: patterns run on from part to part
flat in int paintNumber;

// Unrolled: front and back, or sides and roof. Where they meet the pixels mix.
vec2 Unrolled(float soft) {
  float noise = fract(dot(floor(gl_FragCoord.xy), vec2(.7548777, .5698403)));
  return abs(normalize(ownNormal).z) > .7 + soft * noise ? ownPlace.xy
                                                         : vec2(ownPlace.z, ownPlace.y - abs(ownPlace.x));
}

// Which of the smaller copies fits, when a pixel covers so many metres.
float CopyFor(float pixel, float tiles, sampler2DArray pictures) {
  return log2(max(1., pixel * tiles * float(textureSize(pictures, 0).x)));
}

struct Skin {
  vec3 base, sheenColor, light;  // light: what glows by itself
  float roughness, metal, sheen;
};

bool WearsCamo() { return paintNumber == 1 || paintNumber == 2; }

void LayCamo(inout Skin skin, float grain, vec3 normal, float pixel) {
  int movement = int(coat[1].w + .5);
  float turns = coat[3].y;
  vec2 place = Unrolled(.1) * coat[0].y * vec2(1, coat[4].x) + (movement == 2 ? turns : 0.);
  place.y -= coat[4].y;
  vec4 camo = textureLod(camos, vec3(place, coat[0].x), CopyFor(pixel * 1.3, coat[0].y * max(1., coat[4].x), camos));
  vec3 color = camo.rgb * camo.rgb;
  if (movement == 1) {  // light runs along the bright parts
    float wave = .5 + .5 * cos(6.2832 * (camo.a * 4. - turns));
    wave *= wave;
    skin.light = coat[1].rgb * (wave * wave + .05) * smoothstep(.12, .42, max(color.r, max(color.g, color.b)));
  } else if (movement == 3) {  // rainbow
    color = .5 + .5 * cos(6.2832 * (camo.a + turns + vec3(0, .33, .67)));
    color = color * color * .85 + .01;
  } else if (movement != 4) {
    skin.light = coat[1].rgb * camo.a;
  } else if (camo.a > .03) {  // lids open in the sun
    float open = smoothstep(-.05, .55, dot(normal, towardsSun.xyz));
    color = camo.a < open ? color : camo.a < .3 ? vec3(.010, .004, .006) : coat[1].rgb;
  }
  float share = paintNumber == 2 ? coat[3].x : 1.;
  skin.light *= share;
  skin.base = color * share * grain * 2.;
  skin.roughness = coat[0].z;
  skin.metal = coat[0].w;
  skin.sheenColor = coat[2].rgb;
  skin.sheen = coat[2].w;
}

// Soot in patches, rust at their rims, ash on top.
void Burn(inout Skin skin, sampler2DArray surfaces, vec3 normal, float shade, float pixel) {
  const vec3 brightness = vec3(.3, .6, .1);
  float burn = coat[3].z, sootLayer = coat[3].w;
  const float tiles = .21;
  // A whole number spares mixing two copies, which nobody would see in noise.
  vec4 patches = textureLod(surfaces, vec3(Unrolled(0.) * tiles, sootLayer), round(CopyFor(pixel, tiles, surfaces)));
  float start = 1. - burn * .86, noise = patches.a + .22 * (.7 - shade);
  float soot = smoothstep(start - .07, start + .09, noise), old = dot(skin.base, brightness);
  float ash = smoothstep(.52, .70, patches.b) * max(normal.y * .7 + .3, 0.);
  vec3 scorched = mix(skin.base, mix(skin.base, old * vec3(1.5, .95, .6), .35) * .5, burn);
  vec3 charred = mix(vec3(.013, .012, .012), vec3(.075, .069, .066), ash * .75) + old * .018;
  skin.base = mix(scorched, mix(vec3(.11, .040, .016), charred, smoothstep(.1, .45, soot)), soot);
  skin.roughness = mix(skin.roughness, .92, max(soot, burn * .6));
  skin.metal *= 1. - .85 * soot;
  skin.sheen *= 1. - soot;
  skin.light *= 1. - min(1., burn * 1.5);
}

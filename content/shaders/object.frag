// CAMO, SOOT: it wears that. Software GL works out every branch, so each is a variant. LAMPS: some shine on it.
#include "shared.glsl"
#include "shadow.glsl"
#include "lamps.glsl"
layout(binding = 0) uniform sampler2DArray surfaces;
layout(location = 1) uniform vec4 paint[4];  // main, second, accent, mark; the last alpha: how much haze covers it
layout(location = 5) uniform vec4 manner;    // as in object.vert
layout(location = 24) uniform vec3 polish;   // factors: how blurred and how bright it mirrors, its own colour

in vec3 place, normal, light, inNearMap, inWholeMap;
#ifdef LOW
in vec4 mist;
#else
in vec4 tangent;
#endif
in vec2 uv;
flat in vec4 color, traits, surface;
out vec4 pixel;
#if defined(CAMO) || defined(SOOT)
#include "coat.glsl"
#endif

const vec3 bareMetal = vec3(.52, .48, .44), primer = vec3(.13, .105, .09);

void main() {
  bool isMark = surface.x < 0.;
  vec4 grain = texture(surfaces, vec3(uv, max(surface.x, 0.)));
  vec3 smoothNormal = normalize(normal), towardsEye = normalize(eye.xyz - place);
#ifdef LOW
  vec3 n = smoothNormal;
#else
  vec2 bump = isMark ? vec2(0) : (grain.rg * 2. - 1.) * surface.y;
  vec3 n = normalize(smoothNormal + tangent.xyz * bump.x + cross(smoothNormal, tangent.xyz) * tangent.w * bump.y);
#endif

  // Smoothed edges ask for values from outside their triangle.
  float shade = clamp(light.x, 0., 1.), edge = clamp(light.y, 0., 1.);
  float wear = traits.z, glow = traits.y;
  float roughness = color.a, metal = traits.x, sheen = surface.z, sheenLight = 1.3;
  vec3 base = color.rgb * polish.z * (isMark ? 1. : grain.b * 2.), sheenColor = paint[2].rgb, ownLight = vec3(0);
#if defined(CAMO) || defined(SOOT)
  float pixelSize = min(length(dFdx(place)), length(dFdy(place)));  // in metres
  Skin skin = Skin(base, sheenColor, ownLight, roughness, metal, sheen);
#endif
#ifdef CAMO
  bool wearsCamo = WearsCamo() && !isMark && glow == 0.;
  if (wearsCamo) LayCamo(skin, grain.b, smoothNormal, pixelSize);
  base = skin.base;
  roughness = skin.roughness;
  metal = skin.metal;
  sheen = skin.sheen;
  sheenColor = skin.sheenColor;
  ownLight = skin.light;
#endif
  if (isMark) {
    base = mix(base, edge > .5 ? paint[2].rgb : paint[3].rgb, grain.a * .92);
  } else {
    float worn = clamp(edge * (grain.a * 1.5 - .15), 0., 1.) * wear;
    float chipped = smoothstep(.80, .83, grain.a) * .8 * wear * (1. - edge);
    base = mix(mix(base, primer, chipped), bareMetal, worn);
    metal = mix(metal, .75, worn);
    roughness = mix(roughness, .38, worn);
  }
  float dust = (1. - clamp(light.z / 1.25, 0., 1.)) * (.25 + grain.a * .9) + max(n.y, 0.) * (grain.a * .9 - .25) * .6;
  dust = clamp(traits.w * dust, 0., .85);
#ifdef CAMO
  if (wearsCamo) dust *= mix(.06, .55, smoothstep(.01, .16, dot(base, vec3(.3, .6, .1))));  // dark ones stay dark
#endif
  base = mix(base, dustColor.rgb, dust);
  metal *= 1. - dust;
  roughness = mix(roughness, .95, dust);
#ifdef SOOT
  skin.base = base;
  skin.roughness = roughness;
  skin.metal = metal;
  if (coat[3].z > 0.) Burn(skin, surfaces, n, shade, pixelSize);
  base = skin.base;
  roughness = skin.roughness;
  metal = skin.metal;
  sheen = skin.sheen;
  ownLight = skin.light;
#endif

  roughness = min(roughness * polish.x, 1.);
  float grazing = 1. - max(dot(smoothNormal, towardsEye), 0.), rim = grazing * grazing * grazing * grazing, edged = rim;
#ifdef CAMO
  if (wearsCamo) {
    edged = mix(rim, grazing * grazing, sheen);
    sheenLight = coat[4].z * .26;
  }
#endif
  base = mix(base, sheenColor, sheen * edged);
  float sun = max(dot(n, towardsSun.xyz), 0.) * SunshineInMaps(inNearMap, inWholeMap);
  float facing = max(dot(n, towardsEye), 0.);
  vec3 ambient = mix(lightFromBelow.rgb, lightFromAbove.rgb, n.y * .5 + .5) * (shade * shade * .75 + shade * .25);
  vec3 result = base * (1. - metal) * (ambient + sunLight.rgb * sun * (.45 + .55 * shade));

  // Mirrored light: sky above, ground below, the border as wide as the surface is rough. Steel and glass live from it.
  vec3 straight = mix(vec3(.045), base, metal), mirrored = reflect(-towardsEye, n);
  float slant = 1. - facing, slant2 = slant * slant;
  vec3 fresnel = straight + (1. - straight) * slant2 * slant2 * slant * (1. - roughness * .8);
  float above = smoothstep(-.25 * roughness - .04, .25 * roughness + .04, mirrored.y);
#ifdef LOW
  vec3 sky = mix(skyMiddle.rgb, horizon.rgb, .35);
#else
  vec3 sky = mix(MirroredSky(mirrored, .02 + roughness * .2), vec3(.55, .5, .5),
                 roughness * .35);
#endif
  vec3 surroundings = mix(lightFromBelow.rgb * 1.06, sky, above);
  float sharpness = exp2(10. * (1. - roughness) + 1.);
  float gleam = pow(max(dot(n, normalize(towardsEye + towardsSun.xyz)), 0.), sharpness) * (sharpness + 8.) * .03;
  result += fresnel * (surroundings * polish.y * (shade * .85 + .15) * (1. - roughness * .45) + sunLight.rgb * sun * gleam);
  result += mix(lightFromAbove.rgb, sheenColor * sheenLight, sheen) * rim * shade * (n.y * .4 + .6) * .7 *
            (1. - roughness * roughness);
  result += ownLight + horizon.rgb * manner.w * grazing * grazing;
#ifdef LAMPS
  result += LampLight(place, n) * mix(base, fresnel, metal * .5) * (.35 + .65 * shade);
#endif

  if (glow > 0.) {  // a hot core instead of a flat disc
    float core = facing * facing;
    result = color.rgb * glow * (.30 + .85 * core) * (isMark ? 1. : grain.b * 2.) + core * core * core * glow * .22;
  }
#ifndef LOW
  vec4 mist = HazeAt(place) * vec4(1, 1, 1, paint[3].a);
#endif
  result = mix(vec3(dot(result, vec3(.3, .6, .1))), result, manner.z);
  float spread = min(glow * .2 + max(ownLight.r, max(ownLight.g, ownLight.b)) * .12, 1.);
  // What is seen through gives up its glow, since blending needs the alpha.
  pixel = Finished(mix(result, mist.rgb, mist.a), surface.w < 1. ? surface.w : spread);
}

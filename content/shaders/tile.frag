// A tile of ground, with all on it that looks the same from everywhere. It gives two pictures:
// root of half the colour, and the light that the sky gives; the normal's x and z, how readily rock shows, and
// a pattern for what ground.frag adds.
// EXTRA: the map holds ice, water or lava. MIXED: several layers lie here. INDICES: only the strongest is known of
// each place. ONE_LAYER: for whoever builds maps, only where one of the layers lies.
layout(binding = 0) uniform sampler2DArray surfaces;
layout(binding = 3) uniform sampler2D shapePicture;
layout(binding = 7) uniform sampler2D extraPicture;
layout(binding = 13) uniform sampler2D colorPicture;
layout(binding = 14) uniform sampler2D _TavikControl;
layout(binding = 15) uniform sampler2D _TavikControlPCT;
layout(location = 0) uniform vec4 posScale;  // lower corner and side, as shares of the map's; pixels along a side
layout(location = 1) uniform float mapSize;
layout(location = 2) uniform float blur;
layout(location = 3) uniform float viewDistance;
layout(location = 4) uniform int layerCount;
layout(location = 5) uniform float _TerrainIndexMultiply;  // between the numbers of two layers in the control picture
layout(location = 6) uniform vec4 layers[5];  // surface, its tiles a metre, strength of its bumps, number in the control picture
layout(location = 11) uniform vec4 _TerrainTexturesHeightStats[5];  // added height, softness of its edge, factor, light at grazing angles
layout(location = 16) uniform vec4 _TerrainTexturesColors[5];
layout(location = 21) uniform vec4 details[5];  // surface that shapes it from afar, its tiles a metre, how much
layout(location = 26) uniform vec3 _NoiseTex;  // surface whose mask lies over all as patches, its tiles a metre, how much
layout(location = 27) uniform float _NoiseTerr;  // surface that keeps wide ground from looking even
layout(location = 28) uniform int _TexIndex;

layout(location = 0) out vec4 paint;
layout(location = 1) out vec4 form;

#ifdef MIXED
// The numbers of layers can't be mixed, so their shares at the four nearest texels are.
vec4 control[4], controlPCT[4];
void ReadControl(vec2 at) {
  ivec2 size = textureSize(_TavikControl, 0);
  vec2 texel = at * vec2(size) - .5, way = fract(texel);
  for (int i = 0; i < 4; i++) {
    ivec2 step = ivec2(i & 1, i >> 1), from = clamp(ivec2(floor(texel)) + step, ivec2(0), size - 1);
    vec2 near = mix(1. - way, way, vec2(step));
#ifdef INDICES
    control[i] = vec4(texelFetch(_TavikControl, from, 0).r * 255., vec3(-1));
    controlPCT[i] = vec4(near.x * near.y);
#else
    control[i] = texelFetch(_TavikControl, from, 0) * (255. / _TerrainIndexMultiply);
    controlPCT[i] = texelFetch(_TavikControlPCT, from, 0) * near.x * near.y;
#endif
  }
}
float ShareOf(float number) {
  float share = 0.;
  for (int i = 0; i < 4; i++) share += dot(vec4(lessThan(abs(control[i] - number), vec4(.5))), controlPCT[i]);
  return share;
}
#else
void ReadControl(vec2 at) {}
float ShareOf(float number) { return 1.; }
#endif

void main() {
  vec2 at = posScale.xy + (gl_FragCoord.xy - .5) / (posScale.w - 1.) * posScale.z, place = (at - .5) * mapSize;
  vec4 shape = texture(shapePicture, at), color = texture(colorPicture, at);
  vec2 slope = shape.xy * 2. - 1.;
  vec3 n = vec3(slope.x, sqrt(max(.02, 1. - dot(slope, slope))), slope.y), base = color.rgb * color.rgb;
  float nearness = exp2(-viewDistance * .022), tone = texture(surfaces, vec3(place * _NoiseTex.y + .3, _NoiseTex.x), blur).a;

  // Of two layers, the one shows whose grains stand higher there.
  ReadControl(at);
  vec4 detail = vec4(0);
  float sum = 1e-4, pad = 0., rim = 0.;
  vec2 bump = vec2(0);
  vec3 tint = vec3(0);
  for (int i = 0; i < layerCount; i++) {
    vec4 own = texture(surfaces, vec3(place * layers[i].y, layers[i].x), blur);
    vec4 stats = _TerrainTexturesHeightStats[i];
    float share = ShareOf(layers[i].w) * exp2((own.b * stats.z + stats.x - .5) * .9 / stats.y);
    own.b += (texture(surfaces, vec3(place * details[i].y + .37, details[i].x)).b - .5) * details[i].z * (1. - nearness);
    detail += own * share;
    bump += (own.rg * 2. - 1.) * layers[i].z * share;
    pad += layers[i].w == 3. ? share : 0.;
    tint += _TerrainTexturesColors[i].rgb * 2. * share;
    rim += stats.w * share;
    sum += share;
  }
  detail = mix(vec4(.5), detail / sum, min(sum * 50., 1.));
  bump /= sum;
  pad /= sum;
  rim /= sum;

  // From afar all grains run into one: then drifts and hollows some metres wide keep the ground from looking even.
  vec4 wide = texture(surfaces, vec3(place * .031 + .17, _NoiseTerr), blur);
  float patches = wide.a;  // where rock comes through
  wide = (wide - .5) * (1. - pad * .8);

  // Rock is too steep to be drawn from above.
  float level = 1. - smoothstep(.38, .62, shape.w + (patches - .5) * .35 - (detail.b - .5) * .9);
  float pattern = mix(patches, rim, level);
#ifdef EXTRA
  vec4 extra = texture(extraPicture, at);
  float gloss = smoothstep(.3, .75, extra.y + (detail.a - .5) * .2);
  float flow = texture(surfaces, vec3(place * .011 + .1, _NoiseTex.x), blur).a;
  // What shines is smooth, and has pale veins instead of the ripples of sand; frayed, since their pixels are coarse.
  bump *= 1. - gloss * .85;
  wide *= 1. - gloss * .85;
  detail.b = mix(detail.b, .5, gloss * .85);
  base += gloss * nearness * .3 * max(1. - abs(flow - .5 + (detail.a - .5) * .035) * 70., 0.);
  float crust = .5 + ((flow - .5) * .9 + (patches - .5) * .7 - (detail.b - .5) * .7) * .5;
  pattern = mix(mix(pattern, detail.a, smoothstep(.05, .2, extra.y)), crust, smoothstep(.0, .03, extra.x));
#endif
  base *= mix(vec3(1), tint / sum, level * min(sum * 50., 1.));
  base *= mix(1., detail.b * 2., (.35 + .65 * nearness) * level);
  base *= mix(1. + (tone - .5) * _NoiseTex.z, 1., pad * .6) * (1. + wide.b * level);
  bump = (bump * nearness * 1.1 + wide.rg) * level;
  n = normalize(n + vec3(bump.x, -n.x * bump.x - n.z * bump.y, bump.y));

#ifdef ONE_LAYER
  base = mix(vec3(.06), vec3(1, .25, .02), ShareOf(float(_TexIndex)));
#endif
  paint = vec4(sqrt(base * .5), shape.z);
  form = vec4(n.xz * .5 + .5, (shape.w + (patches - .5) * .35 - (detail.b - .5) * .9 + .65) / 2.3, pattern);
}

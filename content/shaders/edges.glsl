// Smooths the steps of edges in a finished picture, and sharpens the rest. The picture's sampler must read single
// pixels, which costs software GL a third of mixing four.

const float leastEdge = .045, furthestSearch = 11.;

// More blue than in brightness: it is what tells the sky from hazy land.
float ToneOf(vec3 color) { return dot(color, vec3(.12, .53, .35)); }
vec3 ColorAt(sampler2D picture, vec2 uv) { return textureLod(picture, uv, 0.).rgb; }
float ToneAt(sampler2D picture, vec2 uv) { return ToneOf(ColorAt(picture, uv)); }

// Follows an edge both ways to its next steps, and tells how much of this pixel lies beyond the line through them.
// `rise` is the change of tone across the edge. The loop soon ends where there is none, which no branch would.
float ShareBeyondEdge(sampler2D picture, vec2 uv, vec2 along, vec2 across, float tone, float rise) {
  vec2 reach = vec2(1), shift = vec2(0);  // backwards and forwards; a shift of 1: the edge has moved past our row
  bvec2 runsOn = bvec2(abs(rise) > leastEdge);
  float both = 2. * tone + rise, perRise = 1. / rise;
  for (float far = 1., stride = 1.; any(runsOn) && far <= furthestSearch; far += stride++) {
    vec2 back = uv - along * far, forth = uv + along * far;
    vec2 there = vec2(ToneOf(ColorAt(picture, back) + ColorAt(picture, back + across)),
                      ToneOf(ColorAt(picture, forth) + ColorAt(picture, forth + across)));
    reach = mix(reach, vec2(far), runsOn);
    shift = mix(shift, (there - both) * perRise, runsOn);
    runsOn = bvec2(runsOn.x && abs(shift.x) < .5, runsOn.y && abs(shift.y) < .5);
  }
  float nearerShift = reach.x < reach.y ? shift.x : shift.y;
  return nearerShift > .5 ? .5 - (min(reach.x, reach.y) - .5) / (reach.x + reach.y - 1.) : 0.;
}

vec3 Smoothed(sampler2D picture, vec2 uv, vec3 color, float sharpening) {
  float tone = ToneOf(color);
  // Pixels are worked out in blocks of two by two, so derivatives tell of two neighbours without a look-up.
  vec2 inwards = 1. - 2. * vec2(ivec2(gl_FragCoord.xy) & 1), stride = inwards / vec2(textureSize(picture, 0));
  vec2 inner = vec2(dFdxFine(tone), dFdyFine(tone)) * inwards;
  vec2 outer = vec2(ToneAt(picture, uv - vec2(stride.x, 0)), ToneAt(picture, uv - vec2(0, stride.y))) - tone;
  float hollow = dot(inner + outer, vec2(.25));

  // Along x and y, the neighbour that differs more. At the corner of a step both do, and a diagonal one decides.
  bvec2 isInner = greaterThan(abs(inner), abs(outer));
  vec2 rises = mix(outer, inner, isInner), towards = mix(-stride, stride, isInner);
  float diagonal = ToneAt(picture, uv + towards * vec2(1, -1)) - tone, behind = isInner.y ? outer.y : inner.y;
  bool isLevel = abs(rises.y) + abs(diagonal - rises.x) > abs(rises.x) + abs(diagonal - behind);
  float rise = isLevel ? rises.y : rises.x;
  vec2 across = isLevel ? vec2(0, towards.y) : vec2(towards.x, 0), along = towards - across;

  float share = ShareBeyondEdge(picture, uv, along, across, tone, rise);
  share = max(share, min(hollow * rise / max(rise * rise, 1e-4) - .25, .2));  // diagonals and specks have no steps
  share -= sharpening * .15 * (1. - 2. * share);
  vec3 onEdge = mix(color, ColorAt(picture, uv + across), share);
  return mix(color - hollow * sharpening, onEdge, clamp((abs(rise) - leastEdge) * 50., 0., 1.));
}

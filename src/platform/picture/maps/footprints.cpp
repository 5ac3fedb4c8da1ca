/*
 * Darkens the light in a ground picture around things whose model is found, unless they are tiny
 * or flat. The footprint is a turned rectangle, and the shade fades with the distance from it.
 * Shades multiply, so they deepen where two things stand close, and a second run over the same
 * picture would darken it again.
 */
#include "picture/maps/footprints.h"

#include "picture/model.h"
#include "picture/recipes/own_types.h"

static void Darken(GroundPicture& picture, float mapSize, const Placement& place, const Box& box) {
  const float scale = place.scale.x, height = std::min(5.f, box.high.y * scale);
  const float radius = Length(box.Size()) * .5f * scale;
  if (radius < .7f || height < .3f) return;
  // Things 5 metres high or more shade 2.75 metres around them, and low ones still .8.
  const float reach = std::max(.8f, height * .55f), pixels = picture.size / mapSize;
  const auto flat = [](Vector3 a) { return vec2(a.x, a.z); };
  const vec2 origin = flat(place.pose.position), middle = flat(box.Middle()) * scale;
  const vec2 half = flat(box.Size()) * (.46f * scale);
  const vec2 right = flat(place.pose.rotation * Right), ahead = flat(place.pose.rotation * Forward);
  const ivec2 from = max(ivec2((origin - radius - reach - 2.f + mapSize / 2) * pixels), ivec2(0));
  const ivec2 to =
      min(ivec2((origin + radius + reach + 2.f + mapSize / 2) * pixels), ivec2(picture.size - 1));
  for (int y = from.y; y <= to.y; y++)
    for (int x = from.x; x <= to.x; x++) {
      const vec2 offset = (vec2(x, y) + .5f) / pixels - mapSize / 2 - origin;
      // Measured along the thing's own axes, the distance is what sticks out beyond the half size,
      // and zero inside.
      const float away =
          length(max(abs(vec2(dot(offset, right), dot(offset, ahead)) - middle) - half, vec2(0)));
      if (away >= reach) continue;
      uint8_t& light = picture.shape[(size_t(y) * picture.size + x) * 4 + 2];
      // Under the thing about .46 of the light stays, and at full reach all of it, so the shade
      // has no visible edge.
      light = uint8_t(light * mix(.42f, 1.f, smoothstep(-.2f, 1.f, std::sqrt(away / reach))));
    }
}

void DarkenAroundThings(GroundPicture& picture, float mapSize, const std::vector<MapThing>& things) {
  for (const MapThing& thing : things)
    if (const Asset<Model> model = Assets::Find<Model>(thing.shape))
      Darken(picture, mapSize, thing.place, model->bounds);
}

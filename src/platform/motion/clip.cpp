#include "motion/clip.h"

#include "base/easing.h"

void ReadJson(const Json& json, ClipKey& key, JsonNotes& notes) {
  if (!json.IsList() || json.Size() != 2) return notes.Add("wants [seconds, value]");
  ReadJson(json[size_t{0}], key.time, notes);
  const Json& value = json[1];
  if (value.IsText()) {
    Color color;
    ReadJson(value, color, notes);
    key = {key.time, {color.r, color.g, color.b, color.a}, 4};
  } else if (value.IsList()) {
    if (value.Size() > key.numbers.size()) return notes.Add("has too many numbers");
    for (const Json& number : value) ReadJson(number, key.numbers[key.count++], notes);
  } else if (value.IsBool()) {
    key.numbers[key.count++] = value.AsBool();
  } else {
    ReadJson(value, key.numbers[key.count++], notes);
  }
}

// The harmonic mean of the slopes on both sides, and flat where they disagree. A loop's ends are neighbours.
static float SlopeAt(const std::vector<ClipKey>& keys, size_t key, size_t number, bool loops) {
  const auto slopeAfter = [&](size_t i) {
    return (keys[i + 1].numbers[number] - keys[i].numbers[number]) / (keys[i + 1].time - keys[i].time);
  };
  const size_t last = keys.size() - 1;
  if (!loops && (key == 0 || key == last)) return 0;
  const float before = slopeAfter((key + last - 1) % last), after = slopeAfter(key % last);
  return before * after > 0 ? 2 * before * after / (before + after) : 0;
}

KeyNumbers ClipTrack::At(float time, bool loops) const {
  const auto to = std::ranges::upper_bound(keys, time, {}, &ClipKey::time);
  if (to == keys.begin()) return to->numbers;
  const auto from = to - 1;
  if (to == keys.end() || ease == KeyEase::Step) return from->numbers;
  const size_t place = from - keys.begin();
  const float span = to->time - from->time, share = (time - from->time) / span, rest = 1 - share;
  KeyNumbers numbers{};
  for (int i = 0; i < from->count; i++) {
    numbers[i] = Blend(from->numbers[i], to->numbers[i], ease == KeyEase::Smooth ? Gently(share) : share);
    if (ease == KeyEase::Smooth)
      numbers[i] += span * share * rest *
                    (rest * SlopeAt(keys, place, i, loops) - share * SlopeAt(keys, place + 1, i, loops));
  }
  return numbers;
}

#include "motion/channel.h"

#include <bit>
#include <cstring>
#include <numeric>

#include "base/easing.h"
#include "base/log.h"

ClipChannel ClipChannel::Of(const ClipTrack& track) {
  static const std::map<std::string, Kind> ofObjects{
      {"position", Position}, {"rotation", Turning}, {"scale", Size}, {"active", Active}};
  ClipChannel channel{track.object, track.moves};
  if (const auto found = ofObjects.find(track.moves); found != ofObjects.end()) {
    channel.kind = found->second;
    channel.count = channel.kind == Active ? 1 : 3;
  } else if (const std::vector<std::string> names = Split(track.moves, "."); names.size() == 2) {
    channel.type = ComponentType::Named(names[0]);
    channel.field = names[1];
    if (channel.type) channel.count = channel.type->numbers(nullptr, channel.field).count;
  }
  return channel;
}

static Rotation RotationIn(const KeyNumbers& numbers) {
  return std::bit_cast<Rotation>(numbers);
}

BoundChannel::BoundChannel(const ClipChannel& channel, SceneObject& root)
    : kind(channel.kind), object(root.At(channel.object)) {
  if (object && kind == ClipChannel::Field) {
    for (const auto& one : object->Components())
      if (!component && &one->Type() == channel.type) component = *one;
    if (!component) object = nullptr;
  }
  if (!object) {
    Log::WarnOnce("the animator of ", root.name, " finds no ", channel.moves, " at ", channel.object);
    return;
  }
  switch (kind) {
    case ClipChannel::Position:
      place = {&object->local.position, 3};
      break;
    case ClipChannel::Turning:
      place = {&object->local.rotation, 4};
      break;
    case ClipChannel::Size:
      place = {&object->localScale, 3};
      break;
    case ClipChannel::Field:
      place = channel.type->numbers(component, channel.field);
      break;
    case ClipChannel::Active:
      rest[0] = object == &root || object->IsActive();
      break;
  }
  if (place.first) std::memcpy(rest.data(), place.first, place.count * sizeof(float));
  value = rest;
}

void BoundChannel::Add(KeyNumbers numbers, bool isRelative, float weight) {
  float sign = 1;
  if (kind == ClipChannel::Turning) {
    const Rotation turned = Euler({numbers[0], numbers[1], numbers[2]});
    numbers = std::bit_cast<KeyNumbers>(isRelative ? RotationIn(rest) * turned : turned);
    // A quaternion and its negative are one rotation, but would cancel in a sum.
    if (std::inner_product(numbers.begin(), numbers.end(), sum.begin(), 0.f) < 0) sign = -1;
  } else if (isRelative) {
    for (size_t i = 0; i < numbers.size(); i++)
      numbers[i] = kind == ClipChannel::Size ? numbers[i] * rest[i] : numbers[i] + rest[i];
  }
  for (size_t i = 0; i < numbers.size(); i++) sum[i] += numbers[i] * weight * sign;
  weights += weight;
}

void BoundChannel::EndLayer(float layerWeight) {
  if (weights <= 0) return;
  const float share = Clamp01(weights) * Clamp01(layerWeight);
  for (float& number : sum) number /= weights;
  if (kind == ClipChannel::Turning) {
    const Rotation mean = Unit(RotationIn(sum));
    value = std::bit_cast<KeyNumbers>(share < 1 ? Slerp(RotationIn(value), mean, share) : mean);
  } else {
    for (size_t i = 0; i < value.size(); i++) value[i] = std::lerp(value[i], sum[i], share);
  }
  sum = {};
  weights = 0;
  isMoved = true;
}

void BoundChannel::Write() {
  const KeyNumbers result = std::exchange(value, rest);
  const bool isDue = isMoved || wasMoved;
  wasMoved = std::exchange(isMoved, false);
  if (!isDue || !object || (kind == ClipChannel::Field && !component)) return;
  if (kind != ClipChannel::Active)
    std::memcpy(place.first, result.data(), place.count * sizeof(float));
  else if (const bool isActive = result[0] >= 0.5f; isActive != object->IsActive())
    object->SetActive(isActive);
}

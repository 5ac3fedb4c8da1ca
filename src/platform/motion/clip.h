// Keys over time that move objects and numbers of components. How they are written is in docs/animators.md.
#pragma once
#include "base/json.h"
#include "objects/content_call.h"

// What a key holds: a number, a vector, three angles or a colour.
using KeyNumbers = std::array<float, 4>;

struct ClipKey {
  float time = 0;
  KeyNumbers numbers{};
  int count = 0;
};
void ReadJson(const Json& json, ClipKey& key, JsonNotes& notes);  // [seconds, value]

// Smooth never swings past a key.
ENUMERATION(KeyEase, Smooth, Straight, Step);

struct ClipTrack {
  MEMBERS(ClipTrack);
  FIELD(std::string, object) = ".";  // a path from the animator's
  FIELD(std::string, moves);         // position, rotation, scale, active, or Component.field
  FIELD(bool, isRelative) = false;   // to the value at rest
  FIELD(KeyEase, ease) = KeyEase::Smooth;
  FIELD(std::vector<ClipKey>, keys);
  int channel = 0;  // of its graph

  KeyNumbers At(float time, bool loops) const;
};

struct ClipEvent {
  MEMBERS(ClipEvent);
  FIELD(float, time) = 0;
  FIELD(ContentCall, call);
};

struct AnimationClip {
  MEMBERS(AnimationClip);
  FIELD(float, length) = 0;  // up to its last key or event unless it is longer
  FIELD(bool, loops) = false;
  FIELD(std::vector<ClipTrack>, tracks);
  FIELD(std::vector<ClipEvent>, events);
};

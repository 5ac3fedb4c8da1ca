// One thing that clips move, such as the rotation of a knee or the alpha of a panel.
#pragma once
#include "motion/clip.h"
#include "objects/component.h"

struct ClipChannel {
  enum Kind { Position, Turning, Size, Active, Field };
  std::string object, moves;
  Kind kind = Field;
  const ComponentType* type = nullptr;  // of a field
  std::string field;
  int count = 0;  // of numbers in a key; 0 where there is no such thing to move

  static ClipChannel Of(const ClipTrack& track);
};

// A channel of one animator. Clips are added with their weights, layer by layer, and the result is written.
class BoundChannel {
 public:
  BoundChannel(const ClipChannel& channel, SceneObject& root);
  void Add(KeyNumbers numbers, bool isRelative, float weight);
  void EndLayer(float layerWeight);
  void Write();  // what no clip moves any more goes back to rest once, and is then left to others

 private:
  ClipChannel::Kind kind;
  Ref<SceneObject> object;
  Ref<Component> component;
  FieldNumbers place;                 // within one of the two
  KeyNumbers rest{}, value{}, sum{};  // rotations as quaternions
  float weights = 0;
  bool isMoved = false, wasMoved = false;
};

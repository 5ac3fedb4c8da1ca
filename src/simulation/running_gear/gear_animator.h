// Something that is seen or heard of a robot's moving. It has no frame of its own: RunningGear calls it as
// often as the robot is worth it, and once more when nobody sees or hears it any longer.
#pragma once
#include "objects/component.h"

struct SoundSettings;
class Particles;
class Player;
class SoundSource;
class Visual;

struct GearFrame {
  Player& player;
  float seconds;  // since the last call; never 0
  Vector3 velocity;
  float distance;          // from the camera
  float apparentDistance;  // less through a scope
  bool isSeen, isHeard;

  bool ShowsParticles() const;
  void Spread(
      SoundSettings& source) const;  // sets how the robot's sound falls off, and how it keeps its voice
};

class GearAnimator : public Component {
 public:
  virtual void Prepare() = 0;  // when its robot is first seen or heard, which may be never
  virtual void Animate(const GearFrame& frame) = 0;

 protected:
  Visual& Shape() const;  // on the same object
  SoundSource& AddSound(const std::string& sound) const;
  static Particles& AddParticles(SceneObject& object, const std::string& effect);
};

// Starts or stops it, unless it is that way already.
void KeepPlaying(SoundSource& source, bool plays);
void KeepPlaying(Particles& particles, bool plays);

// The moving pieces that hang on one of the shape's anchors.
std::vector<Visual*> PiecesOn(Visual& shape, std::string_view anchor);

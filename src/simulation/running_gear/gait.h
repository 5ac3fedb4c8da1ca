// Where a walker's feet are. A foot that stands stays where it is in the world, whatever the body does; one
// that swings aims at where it will be needed. So any speed, direction and turn is walked without sliding.
#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "base/members.h"
#include "base/space.h"

struct GaitStyle {
  MEMBERS(GaitStyle);
  FIELD(float, slowCadence) = 1.4f;  // cycles a second
  FIELD(float, fastCadence) = 2.5f;
  FIELD(float, longestStance) = 1.7f;  // that the body passes over a standing foot; faster walkers leap
  FIELD(float, stepHeight) = 0.45f;
};

struct Foot {
  Vector3 home;      // at rest, as the walker sees it
  float offset = 0;  // its place in the cycle
  Pose sole;         // as the walker sees it
  bool stands = true;
  bool hasLanded = false;  // in the last advance
  float groundHeight = 0;  // under it, as the walker sees it

  Pose planted;            // in the world, while it stands
  bool hasFooting = true;  // or it was planted on nothing, as in a short drop
  Pose liftedAt;
  float liftPhase = 0;
};

struct Footing {
  Vector3 point, normal;
};

struct Pace {
  Vector3 velocity;  // level, as the walker sees it
  float tempo = 0;   // the speed that its steps are quick enough for
  float run = 0;     // the speed that they look like
};

class Gait {
 public:
  using GroundFinder = std::function<std::optional<Footing>(Vector3 worldPlace)>;
  GaitStyle style;
  std::vector<Foot> feet;

  // The walker's origin lies on the ground between its feet. Places are in metres.
  void Walk(const Pose& walker, const Pace& pace, float seconds, const GroundFinder& findGround);
  void Hang(float climb, float seconds);  // in the air
  void Forget() { isPlanted = false; }    // where its feet stood in the world

  float Phase() const { return phase; }  // the first foot lands at 0
  float Duty() const { return duty; }    // the share of a cycle for which a foot stands
  float Haste() const { return haste; }  // from 0 at a crawl to 1 at a full run

 private:
  float phase = 0, duty = 0, haste = 0, cadence = 1;
  bool isPlanted = false;

  void SetPace(const Pace& pace);
  bool IsAtEase(const Foot& foot) const;
  void Plant(Foot& foot, const Pose& walker, Vector3 place, const GroundFinder& findGround) const;
  void SeekFooting(Foot& foot, const Pose& walker, const GroundFinder& findGround) const;
  void Swing(Foot& foot, float share, Vector3 goal, float groundHeight) const;
};

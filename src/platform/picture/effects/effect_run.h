// An effect that plays. It notes only when and where each particle was born: all else follows from the age.
#pragma once
#include "picture/effects/effect_book.h"
#include "picture/effects/quads.h"
#include "picture/particles.h"

class EffectRun {
 public:
  struct Birth {
    float time, life;
    int lot;       // from which all its chances follow
    int system;    // among those of the effect
    bool isLoose;  // stays in the world, whatever its system does
    Pose pose;
    vec4 tint;
    float scale, sizeFactor, speedFactor;
    bool hasLanded = false;
  };
  struct PathPoint {
    float time;
    Vector3 place;
  };

  void Reset(const EffectFacts* facts);  // keeps its memory
  void Start(const Pose& where, const EffectStyle& how);
  void Advance(const Pose& where, const EffectStyle& how);  // to the game's time
  void Drift();                                             // the same, for one that has no object to follow
  void Emit(const Pose& where, const EffectStyle& how);
  void Stop();
  void Clear();
  bool IsOver() const;
  bool TakeLanding();
  void AddQuads(EffectQuads& quads) const;

  const EffectRecipe* recipe = nullptr;
  ParticleSpace space = ParticleSpace::AsAuthored;
  bool hasMover = true;  // without one, the recipe's `travel` stands in for it
  Pose pose;
  EffectStyle style;
  float time = 0;  // its own, which runs by its tempo
  float startedAt = 0, stoppedAt = 0;
  int seed = 0;

  bool IsStopped() const { return time >= stoppedAt; }
  vec4 TintOf(const ParticleSystem& system) const;
  vec4 ColorOf(const ParticleSystem& system, float share) const;  // of its life, before the tint
  Vector3 PlaceAt(float when) const;                              // on the way that it came

 private:
  std::vector<Birth> births;
  std::vector<PathPoint> path;
  std::vector<float> owed;  // for each system: the part of a particle that is due
  float clock = 0;          // the game's time when it last advanced
  float endsAt = 0;         // of all but particles
  int born = 0;

  bool IsWanted(const ParticleSystem& system) const;
  Pose Turned(const ParticleSystem& system, const Pose& where) const;
  void Bear(int system, float when, const Pose& where);
  void Stream(int system, float before, const Pose& poseBefore);
  void NotePath();
};

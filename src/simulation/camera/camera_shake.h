// Blasts, bumps, hits and the robot's own shots, summed up as one turn and one shift of the view.
#pragma once
#include <vector>

#include "base/space.h"

struct CameraRecoil;

// Something that shakes the view: by its curves, else as a wave about its axis, else at random.
struct Jolt {
  Vector3 position{};
  float power = 0;
  bool showDirtScreen = false;
  float fixedDistance = -1;  // above 0, it counts as that far away wherever it is
  bool isWave = false;
  const CameraRecoil* curves = nullptr;
  Vector3 axis = Forward;
};

class CameraShake {
 public:
  // How the view is taken in this frame.
  struct Situation {
    Vector3 place{};  // of the robot
    float fieldOfView = 60, usualFieldOfView = 60;
    float recoilFactor = 1;
    float turboBuzz = 0, hoverBuzz = 0;  // degrees of roll
  };

  bool Add(const Jolt& jolt, Vector3 feltAt);  // false where it is too weak or too far to show
  void AddShot(const CameraRecoil* recoil, bool isAiming);
  void Flinch(float mostDegrees);
  void Advance(const Situation& situation, float seconds);

  Rotation turn;
  Vector3 shift;  // in the camera's axes
  Vector3 pan;    // in place of that, for guns without curves of their own

 private:
  struct Effect {
    Jolt jolt;
    float startTime;
    int frame;
    float phase = 0;
  };
  struct GunShot {
    const CameraRecoil* recoil;
    float timeShot;
    int frameShot;
    bool aiming;
  };
  std::vector<Effect> explosionEffects;
  std::vector<GunShot> shots;
  Vector3 flinchAngles, flinchShown;
  Vector3 panGoal;
  float panAngle = 0, buzzTime = 0;

  Vector3 AdvanceEffect(Effect& effect, Vector3 place, float seconds);
  Vector3 AdvanceBuzz(const Situation& situation, float seconds);
  Vector3 AdvanceFlinch(float seconds);
  Rotation AdvanceShots(const Situation& situation, float seconds);
};

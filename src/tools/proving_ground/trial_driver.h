// Drives the car beside it along the paths from stop to stop, round and round, or lets a person do it.
#pragma once
#include "physics/paths.h"
#include "proving_ground/trial_car.h"

class TrialDriver : public Component {
  MEMBERS(TrialDriver);
  FIELD(bool, listensToKeys) = false;  // from the first key on, the car is the person's
  FIELD(std::vector<Vector3>, stops);
  FIELD(float, cruisingSpeed) = 16;  // any faster, and it runs wide in the bends

  int StopsReached() const { return stopsReached; }

 private:
  Ref<TrialCar> car;
  Path path;
  size_t nextCorner = 0;
  int stopsReached = 0;
  bool isTakenOver = false;
  float lastMovedAt = 0, reversesUntil = 0;

  void Created() override;
  void Update() override;
  void FindWay();
  TrialControls FollowWay();
  bool IsClosingIn() const;
};

// Lets the TrailRibbon beside it stream backward from a robot that stands in the garage, as if it drove.
#pragma once
#include "objects/component.h"

class Player;
class TrailRibbon;

class FakeTrail : public Component {
  MEMBERS(FakeTrail);

 private:
  Ref<Player> robot;
  Ref<TrailRibbon> trail;

  void FirstFrame() override;
  void Update() override;
};

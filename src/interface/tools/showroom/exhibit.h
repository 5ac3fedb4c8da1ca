// A robot to look at: the shapes of its parts on each other's anchors, standing on the ground. It can't
// drive.
#pragma once
#include "picture/visual.h"

class Exhibit : public Component {
  MEMBERS(Exhibit);
  FIELD(std::string, body) = "standard";
  FIELD(std::string, movement) = "standard_wheels";
  FIELD(std::string, arms);  // that hold its wheels: "human" or "alien"; none for what brings its own limbs
  FIELD(std::string, turret);
  FIELD(std::vector<std::string>, guns);
  FIELD(std::vector<std::string>, addons);
  FIELD(Coat, coat);

 private:
  void Created() override;
  void FirstFrame() override;
  void AddAddons(Visual& hull) const;
};

// How wide the camera sees: narrower through the sights
// and on a far killer, wider with speed, turbo and falls.
#pragma once
#include <optional>

class Player;

class FieldOfView {
 public:
  // Degrees for a screen of 16:9. A dead robot's view goes to the given width, where there is one.
  float Advance(const Player& robot, std::optional<float> whileDead, float seconds);
  void Settle(const Player& robot);  // the zoom is at once where it was heading

 private:
  float currentFOV = 60, turboFOVAdd = 0, fovFallingAdd = 0;

  void Zoom(const Player& robot, float seconds);
  float Widening(const Player& robot, float seconds);
};

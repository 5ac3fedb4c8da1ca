// What a match shows sooner or later and takes long to draw for
// the first time: the map from above, and the hull of each robot.
#pragma once
#include <set>

class Texture;

class LaterPictures {
 public:
  bool DrawNext();  // says whether there was one

 private:
  bool isGroundReady = false;
  std::set<const Texture*> drawn;
};

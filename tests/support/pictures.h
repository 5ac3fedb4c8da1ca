// Drawing in tests, and comparing what was drawn with the pictures in tests/references/.
#pragma once
#include <string>

#include "picture/snapshot.h"

// While it lives, every frame is drawn offscreen. Shaders are content, so it goes with a TestGame.
class TestDisplay {
 public:
  TestDisplay(int width, int height);
  ~TestDisplay();
  TestDisplay(const TestDisplay&) = delete;
};

class Ground;
Ground& LayGround(const std::string& map);  // to be seen and asked about, but not solid

// The share of pixels in which a colour differs by more than drivers do; 1 where the sizes differ.
float ShareThatDiffers(const Snapshot& a, const Snapshot& b);

// CHECK(DifferenceFromReference("buttons") < 0.01f) compares the screen
// with tests/references/buttons.png, and leaves it in the build's folder
// as pictures/buttons.png. With NEW_REFERENCES=1 it becomes the reference.
float DifferenceFromReference(const std::string& name);

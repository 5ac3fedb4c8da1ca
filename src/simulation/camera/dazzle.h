// The flash that blinds the person at this machine.
#pragma once

class Dazzle {
 public:
  static Dazzle& Current();
  void Flash(float seconds);
  void ClearFlash() { end = 0; }
  float Opacity() const;  // white all over until the last second

 private:
  float end = 0;
};

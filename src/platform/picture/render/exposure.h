// Automatic exposure: gets used to dark and bright views, as an eye
// does. It all happens on the card, so that nobody waits for it.
#pragma once
#include "picture/gl/objects.h"
#include "picture/grading.h"

class Exposure {
 public:
  // Gives a buffer that begins with the exposure for the next picture: the same as before where
  // there is no last one.
  GLuint AdaptedTo(GLuint lastPicture, float unadapted, const Grading& grading);

 private:
  static constexpr float AtFirst[] = {1, 1, 0};  // as Eye in exposure.comp
  GlBuffer eye = MakeBuffer(AtFirst, sizeof AtFirst);
  float sinceLook = INFINITY;
};

/*
 * Keeps only the moment the flash ends, so a new flash replaces it, even by ending sooner.
 */
#include "camera/dazzle.h"

#include "base/clock.h"
#include "base/easing.h"
#include "objects/per_game.h"

Dazzle& Dazzle::Current() {
  return PerGame<Dazzle>();
}

void Dazzle::Flash(float seconds) {
  end = Clock::Now() + seconds;
}

float Dazzle::Opacity() const {
  return Clamp01(end - Clock::Now());
}

// The colours and the air of one map, beside what its row of MapSettings says: that can change while a match
// runs, and this comes with the scene.
#pragma once
#include "base/curve.h"
#include "objects/component.h"

class SceneLUT : public Component {
 public:
  struct Fog {
    MEMBERS(Fog);
    FIELD(Gradient, fogGradient);  // from near to far
    FIELD(Color, fogStart);        // near and far; colours the gradient
    FIELD(Color, fogEnd);
    FIELD(float, fogColorStart) = 0;  // metres away
    FIELD(float, fogColorEnd) = 1000;
    FIELD(float, fogOverlayFactor) = 0;  // 0 tints the colour of the sky, 1 replaces it
  };
  MEMBERS(SceneLUT);
  static inline Ref<SceneLUT> Instance;  // of the map

  FIELD(std::optional<Fog>, fog);
  FIELD(bool, customFog) = false;  // the haze takes the colours of `fog`
  FIELD(float, fogDistanceMultiplier) = 1;
  FIELD(float, fogStartHeight) = 0;  // up to here the mist is thickest
  FIELD(float, fogEndHeight) = 100;  // and here it ends
  FIELD(float, heightFogMultiplier) = 1;

 private:
  void Created() override { Instance = *this; }
};

// How much work goes into a picture. All of it may change between any two frames.
#pragma once
#include "base/curve.h"
#include "base/enumeration.h"

ENUMERATION(QualityLevel, High, Medium, Low);

struct Quality {
  QualityLevel level = QualityLevel::High;  // chooses shaders
  float renderScale = 1;                    // of the world; the interface is always sharp
  float detailBias = 1;                     // above 1, fine shapes and ground reach farther
  bool DynamicShadows = true;               // whether robots cast any; else a dark spot stands in for each
  float shadowDistance = 60;                // up to which shadows are sharp, and moving things cast any
  int shadowPixels = 2048;                  // along a side of those shadows' picture
  int lampsAtOnce = 4;                      // that shine on one thing, 4 at most
  int textureHalvings = 0;                  // how often the pictures of surfaces, camos and ground are halved
  int slantSamples = 1;                     // above 1, ground stays sharp far ahead; 16 at most
  float terrainQuality = 250;               // of large maps' ground: more is coarser
  float detailDensity = 0.5f;               // of what grows on large maps: at 0, nothing does
  float detailDistance = 120;               // metres up to which it does
  float particleShare = 1;                  // of those that an effect would throw up
  float interfaceBias = 0;                  // below 0, pictures in the interface are sharper, and shimmer
  // Metres of ground that one tile may show, by metres from
  // the eye: where there is room for many, and usually.
  Curve vtSizeVsDistance{{{0, 3}, {12, 3}, {30, 12}, {80, 45}, {160, 100}, {300, 190}}};
  Curve vtSizeVsDistance256{{{0, 3}, {5, 3}, {16, 12}, {50, 45}, {110, 100}, {230, 190}}};

  static Quality Of(QualityLevel level);
  static Quality current;
};

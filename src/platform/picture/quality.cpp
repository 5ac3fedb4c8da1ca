#include "picture/quality.h"

Quality Quality::current;

Quality Quality::Of(QualityLevel level) {
  switch (level) {
    case QualityLevel::Low:
      return {.level = level,
              .renderScale = 0.625f,
              .detailBias = 0.4f,
              .shadowDistance = 36,
              .shadowPixels = 1024,
              .lampsAtOnce = 2,
              .terrainQuality = 450};
    case QualityLevel::Medium:
      return {level, 1, 0.7f, 48, 2048, 3, 0, 4};
    default:
      return {.slantSamples = 16};
  }
}

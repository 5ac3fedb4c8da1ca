/*
 * Holds the settings in force and turns a level into a full set of them; a case names just the
 * fields that differ from the struct's defaults, so a default changed there reaches the levels
 * that leave it out.
 */
#include "picture/quality.h"

Quality Quality::current;

Quality Quality::Of(QualityLevel level) {
  switch (level) {
    case QualityLevel::Low:
      return {.level = level,
              .renderScale = 0.625f,
              .detailBias = 0.3f,
              .DynamicShadows = false,
              .shadowDistance = 36,
              .shadowPixels = 1024,
              .lampsAtOnce = 2,
              .terrainQuality = 450,
              .detailDensity = 0,
              .detailDistance = 10};
    case QualityLevel::Medium:
      return {.level = level,
              .detailBias = 0.7f,
              .shadowDistance = 48,
              .lampsAtOnce = 3,
              .slantSamples = 4,
              .detailDensity = 0.25f,
              .detailDistance = 55};
    // High keeps the defaults, its level included, and raises only slantSamples.
    default:
      return {.slantSamples = 16};
  }
}

#include "picture/quality.h"

Quality Quality::current;

Quality Quality::Of(QualityLevel level) {
  switch (level) {
    case QualityLevel::Low:
      return {level, 0.625f, 0.4f, 36, 1024, 2};
    case QualityLevel::Medium:
      return {level, 1, 0.7f, 48, 2048, 3, 0, 4};
    default:
      return {.slantSamples = 16};
  }
}

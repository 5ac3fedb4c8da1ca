// How much the ground flickers while the eye glides over it: what of a pixel's brightness doesn't follow from
// the frames before and after. Finer frames, made smaller, show how little it could be.
#include <cstdio>

#include "benchmarks/benchmark.h"
#include "objects/scene.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "picture/quality.h"
#include "support/pictures.h"
#include "support/test_game.h"

namespace {
constexpr int Width = 640, Height = 360;

std::vector<float> Brightness(int fineness) {
  Display::Resize(Width * fineness, Height * fineness);
  Display::Cull();
  Display::Draw();
  const Snapshot seen = Display::Read();
  std::vector<float> bright(size_t(Width) * Height, 0);
  for (int y = 0; y < seen.height; y++)
    for (int x = 0; x < seen.width; x++) {
      const Snapshot::Pixel& pixel = seen.At(x, y);
      bright[size_t(y / fineness) * Width + x / fineness] +=
          float(pixel.r + pixel.g + pixel.b) / 3 / float(fineness * fineness);
    }
  return bright;
}

// In steps of brightness, of which there are 256: near the horizon, and near the eye.
Vector2 Flicker(Camera& camera, Vector3 from, int fineness) {
  constexpr int Frames = 6;
  constexpr float Stride = .07f;  // at 25 m/s there are worse things to see
  std::vector<std::vector<float>> frames;
  for (int i = 0; i < Frames; i++) {
    camera.Object().MoveTo({from + Forward * Stride * float(i), About(Right, 4)});
    frames.push_back(Brightness(fineness));
  }
  const auto meanIn = [&](int top, int bottom) {
    double sum = 0;
    for (int i = 1; i + 1 < Frames; i++)
      for (int at = top * Width; at < bottom * Width; at++)
        sum += std::fabs(frames[i][at] - (frames[i - 1][at] + frames[i + 1][at]) / 2);
    return float(sum / ((Frames - 2) * (bottom - top) * Width));
  };
  return {meanIn(Height / 2, Height * 5 / 8), meanIn(Height * 3 / 4, Height)};
}
}  // namespace

BENCHMARK(shimmer) {
  for (const char* map : {"NEWMARS", "NEWWINTER", "Needles", "Leviathan"}) {
    TestGame game;
    const TestDisplay display(Width, Height);
    Ground& ground = LayGround(map);
    ground.drawInstanced = ground.map->grid.size >= 1000;
    Camera& camera = Scenes::Active().Add("Camera").Add<Camera>();
    const Vector3 eye = ground.map->places.spawns[0].place + Up * 4;
    for (const QualityLevel level : {QualityLevel::Low, QualityLevel::High}) {
      Quality::current = Quality::Of(level);
      for (int i = 0; i < 60; i++) Brightness(1);  // until the tiles are there
      const Vector2 seen = Flicker(camera, eye, 1), least = Flicker(camera, eye, 3);
      std::printf("  %s, %s: far %.2f (of %.2f), near %.2f (of %.2f)\n", map,
                  std::string(NameOf(level)).c_str(), seen.x, least.x, seen.y, least.y);
    }
  }
}

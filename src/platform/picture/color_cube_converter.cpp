#include "picture/color_cube_converter.h"

#include "base/log.h"

// A fine strip is halved: pictures hold no more than a cube of 16 can tell apart.
std::shared_ptr<ColorCube> ColorCubeConverter::ConvertFromTexture2D(const Snapshot& strip) {
  constexpr int FineEdge = 32;
  const int height = strip.height, share = height == FineEdge ? 2 : 1;
  if (height < 2 || strip.width != height * height) {
    Log::Error("a strip for a colour cube is as many squares long as each is high, not ", strip.width, " x ",
               height);
    return nullptr;
  }
  const auto cube = std::make_shared<ColorCube>();
  cube->edge = height / share;
  for (int blue = 0; blue < cube->edge; blue++)
    for (int green = 0; green < cube->edge; green++)
      for (int red = 0; red < cube->edge; red++) {
        Vector3 sum;
        for (int part = 0; part < share * share; part++) {
          const int x = blue * share * height + red * share + part % share, y = green * share + part / share;
          const Snapshot::Pixel pixel = strip.At(x, height - 1 - y);
          sum += Vector3{float(pixel.r), float(pixel.g), float(pixel.b)};
        }
        cube->table.push_back(sum / (255.f * float(share * share)));
      }
  return cube;
}

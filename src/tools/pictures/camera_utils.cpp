/*
 * Draws cameras into textures of a chosen size, reads the pixels back and writes them to files. A
 * screenshot passes through Taken, LayOver when there is a second camera, FileFor and Save; a
 * texture goes straight to Save and is then opened on the device. Quality::current is shared with
 * other drawing, so its detail bias is changed only while the cameras draw.
 */
#include "pictures/camera_utils.h"

#include <ctime>
#include <filesystem>

#include "base/log.h"
#include "base/random.h"
#include "device/device.h"
#include "objects/game.h"
#include "picture/camera.h"
#include "picture/quality.h"

namespace {
const bool folderIsEntered =
    StartOption::Enter({"--screenshots", "FOLDER", "keeps there what developers take pictures of"});

Snapshot Taken(Camera& camera, int width, int height) {
  const std::shared_ptr<Texture> picture = Texture::Blank(width, height);
  camera.DrawTo(*picture);
  return Snapshot::Of(*picture);
}

// Mixes by the upper alpha in whole numbers: 100 below and 200 above with a share of 128 give (100
// * 127 + 200 * 128) / 255 = 150. The result is opaque, and pixels beyond the shorter picture are
// left alone.
void LayOver(const Snapshot& upper, Snapshot& lower) {
  const auto mixed = [](std::uint8_t below, std::uint8_t above, int share) {
    return std::uint8_t((below * (255 - share) + above * share) / 255);
  };
  for (size_t i = 0; i < std::min(upper.pixels.size(), lower.pixels.size()); i++) {
    Snapshot::Pixel& pixel = lower.pixels[i];
    const auto [r, g, b, share] = upper.pixels[i];
    pixel = {mixed(pixel.r, r, share), mixed(pixel.g, g, share), mixed(pixel.b, b, share), 255};
  }
}

bool Save(const Snapshot& picture, const std::string& file) {
  // A failure to make the folder isn't reported by itself, since writing the file then fails and
  // is logged. A bare file name has an empty parent, which is no reason to stop either.
  std::error_code ignored;
  std::filesystem::create_directories(std::filesystem::path(file).parent_path(), ignored);
  if (picture.Save(file)) return true;
  Log::Error("can't write the picture ", file);
  return false;
}

std::string FileFor(int width, int height) {
  const std::time_t now = std::time(nullptr);
  char time[32];
  std::strftime(time, sizeof time, "%Y-%m-%d_%H-%M-%S", std::localtime(&now));
  // The random number makes it unlikely that two pictures of one size, taken in the same second,
  // share a name.
  return Text(CameraUtils::screenshotFolder(), "/screen_", width, "x", height, "_", time,
              Chance().Whole(100, 1000), ".png");
}
}  // namespace

std::string CameraUtils::screenshotFolder() {
  const std::string& data = Game::Options().data;
  return Game::Options().Last("--screenshots").value_or(data.empty() ? "." : data + "/screenshots");
}

// The picture is returned even if its file can't be written.
Snapshot CameraUtils::TakeScreenshot(Camera& camera, int width, int height, Camera* additionalCamera) {
  constexpr float Finest = 1000;
  const float usual = std::exchange(Quality::current.detailBias, Finest);
  Snapshot picture = Taken(camera, width, height);
  // The first camera's alpha is dropped, but the second's has to stay, as LayOver takes it for the
  // share.
  for (Snapshot::Pixel& pixel : picture.pixels) pixel.a = 255;
  if (additionalCamera) LayOver(Taken(*additionalCamera, width, height), picture);
  Quality::current.detailBias = usual;

  if (const std::string file = FileFor(width, height); Save(picture, file))
    Log::Info("Took screenshot to: ", file);
  return picture;
}

bool CameraUtils::SaveTextureToFile(const Texture& texture, const std::string& file) {
  if (!Save(Snapshot::Of(texture), file)) return false;
  Log::Info("Saved texture to: ", file);
  return Device::OpenFile(file);
}

/*
 * Builds the paths that pictures are saved under, creating the folder on the way, and keeps a
 * screen of 80 by 45 pixels that grows to 960 by 540 just for a picture.
 */
#include "sheets/sheet.h"

#include <cstdlib>
#include <filesystem>

#include "base/text.h"
#include "picture/display.h"
#include "support/test_game.h"
#include "widgets/canvas.h"

static constexpr int Width = 960, Height = 540, Shrunk = 12;

std::string SheetFile(std::string_view name) {
  const char* wanted = std::getenv("PICTURES");
  const std::string folder = wanted ? wanted : BuiltPath("pictures");
  std::filesystem::create_directories(folder);
  return Text(folder, "/", name);
}

SheetScreen::SheetScreen() : TestDisplay(Width / Shrunk, Height / Shrunk) {}

void SheetScreen::Take(const std::string& file) {
  Display::Resize(Width, Height);
  // Laid out and culled anew because the size has changed, without letting game time pass.
  Canvas::LayOutAll();
  Display::Cull();
  Display::Draw();
  Display::SavePicture(file);
  Display::Resize(Width / Shrunk, Height / Shrunk);
}

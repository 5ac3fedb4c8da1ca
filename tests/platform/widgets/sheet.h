// For tests of widgets: the game's theme and kit on a screen where one unit is one pixel.
#pragma once
#include <doctest/doctest.h>

#include "device/device.h"
#include "objects/component_entry.h"
#include "picture/display.h"
#include "support/screen.h"
#include "support/test_game.h"
#include "widgets/label.h"

struct Sheet : TestGame {
  Sheet() { Display::Resize(1920, 1080); }
  ~Sheet() {
    Device::kind = DeviceKind::Desktop;
    Display::Resize(1280, 720);
  }

  void Show(const std::string& children) {
    Put("scenes/Sheet",
        R"({"objects": [{"name": "Sheet", "from": "kit/Screen", "children": [)" + children + "]}]}");
    Load("Sheet");
    Run(frameTime);
  }
};

// Left, bottom, width and height in pixels.
inline std::string BoxAt(std::string_view path) {
  const Rectangle box = PanelAt(path).OnScreen();
  return Text(std::lround(box.low.x), " ", std::lround(box.low.y), " ", std::lround(box.Size().x), "x",
              std::lround(box.Size().y));
}

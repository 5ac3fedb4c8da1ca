// The game's own program, as a person starts it.
#include <doctest/doctest.h>

#include <cstdlib>

#include "base/files.h"
#include "base/store.h"
#include "base/text.h"
#include "core/ui_settings.h"
#include "support/temporary_folder.h"
#include "support/test_game.h"

TEST_CASE("--set keeps a setting or says what is wrong, and --catalogue prints and ends") {
  const TemporaryFolder folder;
  const std::string data = folder.path, output = data + "/output";
  // The data path and the catalogue option go into each run, and both output streams go to one
  // file. The shell empties that file at each start, so printed() sees the latest run alone.
  const auto play = [&](const std::string& options) {
    return std::system(Text("'", BuiltPath("game"), "' --content '", BuiltPath("content.pack"), "' --data '",
                            data, "' --catalogue ", options, " >'", output, "' 2>&1")
                           .c_str());
  };
  const auto printed = [&](const std::string& text) {
    return ReadFile(output)->find(text) != std::string::npos;
  };

  CHECK(play("--set graphics=low --set FOV=75") == 0);
  CHECK(printed("Workhorse                  both            free            owned"));
  CHECK(play("--set GRAPHICS=ultra") != 0);
  CHECK(printed("High; Medium; Low"));

  // The program has ended by now, so these values come from what it kept. Low is 2, the third of
  // High, Medium and Low counted from 0; the refused run left it alone.
  TestGame game;
  OpenStores(data);
  CHECK(UISettings::Current().graphics == 2);
  CHECK(UISettings::Current().fov == 75);
}

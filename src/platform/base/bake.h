// Turns the folder of authored files into one pack. A file that is broken stops the bake and says where.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "base/pack.h"

// Bakers throw it, also from within their jobs.
struct BakeError {
  std::string file;
  int line;  // from 1
  std::string text;
};

struct BakeSource {
  std::string file, name, text;  // "content/sounds/guns.sound", "sounds/guns"
};

// A piece of work whose result is kept. It is done anew only when its ingredients or its code have changed.
struct BakeJob {
  std::string ingredients;                 // all that the result depends on, such as the text of a recipe
  std::vector<std::string> code;           // files or folders below src/ that make it
  std::function<void(Pack& result)> make;  // runs beside other jobs
};

// Makes what isn't JSON: shapes, sounds, maps. It gets all files with its endings at once, since they may
// name each other. Entered where it is written:  static const bool soundsAreEntered =
// Baker::Enter({{".sound"}, Plan});
struct Baker {
  std::vector<std::string> endings;
  std::vector<BakeJob> (*plan)(const std::vector<BakeSource>& sources);

  static bool Enter(Baker baker);
  // For a kind of file that goes into the pack as it is, under its name and ending.
  static bool EnterVerbatim(std::vector<std::string> endings);
  // For what rests on all other content, which is open by then. Its jobs run one
  // after the other on the main thread, so they may set up objects of the game.
  static bool EnterLast(std::vector<BakeJob> (*plan)());
};

struct Baked {
  Pack pack;
  std::vector<BakeError> errors;
  std::string digest;  // the same for as long as the pack would be
};

// The game's code is expected in src/ beside the content's folder.
Baked BakeFolder(const std::string& folder, const std::string& cacheFolder);

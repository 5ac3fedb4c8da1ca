// Newer tuning from the backend. Values go from shipped to cached,
// where those are newer, to received, unless those are older.
#pragma once
#include <string>

#include "base/event.h"

class TuningDownload {
 public:
  // What is cached holds at once; the backend's values follow with its answer, and are cached.
  static void DownloadAllScriptables();
  // One record, whatever its age, and for this run only: for trying values out in a running match.
  static void DownloadFromServer(const std::string& name, float delay = 0);

  static inline Event<> valuesChanged;
};

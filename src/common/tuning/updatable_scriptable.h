// The base of tuning records: shipped as content, and replaced by the backend while the game runs. Read their
// fields where they are needed; lists in them may move between frames.
#pragma once
#include <cstdint>

#include "base/members.h"

class JsonNotes;

// A record whose values can be wrong together has a Check(JsonNotes&), for content and backend alike.
struct UpdatableScriptable {
  MEMBERS(UpdatableScriptable);
  FIELD(std::int64_t, timeLastUpdated) = 0;  // of the shipped values; older ones from the backend don't count
};

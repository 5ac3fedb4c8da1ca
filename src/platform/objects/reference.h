// Fields that refer to an object or component. In content
// they hold the path to it: "Turret/Barrel", "..", ".".
#pragma once
#include "base/json.h"
#include "base/text.h"
#include "objects/scene_object.h"

// While it lives, paths start from this object. Without one, they are only checked for being texts.
class PathsFrom {
 public:
  explicit PathsFrom(SceneObject& object) : outer(std::exchange(start, &object)) {}
  ~PathsFrom() { start = outer; }
  PathsFrom(const PathsFrom&) = delete;
  static SceneObject* Start() { return start; }

  // A template that is checked alone may refer to what will stand around it.
  struct MayLeave {
    MayLeave() { mayLeave = true; }
    ~MayLeave() { mayLeave = false; }
  };
  static bool IsExcused(std::string_view path) {
    return mayLeave && (path.starts_with('/') || path.starts_with(".."));
  }

 private:
  static inline bool mayLeave = false;
  static inline SceneObject* start = nullptr;
  SceneObject* outer;
};

template <class T>
void ReadJson(const Json& json, Ref<T>& reference, JsonNotes& notes) {
  if (json.IsNull()) {
    reference = nullptr;
    return;
  }
  std::string path;
  ReadJson(json, path, notes);
  if (!PathsFrom::Start()) return;
  SceneObject* object = PathsFrom::Start()->At(path);
  if constexpr (std::is_same_v<T, SceneObject>) {
    reference = object;
  } else {
    reference = object ? object->Find<T>() : nullptr;
  }
  if (!reference && !PathsFrom::IsExcused(path))
    notes.Add(Text("finds nothing of its kind at \"", path, "\""));
}

// What an object refers to is no value to keep.
template <class T>
Json WriteJson(const Ref<T>&) {
  return nullptr;
}

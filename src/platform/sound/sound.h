// A baked sound with its variants. A field holds one as Asset<Sound>; in content that is its name.
#pragma once
#include <span>

#include "objects/template.h"

class Sound {
 public:
  static Asset<Sound> Named(const std::string& name) { return Assets::Find<Sound>(name); }  // none if unknown
  static std::vector<std::string> Names();                                                  // of all, sorted
  static Asset<Sound> Load(const std::string& name);

  std::string name;
  int channels = 1;    // stereo sounds grow quiet with distance, but come from no direction
  bool loops = false;  // made to be repeated without a joint
  float level = 1;     // its loudness as a factor
  std::vector<std::span<const std::int16_t>> variants;

  float Seconds(int variant = 0) const;
  int NextVariant() const;  // by chance, and never the same twice in a row

 private:
  mutable int lastVariant = 0;
};

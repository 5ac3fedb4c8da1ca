// A recipe is lines of `operation [word...] [key=value...]`, blocks in { }, and # comments.
#pragma once
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "picture/recipes/maths.h"

struct RecipeOperation;

struct RecipeLine {
  std::string operation;
  std::vector<std::string> words;  // names and flags, in the order in which they were written
  std::vector<std::pair<std::string, std::string>> values;
  std::vector<RecipeLine> body;
  std::shared_ptr<const std::string> file;
  int line = 0;
  int seed = 0;  // of its noise, in a map
  const RecipeOperation* known =
      nullptr;  // its entry in the table of operations, which holds the default values

  const std::string& Name() const;  // the first word
  bool Is(const char* flag) const;
  bool Gives(const char* key) const { return Find(key) != nullptr; }
  bool Takes(const char* key) const;  // whether its operation has such a key
  const std::string* Find(const char* key) const;

  // The value of a key; else `otherwise`; else the default of the table.
  std::string Text(const char* key) const;
  float Number(const char* key) const;
  float Number(const char* key, float otherwise) const { return Gives(key) ? Number(key) : otherwise; }
  int Whole(const char* key) const { return int(Number(key)); }
  vec2 Pair(const char* key) const;  // a single number stands for both
  vec2 Pair(const char* key, vec2 otherwise) const { return Gives(key) ? Pair(key) : otherwise; }
  vec3 Triple(const char* key) const;  // a single number stands for all three
  std::vector<float> List(const char* key) const;
  std::vector<vec2> Points(const char* key) const;        // x,z;x,z;...
  std::vector<std::string> Names(const char* key) const;  // a,b,...
  int OneOf(const char* key, const std::vector<std::string>& choices) const;

  void Set(const std::string& key, const std::string& value);
  std::string AsText() const;       // with its body, in one form whatever the blanks
  std::string Ingredients() const;  // the same with the default values that hold for it
  [[noreturn]] void Fail(const std::string& message) const;  // throws BakeError
};

// Checks each operation, key and flag against the table. Throws BakeError with file, line and word.
std::vector<RecipeLine> ReadRecipeLines(const std::string& file, std::string_view text);
std::string TextOf(const std::vector<RecipeLine>& recipe);

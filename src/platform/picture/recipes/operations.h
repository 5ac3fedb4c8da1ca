// The recipe language in one table: which operations stand where, what they take, and the values that hold
// when nothing is written. The reader checks recipes against it, and the code takes its default values from
// it. docs/recipes.md says what they mean.
#pragma once
#include <span>
#include <string>

struct RecipeLine;

struct RecipeOperation {
  const char* place;       // "file", or the kind of block in which it stands
  const char* name;        // empty for what every operation of the place takes besides its own
  const char* parameters;  // `key=default`, `key=` without one, `flag`; NAME: the first word is free

  static std::span<const RecipeOperation> All();
  bool Takes(const std::string& word, bool isKey) const;
  std::string Default(const char* key) const;
  std::string AllParameters() const;
};

// Fails with the first word that the table does not know, here or in the statement's body.
void CheckOperations(RecipeLine& statement, const char* place);

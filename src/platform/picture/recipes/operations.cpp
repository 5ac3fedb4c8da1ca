/*
 * Checks statements against the table of operations and ties each to its entry through `known`,
 * from which default values are taken later. What an operation takes is its own parameters plus
 * those of the nameless entry for the same place.
 */
#include "picture/recipes/operations.h"

#include <cstring>
#include <stdexcept>

#include "picture/recipes/statement.h"

// The nameless entry of a place, or null. They are gathered once, at the first call.
static const RecipeOperation* CommonOf(const char* place) {
  static const std::vector<const RecipeOperation*> common = [] {
    std::vector<const RecipeOperation*> found;
    for (auto& entry : RecipeOperation::All())
      if (!*entry.name) found.push_back(&entry);
    return found;
  }();
  for (auto entry : common)
    if (!std::strcmp(entry->place, place)) return entry;
  return nullptr;
}

std::string RecipeOperation::AllParameters() const {
  const RecipeOperation* all = CommonOf(place);
  return std::string(parameters) + " " + (all ? all->parameters : "");
}

// What stands behind a parameter's name: "=1,1,1 ..." for a
// key, " ..." for a flag; null when it is not in the list.
static const char* FindParameter(const char* parameters, const std::string& word, bool isKey) {
  // A match inside a longer word doesn't count: for "size" in "gridsize=2 size=4" the search goes
  // on to the second.
  for (const char* place = parameters; (place = std::strstr(place, word.c_str())); place++) {
    const char after = place[word.size()];
    if ((place == parameters || place[-1] == ' ') && (isKey ? after == '=' : after == ' ' || !after))
      return place + word.size();
  }
  return nullptr;
}

bool RecipeOperation::Takes(const std::string& word, bool isKey) const {
  const RecipeOperation* all = CommonOf(place);
  return FindParameter(parameters, word, isKey) || (all && FindParameter(all->parameters, word, isKey));
}

std::string RecipeOperation::Default(const char* key) const {
  // The operation's own entry comes first, so its default wins over the shared one. `key=` gives
  // an empty text.
  for (auto entry : {this, CommonOf(place)})
    if (entry)
      if (auto rest = FindParameter(entry->parameters, key, true))
        return std::string(rest + 1, std::strcspn(rest + 1, " "));
  // Here the code asked for a key that the table lacks, which no recipe can cause, so it is no
  // BakeError.
  throw std::logic_error(std::string("the table of operations has no ") + key + " for " + name);
}

// The kind of block that an operation opens; null when it opens none.
static const char* Inside(const RecipeLine& statement, const char* place) {
  static const char* const blocks[][2] = {{"def", "shape"},     {"surface", "surface"}, {"sprite", "sprite"},
                                          {"effect", "effect"}, {"group", "file"},      {"camo", "camo"}};
  // Whatever opens a block within a shape, the block is read as a shape again.
  if (!std::strcmp(place, "shape")) return place;
  if (!std::strcmp(place, "file"))
    for (auto& [name, inside] : blocks)
      if (statement.operation == name) return inside;
  return nullptr;
}

void CheckOperations(RecipeLine& statement, const char* place) {
  // One name may stand in several places with different parameters, so both must match.
  for (auto& entry : RecipeOperation::All())
    if (statement.operation == entry.name && !std::strcmp(entry.place, place)) statement.known = &entry;
  if (!statement.known) statement.Fail(std::string("unknown operation in a ") + place);
  const bool named = FindParameter(statement.known->parameters, "NAME", false);
  for (size_t i = 0; i < statement.words.size(); i++)
    if (!(named && i == 0) && !statement.known->Takes(statement.words[i], false))
      statement.Fail("unknown word '" + statement.words[i] + "'");
  for (auto& [key, value] : statement.values)
    if (!statement.known->Takes(key, true)) statement.Fail("unknown key '" + key + "'");
  const char* inside = Inside(statement, place);
  // From here on a null `inside` means an empty body, so null never reaches strcmp in the calls
  // below.
  if (!inside && !statement.body.empty()) statement.Fail("takes no block");
  for (auto& inner : statement.body) CheckOperations(inner, inside);
}

// All recipes of the game's look, by name.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "base/bake.h"
#include "picture/recipes/statement.h"

class RecipeBook {
 public:
  // A file in maps/ is one map; all others add to the common stock. Throws BakeError.
  explicit RecipeBook(const std::vector<BakeSource>& sources);

  const std::vector<RecipeLine>& All(const std::string& operation) const;  // in the order of the files
  // Fails at the caller's line where there is none.
  const RecipeLine& Find(const RecipeLine& caller, const std::string& operation,
                         const std::string& name) const;
  std::vector<const RecipeLine*> WithAllItUses(const RecipeLine& shape) const;

  std::map<std::string, std::vector<RecipeLine>> maps;

 private:
  std::map<std::string, std::vector<RecipeLine>> stock;
  std::map<std::string, size_t> indices;  // by operation and name

  void AddToStock(RecipeLine line);
  void CheckMap(const std::vector<RecipeLine>& map) const;
  void CheckZones(const std::vector<RecipeLine>& body) const;
  void AddUsed(const std::vector<RecipeLine>& body, std::vector<const RecipeLine*>& used, int depth) const;
};

/*
 * Reads recipe text into nested statements, hands out their values and turns them back into text.
 * ReadRecipeLines builds the tree, then has CheckOperations set each statement's `known`. The
 * getters need that, because a key that isn't written falls back to the table's default. Number,
 * Pair, Triple and Points all parse through List.
 */
#include "picture/recipes/statement.h"

#include <charconv>
#include <sstream>

#include "base/bake.h"
#include "base/text.h"
#include "picture/recipes/operations.h"

const std::string& RecipeLine::Name() const {
  if (words.empty()) Fail("needs a name");
  return words[0];
}

bool RecipeLine::Is(const char* flag) const {
  for (auto& word : words)
    if (word == flag) return true;
  return false;
}

// Whether the operation may have the key, not whether this line gives it.
bool RecipeLine::Takes(const char* key) const {
  return known->Takes(key, true);
}

// Points into `values`, so it may dangle once Set has added a key.
const std::string* RecipeLine::Find(const char* key) const {
  for (auto& [name, value] : values)
    if (name == key) return &value;
  return nullptr;
}

std::string RecipeLine::Text(const char* key) const {
  if (auto value = Find(key)) return *value;
  return known->Default(key);
}

std::vector<float> RecipeLine::List(const char* key) const {
  const std::string text = Text(key);
  std::vector<float> list;
  for (const char* place = text.c_str(); *place;) {
    // from_chars ignores the locale, so a point is the decimal sign everywhere. It also accepts
    // inf and nan, which the check below turns down.
    const auto [end, error] = std::from_chars(place, text.c_str() + text.size(), list.emplace_back());
    if (error != std::errc() || !std::isfinite(list.back()))
      Fail("'" + std::string(place) + "' in " + key + "=" + text + " is not a number");
    // Commas and semicolons count alike: "1,2;3" gives 1, 2, 3. Of "3m" the m stays and fails in
    // the next round.
    for (place = end; *place == ',' || *place == ';';) place++;
  }
  return list;
}

float RecipeLine::Number(const char* key) const {
  auto list = List(key);
  return list.empty() ? 0 : list[0];
}

// A single number stands for both, and an empty value for zeros.
vec2 RecipeLine::Pair(const char* key) const {
  auto list = List(key);
  return list.empty() ? vec2(0) : list.size() < 2 ? vec2(list[0]) : vec2(list[0], list[1]);
}

// With fewer than three numbers the first fills all: 2 gives (2, 2, 2).
vec3 RecipeLine::Triple(const char* key) const {
  auto list = List(key);
  return list.empty() ? vec3(0) : list.size() < 3 ? vec3(list[0]) : vec3(list[0], list[1], list[2]);
}

std::vector<vec2> RecipeLine::Points(const char* key) const {
  auto list = List(key);
  if (list.size() % 2) Fail(std::string(key) + " needs pairs: x,y;x,y;...");
  std::vector<vec2> points;
  for (size_t i = 0; i < list.size(); i += 2) points.push_back({list[i], list[i + 1]});
  return points;
}

std::vector<std::string> RecipeLine::Names(const char* key) const {
  std::vector<std::string> names;
  std::istringstream text(Text(key));
  for (std::string name; std::getline(text, name, ',');) names.push_back(name);
  return names;
}

// Gives the position in `choices`, so their order must match what the caller makes of the number.
// A default is checked too.
int RecipeLine::OneOf(const char* key, const std::vector<std::string>& choices) const {
  const auto found = std::ranges::find(choices, Text(key));
  if (found == choices.end()) Fail(key + ("=" + Text(key)) + " is none of: " + Join(choices, " "));
  return static_cast<int>(found - choices.begin());
}

// Replaces in place, which keeps the order of keys, and so the text.
void RecipeLine::Set(const std::string& key, const std::string& value) {
  for (auto& [name, old] : values)
    if (name == key) {
      old = value;
      return;
    }
  values.push_back({key, value});
}

// Holds just what was written or set: no defaults, file, line or seed. ReadRecipeLines can read it
// again.
std::string RecipeLine::AsText() const {
  std::string text = operation;
  for (auto& word : words) text += " " + word;
  for (auto& [key, value] : values) text += " " + key + "=" + value;
  return text + (body.empty() ? "\n" : " {\n" + TextOf(body) + "}\n");
}

std::string TextOf(const std::vector<RecipeLine>& recipe) {
  std::string text;
  for (const RecipeLine& line : recipe) text += line.AsText();
  return text;
}

static void AddOperations(const RecipeLine& line, std::vector<const RecipeOperation*>& used) {
  if (!std::ranges::count(used, line.known)) used.push_back(line.known);
  for (const RecipeLine& inner : line.body) AddOperations(inner, used);
}

// Adds the parameters of each operation used, once, so that a default changed in the table changes
// the ingredients though the recipe stays the same.
std::string RecipeLine::Ingredients() const {
  std::vector<const RecipeOperation*> used;
  AddOperations(*this, used);
  std::string text = AsText();
  for (const RecipeOperation* one : used) text += one->AllParameters() + "\n";
  return text;
}

void RecipeLine::Fail(const std::string& message) const {
  throw BakeError{*file, line, operation + ": " + message};
}

// Splits one line; true when it opens a block. `closed` counts the blocks that it closes.
static bool SplitLine(const std::string& text, RecipeLine& statement, int& closed) {
  // Braces count only with space around them: "rock{" is a single word.
  std::istringstream words(text.substr(0, text.find('#')));
  bool opens = false;
  for (std::string word; words >> word;) {
    // The first = divides, so a value may contain more of them.
    const auto equals = word.find('=');
    if (word == "{")
      opens = true;
    else if (word == "}")
      closed++;
    else if (statement.operation.empty())
      statement.operation = word;
    else if (equals == std::string::npos)
      statement.words.push_back(word);
    else
      statement.values.push_back({word.substr(0, equals), word.substr(equals + 1)});
  }
  return opens;
}

std::vector<RecipeLine> ReadRecipeLines(const std::string& path, std::string_view text) {
  const auto file = std::make_shared<const std::string>(path);
  std::vector<RecipeLine> recipe;
  std::vector<std::vector<RecipeLine>*> open{&recipe};
  int number = 0;
  for (const std::string& written : Split(text, "\n")) {
    RecipeLine statement;
    statement.file = file;
    statement.line = ++number;
    int closed = 0;
    const bool opens = SplitLine(written, statement, closed);
    // Closes blocks before the line's statement is added, so that what follows a } lands outside
    // the block.
    while (closed--) {
      if (open.size() < 2) throw BakeError{path, number, "one } too many"};
      open.pop_back();
    }
    if (statement.operation.empty()) continue;
    open.back()->push_back(std::move(statement));
    // The pointer stays good: while this block is open nothing is added to the list that holds its
    // statement, so that list can't move.
    if (opens) open.push_back(&open.back()->back().body);
  }
  // The last statement of the list below the top is the one whose block is still open, so the
  // error names its line.
  if (open.size() > 1) open[open.size() - 2]->back().Fail("its } is missing");
  // Waits for the whole tree, since a block's kind follows from what stands around it.
  for (auto& statement : recipe) CheckOperations(statement, "file");
  return recipe;
}

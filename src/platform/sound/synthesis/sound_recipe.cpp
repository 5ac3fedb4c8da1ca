#include "sound/synthesis/sound_recipe.h"

#include "base/text.h"
#include "sound/synthesis/operations.h"

namespace {
using Words = std::vector<std::string>;

[[noreturn]] void Refuse(const auto&... why) {
  throw std::runtime_error(Text(why...));
}

// A # within a word is a sharp, no comment.
Words WordsOf(std::string_view line) {
  Words words;
  bool isInWord = false, isQuoted = false;
  for (const char letter : line) {
    if (!isQuoted && std::isspace(static_cast<unsigned char>(letter))) {
      isInWord = false;
      continue;
    }
    if (!isInWord && letter == '#') break;
    if (!std::exchange(isInWord, true)) words.emplace_back();
    if (letter == '"')
      isQuoted = !isQuoted;
    else
      words.back() += letter;
  }
  if (isQuoted) Refuse("a quote is not closed");
  return words;
}

std::uint64_t SeedOf(std::string_view name) {
  std::uint64_t seed = 14695981039346656037ull;
  for (const unsigned char letter : name) seed = (seed ^ letter) * 1099511628211ull;
  return seed;
}

const SoundOperation& OperationNamed(const std::string& name) {
  for (const auto list : {SoundSources(), SoundTreatments()})
    if (const auto found = std::ranges::find(list, name, &SoundOperation::name); found != list.end())
      return *found;
  Refuse("no such operation: ", name);
}

// Each is given by its place or as name=value.
std::map<std::string, SoundArgument> ArgumentsOf(const SoundOperation& operation, const Words& words) {
  const auto& parameters = operation.parameters;
  std::map<std::string, SoundArgument> arguments;
  for (size_t i = 1; i < words.size(); i++) {
    const std::string& word = words[i];
    const auto named =
        std::ranges::find_if(parameters, [&](const auto& one) { return word.starts_with(one.name + "="); });
    const bool isNamed = named != parameters.end();
    const auto* parameter = isNamed ? &*named : i <= parameters.size() ? &parameters[i - 1] : nullptr;
    if (!parameter || arguments.contains(parameter->name))
      Refuse(operation.name, " cannot take \"", word, "\"");
    arguments[parameter->name].text = word.substr(isNamed ? parameter->name.size() + 1 : 0);
  }
  for (const auto& [name, standard, isText] : parameters) {
    if (!arguments.contains(name)) {
      if (!standard) Refuse(operation.name, " needs ", name);
      arguments[name].text = standard;
    }
    if (!isText) arguments[name].value = SoundValue(arguments[name].text);
  }
  return arguments;
}

class SoundRecipeReader {
 public:
  std::vector<std::shared_ptr<SoundRecipe>> recipes;

  void Read(const BakeSource& source) try {
    file = source.file;
    line = 0;
    recipe = nullptr;
    for (const std::string& text : Split(source.text, "\n")) {
      line++;
      words = WordsOf(text);
      if (!words.empty()) ReadLine();
    }
  } catch (const std::runtime_error& error) {
    throw BakeError{file, line, error.what()};
  }

 private:
  std::string file;
  int line = 0;
  Words words;
  SoundRecipe* recipe = nullptr;
  SoundLayer* layer = nullptr;

  const std::string& Word(size_t place) const {
    if (place >= words.size()) Refuse(words[0], " needs more");
    return words[place];
  }
  template <class Number>
  Number Within(Number low, Number high) const {
    const std::optional<Number> number = NumberIn<Number>(Word(1));
    if (!number || *number < low || *number > high)
      Refuse(words[0], " wants a number from ", low, " to ", high);
    return *number;
  }
  std::shared_ptr<SoundRecipe> Find(const std::string& name) const {
    const auto found = std::ranges::find(recipes, name, &SoundRecipe::name);
    return found == recipes.end() ? nullptr : *found;
  }

  void ReadLine() {
    const std::string& first = words[0];
    if (first == "sound" || first == "instrument")
      BeginRecipe();
    else if (!recipe)
      Refuse("a file starts with: sound NAME");
    else if (first == "variants")
      recipe->variants = Within(1, 32);
    else if (first == "length" || first == "loop")
      SetLength();
    else if (first == "loudness")
      recipe->loudness = Within(-80.f, 0.f);
    else if (first == "note")
      recipe->note = NoteFrequency(Word(1));
    else if (first == "stereo")
      recipe->isStereo = true;
    else if (first == "without")
      DropLayer();
    else if (first == "layer")
      BeginLayer();
    else if (first == "mix")
      layer = &recipe->mix;
    else
      AddStep();
    recipe->words += Join(words, "\t") + "\n";
  }

  void BeginRecipe() {
    const std::string& name = Word(1);
    if (name.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789_") != name.npos)
      Refuse("a name has small letters, digits and _ only");
    if (Find(name)) Refuse("there is a second ", name);
    SoundRecipe begun;
    begun.mix.seed = SeedOf(name + "/mix");
    if (words.size() > 2) {
      if (words[2] != "from" || !Find(Word(3))) Refuse("from which sound? ", Word(3), " is not above");
      begun = *Find(words[3]);
    }
    begun.name = name;
    begun.file = file;
    begun.line = line;
    begun.isInstrument = words[0] == "instrument";
    recipe = recipes.emplace_back(std::make_shared<SoundRecipe>(std::move(begun))).get();
    layer = nullptr;
  }

  void SetLength() {
    recipe->length = Within(0.01f, 300.f);
    recipe->loops = words[0] == "loop";
  }

  void DropLayer() {
    if (!std::erase_if(recipe->layers, [&](const SoundLayer& one) { return one.name == Word(1); }))
      Refuse("there is no layer ", Word(1));
    layer = nullptr;
  }

  void BeginLayer() {
    const bool isLate = words.size() > 2;
    if (isLate && (words[2] != "at" || words.size() != 4)) Refuse("write: layer NAME at SECONDS");
    recipe->layers.push_back(
        {Word(1), SoundValue(isLate ? words[3] : "0"), SeedOf(recipe->name + "/" + Word(1))});
    layer = &recipe->layers.back();
  }

  void AddStep() {
    const SoundOperation& operation = OperationNamed(words[0]);
    if (!layer) Refuse(words[0], " stands in no layer");
    SoundStep step{&operation, file, line, ArgumentsOf(operation, words)};
    if (const auto named = step.arguments.find("instrument"); named != step.arguments.end()) {
      step.instrument = Find(named->second.text);
      if (!step.instrument || !step.instrument->isInstrument || step.instrument.get() == recipe)
        Refuse("no instrument ", named->second.text, " above");
      recipe->words += step.instrument->words;
    }
    layer->steps.push_back(std::move(step));
  }
};
}  // namespace

std::vector<std::shared_ptr<SoundRecipe>> ReadSoundRecipes(const std::vector<BakeSource>& sources) {
  SoundRecipeReader reader;
  for (const BakeSource& source : sources) reader.Read(source);
  return std::move(reader.recipes);
}

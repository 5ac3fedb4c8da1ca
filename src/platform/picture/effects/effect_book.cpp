/*
 * Turns recipe lines into effects and kinds of ground, then answers lookups by name or kind. The
 * constructor puts ground lines into a list and makes a map entry of each other line, from its
 * facts and its systems, which it then sums up over those systems. Books are kept by content
 * edition, so the pointers that the finders hand out outlast a change of edition. The finders go
 * through the book of the current edition, which is built on first use.
 */
#include "picture/effects/effect_book.h"

#include "base/content.h"
#include "base/log.h"

// The result is an index into the sprites of `finishes`, so it holds only for that same list.
// Without a `sprite`, the operation picks the usual one.
static int SpriteOf(const RecipeLine& line, const Finishes& finishes) {
  const char* usual = line.operation == "burst" ? "puff" : line.operation == "shell" ? "hex" : "trail";
  const std::string name = line.Gives("sprite") ? line.Text("sprite") : usual;
  const int sprite = Finishes::IndexIn(finishes.sprites, name);
  if (sprite < 0) line.Fail("unknown sprite '" + name + "'");
  return sprite;
}

// Systems taken over through `like` come before the effect's own, so the first of them, which sets
// the light's colour, is then an inherited one.
static std::vector<ParticleSystem> SystemsOf(const RecipeLine& effect, const std::vector<RecipeLine>& all,
                                             const Finishes& finishes, size_t depth) {
  std::vector<ParticleSystem> systems;
  if (effect.Gives("like")) {
    const auto other = std::ranges::find_if(all, [&](const RecipeLine& line) {
      return line.operation == "effect" && line.Name() == effect.Text("like");
    });
    if (other == all.end()) effect.Fail("like=" + effect.Text("like") + " is no effect");
    // A chain without a loop meets each line once at most: among 3 lines the depth stays at 2 or
    // less. A greater depth than the number of lines proves a loop.
    if (depth > all.size()) effect.Fail("like=" + effect.Text("like") + " builds on itself");
    systems = SystemsOf(*other, all, finishes, depth + 1);
    // Scales multiply along the chain: with 2 here and 1.5 in the effect below, systems from a
    // third one end up at 3.
    for (ParticleSystem& system : systems) system.scale *= effect.Number("scale");
  }
  // Counts the effect's own lines from 1, so an inherited system may bear the same number. It goes
  // into the lot for `chance` and the height of flat quads.
  int number = 0;
  for (const RecipeLine& line : effect.body) {
    ParticleSystem& system = systems.emplace_back(line, SpriteOf(line, finishes));
    system.number = ++number;
    system.free |= effect.Is("free");
  }
  return systems;
}

static EffectFacts FactsOf(const RecipeLine& line) {
  EffectFacts facts{.name = line.Name(),
                    .pool = line.Whole("pool"),
                    .sound = line.Text("sound"),
                    .light = line.Number("light")};
  if (line.Gives("item")) facts.item = line.Whole("item");
  if (line.Gives("kind")) facts.kind = line.Whole("kind");
  return facts;
}

static GroundKind GroundOf(const RecipeLine& line) {
  const std::vector<float> color = line.List("color");
  // The colour is read by index below, so any other length has to end here.
  if (color.size() != 4) line.Fail("color needs r,g,b,a");
  GroundKind kind{line.Name(),         line.Text("material"), {color[0], color[1], color[2], color[3]},
                  line.Number("size"), line.Number("count"),  line.Number("grip"),
                  line.Number("speed")};
  if (line.Gives("skidSpeed")) kind.skidSpeed = line.Number("skidSpeed");
  return kind;
}

EffectBook::EffectBook(const std::vector<RecipeLine>& recipe, const Finishes& finishes)
    : sprites(finishes.sprites) {
  for (const RecipeLine& line : recipe) {
    if (line.operation == "ground") {
      grounds.push_back(GroundOf(line));
      continue;
    }
    EffectRecipe& effect = effects[line.Name()] = {FactsOf(line), SystemsOf(line, recipe, finishes, 0)};
    // The light takes the first system's colour at birth, and counts as tinted if the main tint
    // colours that system.
    if (!effect.systems.empty()) {
      const vec4 first = effect.systems[0].ColorAt(0);
      effect.lightColor = {first.r, first.g, first.b};
      effect.isLightTinted = effect.systems[0].tint == ParticleSystem::byMain;
    }
    for (const ParticleSystem& system : effect.systems) {
      effect.isEndless |= system.IsEndless();
      effect.seconds = std::max(effect.seconds, system.Seconds());
      effect.longestRibbon = std::max(effect.longestRibbon, system.time);
      // In the effect's own axes: an arc at (0,0,1) with `to` (0,0,4) ends at (0,0,5). With
      // several arcs the last one counts.
      if (system.kind == ParticleSystem::arc) effect.beamEnd = system.at + system.to;
    }
  }
}

int EffectBook::SpriteNamed(const std::string& name) const {
  const int index = Finishes::IndexIn(sprites, name);
  if (index < 0) Log::WarnOnce("there is no sprite ", name);
  return std::max(0, index);
}

const EffectBook& EffectBook::All() {
  // Earlier editions are kept: what still plays points into them.
  static std::map<int, EffectBook> editions;
  // Adding to a map moves none of its entries, so references to older books stay valid.
  auto found = editions.find(Content::Edition());
  if (found == editions.end()) {
    const auto recipe = ReadRecipeLines("effects", Content::All().Find("effects").value_or(""));
    found = editions.try_emplace(Content::Edition(), recipe, *Finishes::All()).first;
  }
  return found->second;
}

// The result points at the base part of an EffectRecipe, which EffectRun::Reset relies on when it
// casts back.
const EffectFacts* EffectFacts::Find(std::string_view name) {
  const auto& effects = EffectBook::All().effects;
  const auto found = effects.find(name);
  return found == effects.end() ? nullptr : &found->second;
}

// The map is sorted by name, so of several effects of one kind the first by name is found.
const EffectFacts* EffectFacts::OfKind(int kind) {
  for (const auto& [name, effect] : EffectBook::All().effects)
    if (effect.kind == kind) return &effect;
  return nullptr;
}

std::vector<const EffectFacts*> EffectFacts::All() {
  std::vector<const EffectFacts*> all;
  for (const auto& [name, effect] : EffectBook::All().effects) all.push_back(&effect);
  return all;
}

const GroundKind* GroundKind::Find(std::string_view name) {
  const std::vector<GroundKind>& grounds = EffectBook::All().grounds;
  const int index = Finishes::IndexIn(grounds, name);
  return index < 0 ? nullptr : &grounds[index];
}

/*
 * Reads the catalogue from the content and serves it as one object per game. Each kind of part has
 * a shelf that reads its file into records and then lists pointers to them by id; Get goes to the
 * shelf, while All and Find use the lists. Sub-options, classes, damage and rules are read after
 * the parts, and Refresh then joins what depends on several of them. Fresh, empty shelves serve to
 * check the same files, so checking leaves the live records alone.
 */
#include "catalogue/player_customizables.h"

#include <algorithm>
#include <array>
#include <tuple>

#include "base/content.h"
#include "base/text.h"
#include "catalogue/addon.h"
#include "catalogue/body.h"
#include "catalogue/body_class.h"
#include "catalogue/cosmetics.h"
#include "catalogue/movement.h"
#include "catalogue/option_reading.h"
#include "catalogue/player_part_stats.h"
#include "catalogue/prices.h"
#include "catalogue/robot_accessory.h"
#include "catalogue/turret.h"
#include "catalogue/weapon.h"
#include "objects/per_game.h"
#include "picture/effect_facts.h"
#include "tuning/tuning_object.h"

namespace {
const std::string Folder = "catalogue/";

// A part whose sound or shape is misspelt would be silent or unseen.
void WantThere(std::initializer_list<const char*> folders, const std::vector<std::string>& names,
               std::string_view field, JsonNotes& notes) {
  const JsonNotes::Within within(notes, field);
  for (const std::string& name : names) {
    const auto has = [&](const char* folder) { return Content::All().Find(folder + name).has_value(); };
    // An empty name means that the part has none. Otherwise one of the folders is enough, so a
    // shape may be either a model or a template.
    if (!name.empty() && std::ranges::none_of(folders, has)) notes.Add(Text("is not there: \"", name, "\""));
  }
}
// Works only where the record is called part and the notes are called notes. The field's name
// serves twice: WANT_THERE(icon, "icons/") looks for "icons/" plus part.icon and reports under
// "icon".
#define WANT_THERE(field, ...) WantThere({__VA_ARGS__}, {part.field}, #field, notes)

void CheckNames(const PlayerCustomizable& part, JsonNotes& notes) {
  WANT_THERE(icon, "icons/");
  WANT_THERE(objectPrefab, "models/", "templates/");
  WANT_THERE(destroyedObjectPrefab, "models/", "templates/");
}

void CheckNames(const Weapon& part, JsonNotes& notes) {
  // The cast picks the overload for the common fields; without it this function would call itself
  // without end. The other kinds of part do the same.
  CheckNames(static_cast<const PlayerCustomizable&>(part), notes);
  WANT_THERE(sprite, "icons/");
  WANT_THERE(chargeUpSound, "sounds/");
  WANT_THERE(firstShotInBurstSound, "sounds/");
  WANT_THERE(shootSound, "sounds/");
  WANT_THERE(switchSound, "sounds/");
  WANT_THERE(reloadSound, "sounds/");
  WANT_THERE(recoilScriptable, "tuning/recoil/");
  const JsonNotes::Within within(notes, "trailRendererMaterial");
  // This name is looked up among the known effects, not among the content's files.
  if (!part.trailRendererMaterial.empty() && !EffectFacts::Find(part.trailRendererMaterial))
    notes.Add(Text("is no effect: \"", part.trailRendererMaterial, "\""));
}

void CheckNames(const Addon& part, JsonNotes& notes) {
  CheckNames(static_cast<const PlayerCustomizable&>(part), notes);
  WANT_THERE(spawnGameObject, "templates/");
  WANT_THERE(audioToPlayWhenReady, "sounds/");
}

void CheckNames(const Body& part, JsonNotes& notes) {
  CheckNames(static_cast<const PlayerCustomizable&>(part), notes);
  WANT_THERE(engineLoop, "sounds/");
  WANT_THERE(spawnSound, "sounds/");
  WANT_THERE(gotKillSound, "sounds/");
  WANT_THERE(deathSound, "sounds/");
}

void CheckNames(const Turret& part, JsonNotes& notes) {
  CheckNames(static_cast<const PlayerCustomizable&>(part), notes);
  WANT_THERE(rotateSound, "sounds/");
}

void CheckNames(const CamoObject& part, JsonNotes& notes) {
  WANT_THERE(prefab, "models/", "templates/");
}

void CheckNames(const RobotAccessory& part, JsonNotes& notes) {
  WANT_THERE(prefab, "models/", "templates/");
}

void CheckNames(const Customization& part, JsonNotes& notes) {
  WANT_THERE(icon, "icons/");
}

void CheckNames(const BodyClass& part, JsonNotes& notes) {
  WANT_THERE(abilityIcon, "icons/");
}

// The element's type picks the CheckNames to run, and its place goes into the note: a wrong name
// in the third object is reported under 2.
template <class Part>
void CheckEach(const std::vector<Part>& parts, JsonNotes& notes) {
  for (size_t place = 0; place < parts.size(); place++) {
    const JsonNotes::Within within(notes, place);
    CheckNames(parts[place], notes);
  }
}

void CheckNames(const Camo& part, JsonNotes& notes) {
  CheckNames(static_cast<const PlayerCustomizable&>(part), notes);
  WANT_THERE(camoTexture, "camos/");
  CheckEach(part.camoObjects, notes);
}

void CheckNames(const Effect& part, JsonNotes& notes) {
  CheckNames(static_cast<const PlayerCustomizable&>(part), notes);
  CheckEach(part.objects, notes);
}

void CheckNames(const Trail& part, JsonNotes& notes) {
  CheckNames(static_cast<const PlayerCustomizable&>(part), notes);
  CheckEach(part.objects, notes);
}

// One kind of part: its file, and how the backend names its records where it may tune them.
template <class Part, class Id>
struct Shelf {
  CustomizationType kind;
  // Points to the member that holds the part's own id, such as Weapon::TypeOfWeapon, so that one
  // template can serve every kind.
  Id Part::*identity;
  // A kind with an empty tuningName is left out by List.
  std::string file, tuningName = "", tuningKey = "";
  std::vector<Part> parts = {};

  void Load(std::vector<PlayerCustomizable*>& list) {
    Content::Read(Folder + file, *this);
    // Has to come before the pointers are taken below, as a resize can move the records. It also
    // cuts off entries beyond the last known id.
    parts.resize(NamesOf(Id{}).All().size());  // a game without content has blank parts
    for (Part& part : parts) {
      part.customizationType = kind;
      // The id is the place in the list, whatever the entry said. This needs the list to start
      // empty and to be filled by one shelf only.
      part.customizationID = static_cast<int>(list.size());
      part.*identity = static_cast<Id>(part.customizationID);
      list.push_back(&part);
    }
  }

  void Check(const Json& json, JsonNotes& notes) {
    ReadJson(json, *this, notes);
    for (const Id id : Enumerators<Id>()) {
      const auto place = static_cast<size_t>(id);
      const JsonNotes::Within within(notes, place);
      // Stops at the first entry out of place, since one that is left out shifts all after it and
      // would bring a note for each.
      if (place >= parts.size() || parts[place].*identity != id)
        return notes.Add(Text("wants the ", NameOf(kind), " ", NameOf(id), " here"));
      CheckNames(parts[place], notes);
    }
    if (parts.size() > NamesOf(Id{}).All().size()) notes.Add("has more parts than the game knows");
  }

  void List(std::vector<TuningObject>& objects) {
    if (tuningName.empty()) return;
    // The object's name joins the two parts, as in "WeaponStats_Shotgun", so it changes if the id
    // is renamed.
    for (Part& part : parts)
      objects.emplace_back(Text(tuningName, "_", NameOf(part.*identity)), part, tuningKey);
  }
};

// Reads entries from top to bottom, each starting as a copy of the part that its "like" names.
// Only parts already read can lend, and they lend what they borrowed too: if C is like B and B is
// like A, C also gets what A gave B.
template <class Part, class Id>
void ReadJson(const Json& json, Shelf<Part, Id>& shelf, JsonNotes& notes) {
  if (!json.IsList()) return notes.Add("wants a list");
  for (const Json& entry : json) {
    const JsonNotes::Within place(notes, shelf.parts.size());
    const auto lender = std::ranges::find(shelf.parts, entry["like"].AsText(),
                                          [&](const Part& above) { return NameOf(above.*shelf.identity); });
    const bool isLent = lender != shelf.parts.end();
    Part part = isLent ? *lender : Part();
    // Set before the entry is read, so that an entry's own "false" still counts.
    part.enabledForUse = true;  // a part that is withdrawn takes none along
    ReadJson(entry, part, notes);
    const JsonNotes::Within field(notes, "like");
    // Without a lender the part started blank, so a "like" found in it can only come from this
    // entry.
    if (!isLent && !part.like.empty())
      notes.Add(Text("names no ", NameOf(shelf.kind), " above this one: \"", part.like, "\""));
    // Adding can move the earlier records, so pointers to them are taken only in Load, after the
    // whole file is read.
    shelf.parts.push_back(std::move(part));
  }
}

// Works out Part and Id from the member pointer: &Weapon::TypeOfWeapon gives Shelf<Weapon,
// WeaponType>.
template <class Part, class Id, class... Names>
Shelf(CustomizationType, Id Part::*, Names...) -> Shelf<Part, Id>;

// Each pair of Part and Id may occur only once, because std::get finds a shelf by its type. The
// order is free, as each shelf carries its kind, but there must be as many shelves as
// CustomizationTypeCount: with fewer EnterShelves does not compile, and with more it leaves the
// last ones unchecked.
auto EmptyShelves() {
  using Kind = CustomizationType;
  return std::tuple{
      Shelf{Kind::Weapon, &Weapon::TypeOfWeapon, "weapons", "WeaponStats", "weapon"},
      Shelf{Kind::Addon, &Addon::TypeOfAddon, "addons", "AddonScriptable", "addon"},
      Shelf{Kind::Movement, &Movement::TypeOfMovement, "movements", "MovementScriptable", "movement"},
      Shelf{Kind::Body, &Body::TypeOfBody, "bodies", "BodyScriptable", "body"},
      Shelf{Kind::Camo, &Camo::TypeOfCamo, "camos", "CamoScriptable", "camo"},
      Shelf{Kind::Thruster, &Thruster::TypeOfThruster, "thrusters"},
      Shelf{Kind::TracerColor, &TracerColor::TypeOfTracer, "tracer_colors"},
      Shelf{Kind::Effects, &Effect::TypeOfEffect, "effects"},
      Shelf{Kind::Trail, &Trail::TypeOfTrail, "trails"},
      Shelf{Kind::Dust, &DustColor::TypeOfDustColor, "dust_colors"},
      Shelf{Kind::Turret, &Turret::TypeOfTurret, "turrets", "TurretScriptable", "turret"}};
}
using Shelves = decltype(EmptyShelves());

void ForEach(Shelves& shelves, auto visit) {
  std::apply([&](auto&... shelf) { (visit(shelf), ...); }, shelves);
}

// Keeps both lists of options in one record, because they are offered for tuning as a single
// object.
struct CustomizablesSettings {
  MEMBERS(CustomizablesSettings);
  FIELD(std::vector<WeaponCustomization>, _weaponCustomizations);
  FIELD(std::vector<BodyClassCustomization>, _bodyClassCustomizations);

  void Check(JsonNotes& notes) const {
    CheckComplete(_weaponCustomizations, notes);
    CheckComplete(_bodyClassCustomizations, notes);
  }
};

// Wraps the rules because the file holds them one level down, under the name of this field.
struct RulesFile {
  MEMBERS(RulesFile);
  FIELD(CatalogueRules, PlayerCustomizables);
};

// The pointers in partsOf, optionsOf and each body's bodyClass lead into this object's own
// vectors. So it must not be copied, and none of those vectors may grow or shrink once the
// constructor is done.
struct Catalogue {
  Shelves shelves = EmptyShelves();
  CustomizablesSettings settings;
  std::vector<MovementCustomization> movementOptions;
  std::vector<BodyClass> bodyClasses;
  PlayerPartStats partStats;
  RulesFile rules;
  // Negative means that no side is forced.
  int forceTeam = -1;
  std::array<std::vector<PlayerCustomizable*>, CustomizationTypeCount> partsOf;
  std::array<std::vector<Customization*>, CustomizationTypeCount> optionsOf;

  Catalogue() {
    ForEach(shelves, [this](auto& shelf) { shelf.Load(partsOf[static_cast<int>(shelf.kind)]); });
    LoadOptions(CustomizationType::Weapon, "weapon_options", settings._weaponCustomizations);
    LoadOptions(CustomizationType::Body, "body_options", settings._bodyClassCustomizations);
    LoadOptions(CustomizationType::Movement, "movement_options", movementOptions);
    Content::Read(Folder + "body_classes", bodyClasses);
    Content::Read(Folder + "part_damage", partStats.partInfos);
    Content::Read(Folder + "rules", rules);
    // Comes last because it needs the weapons, the bodies, the classes and the rules.
    Refresh();
  }

  template <class Option>
  void LoadOptions(CustomizationType kind, const char* file, std::vector<Option>& options) {
    Content::Read(Folder + file, options);
    // The pointers are taken only after the whole list is read, since growing it could move the
    // options.
    for (Option& option : options) optionsOf[static_cast<int>(kind)].push_back(&option);
  }

  const BodyClass* ClassOf(ClassType type) const {
    const auto found = std::ranges::find(bodyClasses, type, &BodyClass::classType);
    // Null if the content has no such class, so bodies can be left with a null bodyClass.
    return found == bodyClasses.end() ? nullptr : &*found;
  }

  void Refresh() {
    for (Weapon& weapon : std::get<Shelf<Weapon, WeaponType>>(shelves).parts) {
      weapon.extraID = static_cast<int>(weapon.equipType);
      // The rule can only take hitscan away: a weapon whose own entry says false stays so when the
      // rule allows it.
      weapon.hitscanInstantRaycast &= rules.PlayerCustomizables.allowHitscan;
      // The pattern is built again each time, as the fields it comes from may have been tuned
      // since.
      weapon.BuildRecoilPattern();
    }
    for (Body& body : std::get<Shelf<Body, BodyType>>(shelves).parts)
      body.bodyClass = ClassOf(body.classType);
  }
};

Catalogue& Live() {
  return PerGame<Catalogue>();
}

template <class Part, class Id>
Part& PartOf(Id id) {
  std::vector<Part>& parts = std::get<Shelf<Part, Id>>(Live().shelves).parts;
  const auto place = static_cast<size_t>(id);
  // An unknown id gives entry 0, and so does a negative one, which turns into a huge place. Entry
  // 0 is there even without content, because Load sizes the shelf by the enumeration.
  return parts[place < parts.size() ? place : 0];
}

template <class Entry>
std::span<Entry* const> ListOf(const std::array<std::vector<Entry*>, CustomizationTypeCount>& lists,
                               CustomizationType kind) {
  const auto place = static_cast<size_t>(kind);
  // A kind out of range, such as 11 or -1, gives an empty list, so loops over it simply do
  // nothing.
  if (place >= lists.size()) return {};
  return lists[place];
}

// Reads into a list of its own, so a faulty file yields notes without touching the options in use.
template <class Option>
void CheckOptions(const Json& json, JsonNotes& notes) {
  std::vector<Option> options;
  ReadJson(json, options, notes);
  CheckComplete(options, notes);
  CheckEach(options, notes);
}

void CheckAccessories(const Json& json, JsonNotes& notes) {
  std::vector<RobotAccessory> accessories;
  ReadJson(json, accessories, notes);
  CheckEach(accessories, notes);
}

void CheckClasses(const Json& json, JsonNotes& notes) {
  std::vector<BodyClass> classes;
  ReadJson(json, classes, notes);
  for (const ClassType type : Enumerators<ClassType>()) {
    const auto found = std::ranges::find(classes, type, &BodyClass::classType);
    // At least one ability is required because GetAbilityAtLevel always picks one from the list.
    if (found == classes.end() || found->abilityLevels.empty())
      notes.Add(Text("wants the class ", NameOf(type), " with an ability"));
  }
  CheckEach(classes, notes);
}

template <size_t... Kind>
bool EnterShelves(std::index_sequence<Kind...>) {
  // Makes a new empty shelf for each use, since ReadJson adds to whatever parts are already there.
  // The lambda can do without captures, as Kind is known when compiling.
  return (ContentKind::Enter(Folder + std::get<Kind>(EmptyShelves()).file,
                             [](const Json& json, JsonNotes& notes) {
                               std::get<Kind>(EmptyShelves()).Check(json, notes);
                             }) &&
          ...);
}

// Initialising this enters the check for each file. Folder has to be defined above it, since
// objects in one source file are initialised in the order they are defined. An entry that returns
// false stops those after it.
const bool customizablesAreKnown =
    EnterShelves(std::make_index_sequence<CustomizationTypeCount>()) &&
    ContentKind::Enter(Folder + "weapon_options", CheckOptions<WeaponCustomization>) &&
    ContentKind::Enter(Folder + "body_options", CheckOptions<BodyClassCustomization>) &&
    ContentKind::Enter(Folder + "movement_options", CheckOptions<MovementCustomization>) &&
    ContentKind::Enter(Folder + "body_classes", CheckClasses) &&
    ContentKind::Enter(Folder + "accessories", CheckAccessories) &&
    ContentKind::Enter<std::vector<PartInfo>>(Folder + "part_damage") &&
    ContentKind::Enter<RulesFile>(Folder + "rules");
}  // namespace

void ListCatalogueForTuning(std::vector<TuningObject>& objects) {
  ForEach(Live().shelves, [&](auto& shelf) { shelf.List(objects); });
  objects.emplace_back(CustomizablesSettings::ClassName, Live().settings);
  objects.emplace_back(PlayerPartStats::ClassName, Live().partStats);
}

PlayerPartStats& PlayerPartStats::Current() {
  return Live().partStats;
}
CatalogueRules& PlayerCustomizables::Rules() {
  return Live().rules.PlayerCustomizables;
}
// Gives the variable itself, so callers set the side by assigning to the result.
int& PlayerCustomizables::ForceTeam() {
  return Live().forceTeam;
}
void PlayerCustomizables::Refresh() {
  Live().Refresh();
  // The prices go on after the catalogue has worked out its own fields. The constructor does only
  // that first half.
  CustomizablePrices::ApplyLastAgain();
}

Weapon& PlayerCustomizables::Get(WeaponType id) {
  return PartOf<Weapon>(id);
}
Addon& PlayerCustomizables::Get(AddonType id) {
  return PartOf<Addon>(id);
}
Movement& PlayerCustomizables::Get(MovementType id) {
  return PartOf<Movement>(id);
}
Body& PlayerCustomizables::Get(BodyType id) {
  return PartOf<Body>(id);
}
Turret& PlayerCustomizables::Get(TurretType id) {
  return PartOf<Turret>(id);
}
Camo& PlayerCustomizables::Get(CamoType id) {
  return PartOf<Camo>(id);
}
Thruster& PlayerCustomizables::Get(ThrusterType id) {
  return PartOf<Thruster>(id);
}
TracerColor& PlayerCustomizables::Get(TracerColorType id) {
  return PartOf<TracerColor>(id);
}
Effect& PlayerCustomizables::Get(EffectType id) {
  return PartOf<Effect>(id);
}
Trail& PlayerCustomizables::Get(TrailType id) {
  return PartOf<Trail>(id);
}
DustColor& PlayerCustomizables::Get(DustColorType id) {
  return PartOf<DustColor>(id);
}
const BodyClass* PlayerCustomizables::GetBodyClassFromType(ClassType type) {
  return Live().ClassOf(type);
}

std::span<PlayerCustomizable* const> PlayerCustomizables::All(CustomizationType kind) {
  return ListOf(Live().partsOf, kind);
}

PlayerCustomizable* PlayerCustomizables::Find(CustomizationType kind, int id) {
  const std::span<PlayerCustomizable* const> parts = All(kind);
  // Gives null for an unknown id, where Get would give entry 0, so callers can tell a bad number
  // from a real part. The signed size lets it be compared with an int.
  return id >= 0 && id < std::ssize(parts) ? parts[id] : nullptr;
}

std::span<Customization* const> PlayerCustomizables::Options(CustomizationType kind) {
  return ListOf(Live().optionsOf, kind);
}

// Both numbers are needed, since ids start again within each option kind: 1001 is LubedAxles as a
// Perk1 and Hopper as a Perk2.
Customization* PlayerCustomizables::GetCustomization(CustomizationType kind, int optionKind, int optionID) {
  for (Customization* option : Options(kind))
    if (option->customizationType == optionKind && option->customizationID == optionID) return option;
  return nullptr;
}

const WeaponCustomization* PlayerCustomizables::GetCustomization(WeaponCustomizationType optionKind,
                                                                 int optionID) {
  // The cast is right because the list for Weapon is filled only with WeaponCustomization records.
  // Null stays null.
  return static_cast<WeaponCustomization*>(
      GetCustomization(CustomizationType::Weapon, static_cast<int>(optionKind), optionID));
}

const BodyClassCustomization* PlayerCustomizables::GetCustomization(BodyClassCustomizationType optionKind,
                                                                    int optionID) {
  // Here it relies on the list for Body holding only BodyClassCustomization records; filling it
  // with another type would break this cast unseen.
  return static_cast<BodyClassCustomization*>(
      GetCustomization(CustomizationType::Body, static_cast<int>(optionKind), optionID));
}

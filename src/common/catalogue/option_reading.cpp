/*
 * Reads sub-options whose ids may be written as names, and checks that a list of them is complete.
 * Each family of options has a table with one enumeration for each kind. ReadOption uses it to
 * turn a name into a number, and CheckOrder walks the same table to learn which option belongs at
 * which place.
 */
#include "catalogue/option_reading.h"

#include "base/text.h"

namespace {
// The names of the ids, by the number of the option's kind.
using IdNames = std::vector<const EnumerationNames*>;

// The table keeps pointers, so it relies on the objects that NamesOf refers to lasting as long as
// the program uses them.
template <class... Ids>
IdNames NamesOfAll() {
  return {&NamesOf(Ids{})...};
}
// The place in the list is the number of the kind: SightType is 0, AccessoryType 1, Accessory2Type
// 2. A change in the order of the kinds must be made here too.
const IdNames WeaponIds = NamesOfAll<SightType, AccessoryType, Accessory2Type>();
const IdNames BodyIds = NamesOfAll<Perk1Type, Perk2Type>();
const IdNames MovementIds = NamesOfAll<LiftType, TrackType, SuspensionType>();

// The kind is a reference into option itself. It has its real value only after ReadFields, and a
// copy taken at the call would still hold the default.
template <class Option, class Kind>
void ReadOption(const Json& json, Option& option, const Kind& kind, const IdNames& ids, JsonNotes& notes) {
  const Json& id = json["customizationID"];
  Json withoutName = json;
  // The field is an int, so a name is swapped for 0 in a copy while the fields are read, and the
  // real number is filled in below.
  if (id.IsText()) withoutName.Set("customizationID", 0);
  ReadFields(withoutName, option, notes);
  option.customizationType = static_cast<int>(kind);
  if (id.IsText())
    option.customizationID =
        static_cast<int>(ids[option.customizationType]->NumberOf(id.AsText()).value_or(-1));
}

template <class Option>
void CheckOrder(const std::vector<Option>& options, const IdNames& ids, JsonNotes& notes) {
  // Counts on across the kinds: if the first has 5 ids, the first id of the second belongs at
  // place 5.
  size_t place = 0;
  for (int kind = 0; kind < std::ssize(ids); kind++)
    for (const auto& [name, id] : ids[kind]->All()) {
      const JsonNotes::Within within(notes, place);
      // The size is tested first, so a list that is too short is reported and not read past its
      // end. The check stops at the first mismatch, since one missing option shifts all that
      // follow.
      if (place >= options.size() || options[place].customizationType != kind ||
          options[place].customizationID != id)
        return notes.Add(Text("wants the option ", name, " here"));
      place++;
    }
  if (place < options.size()) notes.Add("has more options than the game knows");
}
}  // namespace

void ReadJson(const Json& json, WeaponCustomization& option, JsonNotes& notes) {
  ReadOption(json, option, option.weaponCustomizationType, WeaponIds, notes);
  // The zoom is shown beside the name.
  for (const char* label : {"(", ")", "1X", "2X", "4X", "8X", "16X"})
    option.name = Replaced(option.name, label, "");
}
void ReadJson(const Json& json, BodyClassCustomization& option, JsonNotes& notes) {
  ReadOption(json, option, option.bodyClassCustomizationType, BodyIds, notes);
}
void ReadJson(const Json& json, MovementCustomization& option, JsonNotes& notes) {
  ReadOption(json, option, option.movementCustomizationType, MovementIds, notes);
}

// An empty list is reported too, as wanting the first option of the table.
void CheckComplete(const std::vector<WeaponCustomization>& options, JsonNotes& notes) {
  CheckOrder(options, WeaponIds, notes);
}
void CheckComplete(const std::vector<BodyClassCustomization>& options, JsonNotes& notes) {
  CheckOrder(options, BodyIds, notes);
}
void CheckComplete(const std::vector<MovementCustomization>& options, JsonNotes& notes) {
  CheckOrder(options, MovementIds, notes);
}

// Which parts and sub-options may go where, and in what order the garage offers them.
#pragma once
#include <vector>

#include "catalogue/player_customizable.h"

struct Customization;
struct Price;

using PartList = std::vector<const PlayerCustomizable*>;

// A slot, and what decides about the parts that it takes.
struct Fitting {
  CustomizationType kind{};
  int extraID = 0;  // below 0 it takes every sort of gun
  BodyType body{};
  int team = 0;
  PartList inOtherSlots{};
  bool mustFly = false;

  bool HasRoomFor(const PlayerCustomizable& part) const;
  bool MayKeep(const PlayerCustomizable& part) const;   // owned, and of the body's class
  bool IsLegal(const PlayerCustomizable& saved) const;  // as owned as far as is known
  const PlayerCustomizable* Replacement() const;        // none where nothing is legal
  PartList RandomCandidates() const;

  // What can be kept comes first. The default part is in every category.
  PartList Listed(CategoryType category = CategoryType::All) const;
  std::vector<CategoryType> Categories() const;  // All, then as they are met
};

// Of a gun: sight and two perks; of a body: two perks.
std::vector<std::string> OptionKindsOf(const PlayerCustomizable& part);
std::vector<const Customization*> OptionsFor(const PlayerCustomizable& part, int optionKind);
const Customization& SavedOption(const PlayerCustomizable& part, int optionKind);

// With what the running match has earned so far. Levels count from 0.
std::int64_t ClassXP(ClassType classType);
int ClassLevel(ClassType classType);
bool IsAvailable(const Customization& option, const PlayerCustomizable& part, ClassType robotClass);
bool CanPay(const Price& price);

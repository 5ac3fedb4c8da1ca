/*
 * Answers from a part's own fields which identifier, shape and placement it has and whether it may
 * be fitted. Lookups by body fall back to a general value when the body has no entry of its own.
 * Only the weight class needs more than the part: it is taken from the body's record in the
 * catalogue.
 */
#include "catalogue/player_customizable.h"

#include <algorithm>

#include "base/text.h"
#include "catalogue/body.h"
#include "catalogue/player_customizables.h"

bool PlayerCustomizable::isNone() const {
  const bool isAlwaysFitted = customizationType == CustomizationType::Movement ||
                              customizationType == CustomizationType::Body ||
                              customizationType == CustomizationType::Turret;
  return customizationID == 0 && !isAlwaysFitted;
}

std::string PlayerCustomizable::FullIdentifier() const {
  return Text("type_", NameOf(customizationType), "_id_", customizationID);
}

std::string PlayerCustomizable::ToString() const {
  return Text(NameOf(customizationType), " ", name);
}

const CustomPlacement& PlayerCustomizable::GetCustomPlacementForBody(BodyType body) const {
  // Static because a reference to it is returned, which must outlast the call. It leaves the part
  // unmoved at scale 1.
  static const CustomPlacement noCustomPlacement;
  const auto found = std::ranges::find(customPlacements, body, &CustomPlacement::bodyType);
  return found == customPlacements.end() ? noCustomPlacement : *found;
}

const std::string& PlayerCustomizable::GetObjectPrefab(BodyType body) const {
  const auto found = std::ranges::find(customObjectPrefabs, body, &CustomObjectPrefab::bodyType);
  return found == customObjectPrefabs.end() ? objectPrefab : found->prefab;
}

const std::string& PlayerCustomizable::GetWreckPrefab(BodyType body) const {
  return destroyedObjectPrefab.empty() ? GetObjectPrefab(body) : destroyedObjectPrefab;
}

bool PlayerCustomizable::InWeightClass(BodyType body) const {
  // A body passes at once, since its own class is not something it has to support.
  return customizationType == CustomizationType::Body ||
         std::ranges::count(supportedClasses, PlayerCustomizables::Get(body).classType) > 0;
}

bool PlayerCustomizable::Fits(BodyType body, int team) const {
  if (!enabledForUse || std::ranges::count(disabledForBodies, body) > 0) return false;
  // Camos skip the tests of side and weight, but not the two above.
  return customizationType == CustomizationType::Camo || (SuitsTeam(team) && InWeightClass(body));
}

bool PlayerCustomizable::CanEquip(int copiesInOtherSlots) const {
  // With a limit of 2, one copy elsewhere allows another and two do not. Entry 0 is never limited,
  // so many slots can stay empty.
  return customizationID == 0 || limitPerVehicle < 0 || copiesInOtherSlots < limitPerVehicle;
}

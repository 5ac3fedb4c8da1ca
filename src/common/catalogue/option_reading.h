// How sub-options are read from JSON, where their ids are names that depend on their kind.
#pragma once
#include "base/json.h"
#include "catalogue/customization.h"

void ReadJson(const Json& json, WeaponCustomization& option, JsonNotes& notes);
void ReadJson(const Json& json, BodyClassCustomization& option, JsonNotes& notes);
void ReadJson(const Json& json, MovementCustomization& option, JsonNotes& notes);

// Every id of every kind once, and in order. That also
// keeps each where it is when the backend sends new ones.
void CheckComplete(const std::vector<WeaponCustomization>& options, JsonNotes& notes);
void CheckComplete(const std::vector<BodyClassCustomization>& options, JsonNotes& notes);
void CheckComplete(const std::vector<MovementCustomization>& options, JsonNotes& notes);

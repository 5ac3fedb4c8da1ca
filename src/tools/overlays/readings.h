// Values as the overlays and logs for developers write them.
#pragma once
#include <string>

#include "base/space.h"

std::string Reading(float number);  // up to seven digits
std::string Reading(Vector2 value);
std::string Reading(Vector3 value, int places = 2);
std::string Reading(bool value);

// How a body finds what it passes: where it stands after each step, or on all of its way there.
#pragma once
#include "base/enumeration.h"

ENUMERATION(CollisionDetection, Discrete, Continuous);

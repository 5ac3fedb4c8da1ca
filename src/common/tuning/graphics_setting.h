// The levels of picture quality, as the setting "GRAPHICS" numbers them.
#pragma once
#include "base/enumeration.h"

ENUMERATION(GraphicsSetting, High, Medium, Low);

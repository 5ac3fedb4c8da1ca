// A blast shakes the view once its wave has come that far.
#pragma once
#include "base/space.h"

void SendShockWave(Vector3 place, float power);

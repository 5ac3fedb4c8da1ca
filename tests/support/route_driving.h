// A careful driver who takes the own robot over a map, as a measure of the map.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "support/test_drive.h"

// Solid and with its paths, but without a match.
void PlaceMap(const std::string& name);

// Starts at rest on the first corner. The seconds to the last; none where the robot got stuck.
std::optional<float> DriveRoute(TestDrive& drive, const std::vector<Vector3>& corners);

// Pictures of parts for the garage.
#pragma once
#include "picture/texture.h"

struct PlayerCustomizable;

constexpr int IconWidth = 320, IconHeight = 200;

// On a clear ground; drawn when first asked for, and kept. None for a shape that is not there.
Asset<Texture> ShapeIcon(const std::string& shape, const std::string& paint = "earth", Color color = {});
// In the colours of the part's side, or of this team where it serves both; a colour other than white takes
// the place of the first of them. None for a part that has no shape; that one has its flat `icon`.
Asset<Texture> PartIcon(const PlayerCustomizable& part, int team, Color color = {});

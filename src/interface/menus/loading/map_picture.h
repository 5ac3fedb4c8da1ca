// A view of a map, for the loading screen, the map pickers and the vote. The scene "map-pictures" takes them.
#pragma once
#include "objects/template.h"

class Texture;
struct Snapshot;

// None for a map that has no picture. It is unpacked anew once nobody holds it.
Asset<Texture> PictureOfMap(const std::string& map);
// For cards and lists: there in a quarter of the time.
Asset<Texture> SmallPictureOfMap(const std::string& map);

Asset<Texture> TextureOf(const Snapshot& shot);

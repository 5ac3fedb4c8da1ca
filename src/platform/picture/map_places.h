// The places of a map that the rules use. All lie at the height of the ground, and twins are written out.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "base/space.h"

struct MapPlaces {
  static constexpr int Everybody = -1;

  struct Area {
    Vector3 middle;
    Vector2 size;  // along x and z
  };
  struct Spawn {
    int team, group;
    Vector3 place;
    float yaw;
  };
  struct Point {
    std::string name;
    Vector3 place, botTarget;
    float radius;
    std::optional<Area> area;  // instead of the radius
    std::vector<Vector3> spawns;
  };
  struct Flag {
    int team, set;
    Area area;
  };
  struct Bot {
    Vector3 place;
    std::string movement;  // the part's name; any where it is empty
    bool guards;
  };
  struct Closed {
    int team;  // whose it is, or Everybody
    Area area;
    std::vector<std::string> exceptModes;
    bool kills, pushes;  // whoever enters: at once, and back towards the middle of the map
  };
  struct Deadly {
    Area area;
    float top;
  };
  struct Border {
    Vector3 middle;
    float start, least, seconds;
  };

  Vector2 playable;  // half the field along x and z
  std::vector<Spawn> spawns;
  std::vector<Point> points;  // by name
  std::vector<Flag> flags;
  std::vector<Vector3> freeSpawns;
  std::vector<Bot> bots;
  std::vector<Closed> closed;
  std::vector<Deadly> deadly;
  std::optional<Border> border;
  std::optional<float> ceiling;
};

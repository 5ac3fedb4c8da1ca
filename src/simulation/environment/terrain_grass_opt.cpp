// Grass that is worked out only in a window of chunks round the eye, and so may be dense.
#include <map>

#include "core/frame_context.h"
#include "environment/grass.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "picture/display.h"
#include "picture/quality.h"
#include "robot/player.h"

class TerrainGrassOpt : public Grass {
  MEMBERS(TerrainGrassOpt, Grass);
  static constexpr int order = UpdateOrder::Effects;
  FIELD(int, cacheDiameter) = 4;  // and two more: the chunks along the window

 private:
  std::map<std::pair<int, int>, Chunk> window;
  Cell cached{-1, -1};

  const Chunk* Find(Cell cell) const override {
    const auto found = window.find({cell.x, cell.y});
    return found == window.end() ? nullptr : &found->second;
  }

  int ChunksAtOnce() const override { return (cacheDiameter + 2) * (cacheDiameter + 2); }

  void CacheRadius(Cell middle) {
    if (std::exchange(cached, middle) == middle) return;
    const Cell from{middle.x - cacheDiameter / 2, middle.y - cacheDiameter / 2};
    const auto isWithin = [&](int way, int first) { return way >= first && way < first + cacheDiameter + 2; };
    std::erase_if(window, [&](const auto& entry) {
      return !isWithin(entry.first.first, from.x) || !isWithin(entry.first.second, from.y);
    });
    for (int x = from.x; isWithin(x, from.x); x++)
      for (int y = from.y; isWithin(y, from.y); y++)
        if (Holds({x, y}) && !window.contains({x, y})) window[{x, y}] = Grow({x, y});
  }

  void LateUpdate() override {
    constexpr float LeastReach = 15;
    const bool waitsForRobot = RoomClient::InRoom() && !Player::LocalPlayer;
    if (!Display::IsOpen() || waitsForRobot || FrameContext::Current().isLoading) return;
    CacheRadius(CellOf(Eye().position));
    Draw(std::min(detailDistance, std::max(Quality::current.detailDistance, LeastReach)));
  }
};

COMPONENT(TerrainGrassOpt);

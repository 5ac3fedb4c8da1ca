#include "hud/later_pictures.h"

#include "assembly/shape_icon.h"
#include "catalogue/body.h"
#include "environment/map_scene.h"
#include "robot/player.h"
#include "room/players.h"

bool LaterPictures::DrawNext() {
  // The first frame of a map is long enough, since it brings the ground onto the card.
  if (!std::exchange(isGroundReady, true)) return true;
  const auto isNew = [this](const auto& picture) { return drawn.insert(picture.get()).second; };
  if (MapScene* map = MapScene::Current(); map && isNew(map->BlurredFromAbove())) return true;
  return std::ranges::any_of(Players::All(), [&](const Player* robot) {
    return robot->body && isNew(PartIcon(*robot->body, robot->team));
  });
}

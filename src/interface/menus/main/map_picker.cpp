#include "menus/main/map_picker.h"

#include "menus/loading/map_picture.h"
#include "objects/component_entry.h"
#include "picture/display.h"
#include "tuning/gamemodes.h"
#include "tuning/map_description.h"
#include "widgets/controls/choice.h"
#include "widgets/image.h"

COMPONENT(MapPicker);

void MapPicker::Created() {
  Choice& choice = *Object().Find<Choice>();
  for (const MapDescription& map : Gamemodes::Maps()) {
    if (!map.enabled) continue;
    maps.push_back(map.name);
    choice.options.push_back(map.visibleName);
  }
  choice.Show(0);
  choice.changed.Subscribe(*this, [this](int) { ShowPreview(); });
  ShowPreview();
}

std::string MapPicker::Map() const {
  return maps.empty() ? "" : maps[Object().Find<Choice>()->Get()];
}

void MapPicker::ShowPreview() {
  if (preview && Display::IsOpen()) preview->texture = PictureOfMap(Map());
}

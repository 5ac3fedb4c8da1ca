// Shows the view of a map in the image of its object, for as long as that is there.
#include "menus/loading/map_picture.h"
#include "objects/component_entry.h"
#include "picture/display.h"
#include "widgets/image.h"

class MapView : public Component {
  MEMBERS(MapView);
  FIELD(std::string, map);

 private:
  void Enabled() override {
    if (Display::IsOpen()) Object().Find<Image>()->texture = PictureOfMap(map);
  }
  void Disabled() override { Object().Find<Image>()->texture = nullptr; }
};
COMPONENT(MapView);

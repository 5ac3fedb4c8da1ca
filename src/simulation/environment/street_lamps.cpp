// Lights the lamp posts that stand on the map of the Ground beside it.
#include "objects/component_entry.h"
#include "picture/ground.h"
#include "picture/surroundings.h"

class StreetLamps : public Component {
  MEMBERS(StreetLamps);
  FIELD(std::string, shape);
  FIELD(Vector3, bulb);          // within the shape; it shines down from there
  FIELD(float, brightness) = 0;  // by day they would cost time and show nothing
  FIELD(Color, color);
  FIELD(float, range) = 20;
  FIELD(float, angle) = 140;

 private:
  void Created() override {
    const Ground* ground = Object().Find<Ground>();
    if (brightness <= 0 || !ground || !ground->map) return;
    for (const MapThing& thing : ground->map->things)
      if (thing.shape == shape) Light(thing.place * bulb);
  }

  void Light(Vector3 place) const {
    SceneObject& object = Object().AddChild("Light");
    object.MoveTo({place, Along(-Up, Forward)});
    Lamp& lamp = object.Add<Lamp>();
    lamp.color = color;
    lamp.brightness = brightness;
    lamp.range = range;
    lamp.angle = angle;
  }
};

COMPONENT(StreetLamps);

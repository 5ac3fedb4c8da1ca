// Lights the lamp posts below its object, until they fall.
#include "objects/component_entry.h"
#include "picture/surroundings.h"
#include "picture/visual.h"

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
    if (brightness <= 0) return;
    for (const Visual* post : Object().AllBelow<Visual>())
      if (post->shape && post->shape->name == shape) Light(post->Object());
  }

  void Light(SceneObject& post) const {
    SceneObject& object = post.AddChild("Light");
    object.MoveTo({post.ToWorld(bulb), Along(-Up, Forward)});
    Lamp& lamp = object.Add<Lamp>();
    lamp.color = color;
    lamp.brightness = brightness;
    lamp.range = range;
    lamp.angle = angle;
  }
};

COMPONENT(StreetLamps);

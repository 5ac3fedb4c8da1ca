// What fills the gallery's pages where a layout would only repeat itself.
#include "base/content.h"
#include "objects/component_entry.h"
#include "picture/texture.h"
#include "widgets/controls/pressable.h"
#include "widgets/image.h"
#include "widgets/label.h"

class StateRow : public Component {
  MEMBERS(StateRow);
  FIELD(ObjectRecipe, widget);

 private:
  void Created() override {
    const Template copy{.recipe = widget};
    for (const auto shown : {&ControlState::isHovered, &ControlState::isPressed, &ControlState::isOn,
                             &ControlState::hasFocus, &ControlState::isOff}) {
      Pressable& control = *copy.PlaceUnder(Object()).Find<Pressable>();
      control.isOff = true;
      control.pretended.emplace().*shown = true;
    }
    copy.PlaceUnder(Object());
  }
};
COMPONENT(StateRow);

class IconList : public Component {
  MEMBERS(IconList);
  FIELD(std::string, beginning);  // of their names
  FIELD(ObjectRecipe, cell);      // with an image, and a label if the name is wanted

 private:
  void Created() override {
    const Template copy{.recipe = cell};
    for (const std::string_view path : Content::All().NamesIn("icons")) {
      const std::string name(path.substr(path.find('/') + 1));
      if (!name.starts_with(beginning)) continue;
      SceneObject& added = copy.PlaceUnder(Object());
      added.FindBelow<Image>(Which::InactiveToo)->picture = name;
      if (Label* label = added.FindBelow<Label>(Which::InactiveToo)) label->text = name;
    }
  }
};
COMPONENT(IconList);

// Red rises to the right and green upwards, so a picture that is turned over or squeezed shows.
class TestCard : public Component {
  MEMBERS(TestCard);

 private:
  void Created() override {
    constexpr int Side = 256, Square = 32;
    const auto card = std::make_shared<Texture>();
    card->width = card->height = Side;
    for (int y = 0; y < Side; y++)
      for (int x = 0; x < Side; x++)
        for (const int channel : {x, y, (x / Square + y / Square) % 2 * 160, 255})
          card->pixels.push_back(channel);
    Object().Find<Image>()->texture = card;
  }
};
COMPONENT(TestCard);

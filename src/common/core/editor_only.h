// Marks what only helps those who build a map, such as figures that show its scale. It hides itself until the
// chat's switch for such references is on.
#pragma once
#include "objects/component.h"

class EditorOnly : public Component {
  MEMBERS(EditorOnly);

 private:
  void Created() override { Object().SetActive(false); }
};

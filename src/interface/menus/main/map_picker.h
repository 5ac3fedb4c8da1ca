// Makes the choice beside it offer the maps, and shows the chosen one's picture.
#pragma once
#include "objects/component.h"
#include "objects/reference.h"

class Image;

class MapPicker : public Component {
  MEMBERS(MapPicker);
  FIELD(Ref<Image>, preview);

  std::string Map() const;  // its scene; empty where there is none to choose

 private:
  std::vector<std::string> maps;
  void Created() override;
  void ShowPreview();
};

// Keeps its object when another scene is loaded, so that content can mark it as lasting.
#include "objects/component_entry.h"
#include "objects/scene.h"

class KeepAcrossScenes : public Component {
  MEMBERS(KeepAcrossScenes);

 private:
  void Created() override { Scenes::Keep(Object()); }
};
COMPONENT(KeepAcrossScenes);

// Shows a plainer shape on robots that are not looked at from close
// by all the time: all but the own one and that in the garage.
#include "objects/component_entry.h"
#include "picture/visual.h"
#include "robot/player.h"

class CombineMeshLOD : public Component {
  MEMBERS(CombineMeshLOD);
  FIELD(std::vector<Asset<Model>>, meshesForLODs);
  FIELD(bool, applyMesh) = true;  // whenever it comes to another robot

  void ApplyMesh() {
    const Player* robot = Object().FindAbove<Player>();
    if (!robot || !filter || meshesForLODs.empty()) return;
    filter->shape = robot->isMine || robot->isCustomizationPlayer ? originalMesh : meshesForLODs.front();
  }
  OPERATION(ApplyMesh)

 private:
  Ref<Visual> filter;
  Asset<Model> originalMesh;

  void Created() override {
    filter = Object().Find<Visual>();
    if (filter) originalMesh = filter->shape;
    if (applyMesh) ApplyMesh();
  }
  void ParentChanged() override {
    if (applyMesh) ApplyMesh();
  }
};
COMPONENT(CombineMeshLOD);

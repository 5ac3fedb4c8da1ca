// What the garage's buttons for a part, a sub-option or a slot
// have in common. A layout leaves out what its card doesn't show.
#pragma once
#include <functional>

#include "menus/garage/type_button.h"
#include "objects/template.h"
#include "widgets/controls/button.h"
#include "widgets/image.h"
#include "widgets/label.h"

struct PlayerCustomizable;

class GarageCard : public Component {
  MEMBERS(GarageCard);
  FIELD(Ref<Image>, icon);
  FIELD(Ref<Label>, nameText);
  FIELD(Ref<Label>, lowerText);
  FIELD(Ref<SceneObject>, savedIcon);
  FIELD(Ref<SceneObject>, lockedIcon);
  FIELD(Ref<TypeButton>, edge);

  static GarageCard& Add(const Template& layout, SceneObject& list, std::string name,
                         std::function<void()> press);

  void ShowFlatIcon(const PlayerCustomizable& part);
  // The flat icon stands in until it is drawn.
  void ShowPicture(const PlayerCustomizable& part, int team, Color paint = {});
  void ShowShape(const std::string& shape);
  void Mark(bool isSaved, bool isLocked);
  void SetChosen(bool isChosen);
  void WrongClass();  // for the robot as it is; until it is next chosen or not

 private:
  using Draw = std::function<std::optional<Asset<Texture>>()>;  // nothing while it can't be drawn yet
  std::string awaitedName;
  Draw awaited;

  void Await(std::string name, Draw draw);
  void Update() override;
  void TakePicture();
};

// Decorates the garage's robot. Ornaments are dragged from a list onto its surface and stay with the part
// they were put on; there they can be turned, sized and removed. Every change is saved at once.
#pragma once
#include "assembly/accessory_on_bot.h"
#include "catalogue/robot_accessory.h"
#include "menus/garage/customize_screen.h"
#include "objects/template.h"
#include "widgets/controls/slider.h"
#include "widgets/pointer.h"

class Image;
class ItemRenderer;
class Label;
class ScrollPanel;

// One ornament in the list. A drag also scrolls the list for as long as it stays there.
class AccessoryButton : public PointerListener {
  MEMBERS(AccessoryButton);
  FIELD(Ref<SceneObject>, dragIcon);
  const RobotAccessory* accessory = nullptr;
  Vector2 currentPointerPosition;
  bool dragging = false;

  void Refresh(bool isChosen);
  ScrollPanel& List() const;

  Dragging Drags() const override { return Dragging::AfterThreshold; }
  void DragBegan(const PointerMove& move) override;
  void Dragged(const PointerMove& move) override;
  void DragEnded(const PointerMove& move) override;
};

class AccessoriesScreen : public GarageSection {
  MEMBERS(AccessoriesScreen);
  static inline Ref<AccessoriesScreen> Instance;

  FIELD(Asset<Template>, accessoryButton);
  FIELD(Ref<SceneObject>, contentParent);
  FIELD(Ref<Panel>, listPanel);
  FIELD(Ref<Label>, accessoryCountText);
  FIELD(Ref<SceneObject>, clearButton);
  FIELD(Ref<SceneObject>, accessoryInfoPopup);
  FIELD(Ref<Label>, selectedAccessoryNameText);
  FIELD(Ref<Label>, priceText);
  FIELD(Ref<Image>, currencyIcon);
  FIELD(Ref<SceneObject>, buyAccessoryButton);
  FIELD(Ref<ItemRenderer>, itemRenderer);
  FIELD(Ref<Image>, preview);
  FIELD(Ref<Panel>, selectedAccessoryControls);
  FIELD(Ref<Panel>, lowMark);  // the two corners between which the ornament is seen
  FIELD(Ref<Panel>, highMark);
  FIELD(Ref<Panel>, controlsPlate);
  FIELD(Ref<Slider>, selectedAccessoryScale);
  FIELD(Ref<Slider>, eulerXSlider);
  FIELD(Ref<Slider>, eulerYSlider);
  FIELD(Ref<Slider>, eulerZSlider);
  FIELD(float, noRaycastObjectDistanceFromCamera) = 5;

  void Refresh() override;

  // accessories_screen.cpp: the list, and what is dragged from it
  void OpenScreen();
  OPERATION(OpenScreen)
  void SelectAccessory(AccessoryButton& button, bool popupWindow);
  void BuyAccessory();
  OPERATION(BuyAccessory)

  // accessory_editing.cpp: the robot's own
  void AddAccessoryToRobot(const RobotAccessory& accessory, const CustomizedPart& slot, const Pose& at);
  void PointerDown(Vector2 pixel);
  bool TakeHold(Vector2 pixel);  // of an ornament, for a drag that moves it over the robot
  void Pull(Vector2 pixel);
  void ClearAllAccessories();
  OPERATION(ClearAllAccessories)
  void RemoveSelectedAccessory();
  OPERATION(RemoveSelectedAccessory)
  void RotateAccessoryY(float degrees);
  OPERATION(RotateAccessoryY)
  void RotateAccessoryZ(float degrees);
  OPERATION(RotateAccessoryZ)
  void SetAccessoryScale(float scale);
  OPERATION(SetAccessoryScale)
  void SetAccessoryEulerX(float degrees);
  OPERATION(SetAccessoryEulerX)
  void SetAccessoryEulerY(float degrees);
  OPERATION(SetAccessoryEulerY)
  void SetAccessoryEulerZ(float degrees);
  OPERATION(SetAccessoryEulerZ)

 private:
  static constexpr int NoPlace = -1;

  Ref<AccessoryButton> selectedButton;
  int selectedPlace = NoPlace;  // on the robot; the object there is made anew with each change
  Ref<SceneObject> currentDragObject;
  CustomizedPart* currentDragParent = nullptr;
  Vector2 holdAt;     // from where the pointer holds an ornament to its base, in pixels
  Rotation heldTurn;  // of that ornament, as the surface lies
  double timeLastUpdatedAccessoriesText = 0;

  void Created() override;
  void Update() override;
  void LateUpdate() override;
  void BuildList();
  AccessoryButton& ButtonOf(const RobotAccessory& accessory) const;
  void ShowChosen();
  void Drag();
  void Drop();
  void PlaceControls();
  void UpdateAccessoriesText();
  Ray Through(Vector2 pixel) const;

  int BodyID() const;
  AccessoryOnBot* selectedAccessoryOnRobot() const;
  const AccessoryOnBot* OrnamentAt(Vector2 pixel) const;
  void SelectAccessoryOnBot(int accessoryIndex);
  template <class Change>
  void ChangeSelected(Change&& change);
  void RotateAccessory(Vector3 localAxis, float degrees);
  void SetAngle(float Vector3::*axis, float degrees);
  void Store(int place, const AccessoryInfo& info);
};

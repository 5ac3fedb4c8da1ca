/*
 * Fills the list of accessories and lets one be shown, bought or dragged onto the robot. A click
 * on a card selects it with its popup, while a drag selects it without one. During a drag the
 * button merely records the pointer's place and a flag; the screen's Update reads both each frame
 * and decides whether to make, move or drop the dragged object. What is shown follows from
 * selectedButton, so a change to it needs a Refresh. Taps and pulls on the robot come from the
 * camera panel and are passed on to the editing methods.
 */
#include "menus/garage/accessories_screen.h"

#include "assembly/part_object.h"
#include "assembly/player_customization.h"
#include "backend/account/account_login.h"
#include "backend/account/account_requests.h"
#include "base/clock.h"
#include "base/text.h"
#include "catalogue/ownership.h"
#include "language/language_manager.h"
#include "matchmaking/play_report.h"
#include "menus/garage/camera_pan.h"
#include "menus/garage/garage_card.h"
#include "menus/garage/garage_stage.h"
#include "menus/garage/item_renderer.h"
#include "menus/garage/robot_surface.h"
#include "menus/widgets/screen_helpers.h"
#include "menus/widgets/ui_sounds.h"
#include "objects/component_entry.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "robot/player.h"
#include "widgets/canvas.h"
#include "widgets/controls/scroll_panel.h"

COMPONENT(AccessoryButton);
COMPONENT(AccessoriesScreen);

void AccessoryButton::Refresh(bool isChosen) {
  GarageCard& card = *Object().Find<GarageCard>();
  const bool isOwned = Ownership::Unlocked(*accessory);
  card.Mark(false, !isOwned);
  card.SetChosen(isChosen);
  dragIcon->SetActive(isOwned);
}

ScrollPanel& AccessoryButton::List() const {
  return *Object().FindAbove<ScrollPanel>();
}

// Selecting the button here is what lets the screen's Update find the drag, since it looks only at
// selectedButton. An ornament that isn't owned can be dragged too; that is settled at the drop.
void AccessoryButton::DragBegan(const PointerMove& move) {
  dragging = true;
  currentPointerPosition = move.place;
  List().DragBegan(move);
  AccessoriesScreen::Instance->SelectAccessory(*this, false);
}

void AccessoryButton::Dragged(const PointerMove& move) {
  currentPointerPosition = move.place;
  // Outside the list the scrolling pauses, because there the same movement carries the ornament.
  if (List().OwnPanel().Holds(move.place)) List().Dragged(move);
}

void AccessoryButton::DragEnded(const PointerMove& move) {
  // Nothing is dropped here. The next Update sees the cleared flag while a dragged object still
  // exists, and calls Drop.
  dragging = false;
  List().DragEnded(move);
}

void AccessoriesScreen::Created() {
  Instance = *this;
  BuildList();
  CameraPan& view = *Garage().stage->cameraPan;
  // The panel reports taps whichever section of the garage is open, hence the test here and in
  // takesHold. Pull needs none: it is raised only during a drag that takesHold has accepted.
  view.tapped.Subscribe(*this, [this](Vector2 pixel) {
    if (Garage().IsEditingAccessories()) PointerDown(pixel);
  });
  view.takesHold = [this](Vector2 pixel) { return Garage().IsEditingAccessories() && TakeHold(pixel); };
  view.pulled.Subscribe(*this, &AccessoriesScreen::Pull);
}

void AccessoriesScreen::BuildList() {
  for (const RobotAccessory& accessory : RobotAccessory::All()) {
    // The click handler keeps a reference to the accessory, so the entries of All() must stay
    // where they are for as long as the cards exist.
    GarageCard& card = GarageCard::Add(*accessoryButton, *contentParent, accessory.accessoryName,
                                       [this, &accessory] { SelectAccessory(ButtonOf(accessory), true); });
    ButtonOf(accessory).accessory = &accessory;
    card.nameText->Say(accessory.accessoryName);
    card.ShowShape(accessory.prefab);
  }
}

// Cards are found by the accessory's name, so names must be unique in the list. The result isn't
// tested: an accessory without a card must not be passed.
AccessoryButton& AccessoriesScreen::ButtonOf(const RobotAccessory& accessory) const {
  return *contentParent->At(accessory.accessoryName)->Find<AccessoryButton>();
}

void AccessoriesScreen::OpenScreen() {
  // Both choices are dropped, so that the screen opens with neither a list entry nor an ornament
  // on the robot selected.
  selectedButton = nullptr;
  selectedPlace = NoPlace;
  Garage().EditAccessories();
  // They are saved as a whole, which would undo what was done on another machine since the last record.
  AccountLogin::RedownloadAccountInfo();
}

void AccessoriesScreen::Refresh() {
  const bool isOpen = Garage().IsEditingAccessories();
  itemRenderer->Object().SetActive(isOpen && selectedButton);
  if (!isOpen) return;
  for (AccessoryButton* button : contentParent->AllBelow<AccessoryButton>())
    button->Refresh(button == selectedButton);
  ShowChosen();
  UpdateAccessoriesText();
}

// With popupWindow false, a popup that is already open stays open and gets the new contents
// through Refresh. The picture is rendered only for another button than before; selecting the same
// one again, as after a purchase, just refreshes the texts and marks.
void AccessoriesScreen::SelectAccessory(AccessoryButton& button, bool popupWindow) {
  const bool isOther = selectedButton != &button;
  selectedButton = button;
  if (popupWindow) accessoryInfoPopup->SetActive(true);
  if (isOther) preview->texture = itemRenderer->RenderObject(button.accessory->prefab);
  Refresh();
  if (!popupWindow) return;
  Canvas::LayOutAll();  // the list has become shorter
  button.List().Reveal(button.OwnPanel());
}

// Fills the popup but never opens it; only SelectAccessory does. Without a selection it closes it,
// which is how a tap on the robot makes it go away.
void AccessoriesScreen::ShowChosen() {
  if (!selectedButton) return accessoryInfoPopup->SetActive(false);
  const RobotAccessory& accessory = *selectedButton->accessory;
  const bool isOwned = Ownership::Unlocked(accessory);
  selectedAccessoryNameText->Say(accessory.accessoryName);
  buyAccessoryButton->SetActive(!isOwned);
  priceText->Object().SetActive(!isOwned);
  currencyIcon->Object().SetActive(!isOwned);
  priceText->text = InThousands(accessory.price);
  currencyIcon->picture = accessory.costsGold ? "gold" : "credits";
  currencyIcon->color = priceText->color = accessory.costsGold ? "gold" : "text";
}

void AccessoriesScreen::BuyAccessory() {
  if (!selectedButton) return;
  const RobotAccessory& accessory = *selectedButton->accessory;
  // The answer comes later, when another button may be selected. The captured accessory remains
  // the one that was asked for, while the last step shows again whatever is selected by then, with
  // its present ownership.
  AccountRequests::BuyAccessory(accessory, *this, [this, &accessory](const std::string& answer) {
    const ShopReply reply(answer);
    UISounds::Play(reply.isSold ? "purchase" : "disallowed");
    if (reply.isSold) NotePlay("bought_accessory", {{"accessory", accessory.accessoryName}});
    if (reply.lacksGold) Garage().SayNotEnoughGold(accessory.accessoryName, accessory.price);
    if (selectedButton) SelectAccessory(*selectedButton, true);
  });
}

Ray AccessoriesScreen::Through(Vector2 pixel) const {
  return Garage().stage->cameraPan->camera->Through(pixel);
}

void AccessoriesScreen::Update() {
  constexpr double SecondsBetweenCounts = 0.3;
  const bool isOpen = Garage().IsEditingAccessories();
  // True in each frame in which a held button's pointer is off the list. Going back over the list,
  // letting go or leaving the section all make it false, and the object that was being dragged
  // then goes to Drop.
  const bool isOffList = isOpen && selectedButton && selectedButton->dragging &&
                         !listPanel->Holds(selectedButton->currentPointerPosition);
  if (isOffList)
    Drag();
  else if (currentDragObject)
    Drop();
  if (isOpen && Clock::Unscaled() - timeLastUpdatedAccessoriesText > SecondsBetweenCounts)
    UpdateAccessoriesText();
}

// The object is made in the first frame off the list and only moved after that. Over the robot it
// stands on the surface and the part below is remembered. Elsewhere it floats before the camera,
// by default 5 metres along the ray, and the null parent tells Drop that there is nothing to
// attach it to.
void AccessoriesScreen::Drag() {
  Player& robot = Garage().Robot();
  if (!currentDragObject)
    currentDragObject = MakePartObject(selectedButton->accessory->prefab, robot.Object());
  const Ray ray = Through(selectedButton->currentPointerPosition);
  const std::optional<SurfacePoint> surface = SurfaceOn(robot, ray);
  currentDragParent = surface ? surface->slot : nullptr;
  currentDragObject->MoveTo(surface
                                ? Pose{surface->point, StandingOn(surface->normal, robot)}
                                : Pose{ray.start + Unit(ray.direction) * noRaycastObjectDistanceFromCamera,
                                       robot.Object().WorldRotation()});
}

void AccessoriesScreen::Drop() {
  // Both members are emptied first, so the next Update finds no drag left to end, whichever way
  // this one goes.
  SceneObject& dropped = *std::exchange(currentDragObject, nullptr);
  const CustomizedPart* slot = std::exchange(currentDragParent, nullptr);
  const RobotAccessory* accessory = selectedButton ? selectedButton->accessory : nullptr;
  // A button that is still dragging means that the pointer went back over the list or the section
  // was left, and so the drag is called off.
  const bool isWanted = slot && accessory && !selectedButton->dragging;
  if (isWanted && Ownership::Unlocked(*accessory)) {
    // Attaching comes before reading the local pose, which is thereby relative to the part, as the
    // saved record needs it.
    dropped.AttachTo(slot->Object());
    AddAccessoryToRobot(*accessory, *slot, dropped.local);
  } else if (isWanted) {
    SelectAccessory(*selectedButton, true);  // which shows its price
  }
  // The dragged object goes in every case. An ornament that was added is shown by the robot's own
  // object, made from the record.
  dropped.Discard();
}

void AccessoriesScreen::UpdateAccessoriesText() {
  // Each count restarts the wait, so one made by Refresh also puts off the next one from Update.
  timeLastUpdatedAccessoriesText = Clock::Unscaled();
  // Places without an object are null and don't count, so a saved ornament whose part is off the
  // robot is left out.
  const auto count = std::ranges::count_if(Garage().Robot().playerCustomization->spawnedAccessories,
                                           [](const AccessoryOnBot* one) { return one != nullptr; });
  clearButton->SetActive(count > 0);
  accessoryCountText->text = Translate("ACCESSORIES\n[x]", Text(count, "/", MaxAccessoriesPerRobot));
}

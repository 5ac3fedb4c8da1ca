// The ornaments that are on the robot: picked by a tap, then turned, sized and removed.
#include "assembly/player_customization.h"
#include "base/easing.h"
#include "catalogue/body.h"
#include "menus/garage/accessories_screen.h"
#include "menus/garage/camera_pan.h"
#include "menus/garage/garage_stage.h"
#include "menus/garage/robot_surface.h"
#include "menus/widgets/ui_sounds.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "picture/visual.h"
#include "robot/player.h"

// Saved ornaments are kept by body, so this ID goes with every read and write of a record.
int AccessoriesScreen::BodyID() const {
  return Garage().Robot().body->customizationID;
}

// Null means either that no place is selected or that nothing stands at the selected one, so
// callers must test the result even when selectedPlace is set.
AccessoryOnBot* AccessoriesScreen::selectedAccessoryOnRobot() const {
  return selectedPlace == NoPlace
             ? nullptr
             : Garage().Robot().playerCustomization->spawnedAccessories[selectedPlace].Get();
}

// Saves one place and rebuilds the robot's ornaments from the records. The objects are made anew,
// so a pointer or reference to an ornament taken before this call must not be used after it.
void AccessoriesScreen::Store(int place, const AccessoryInfo& info) {
  RobotAccessory::SaveAccessoryInfo(BodyID(), place, info);
  RobotAccessory::SetEditedAccessories(true);
  Garage().Robot().playerCustomization->RefreshAccessories(true);
}

// With no place free, an ornament gives way that isn't seen because its part is off the robot.
void AccessoriesScreen::AddAccessoryToRobot(const RobotAccessory& accessory, const CustomizedPart& slot,
                                            const Pose& at) {
  // An accessoryID of 0 marks a free place. With saved IDs 7, 0 and 4 the loop stops at place 1.
  int place = 0;
  while (place < MaxAccessoriesPerRobot && RobotAccessory::GetSavedAccessoryInfo(BodyID(), place).accessoryID)
    place++;
  if (place == MaxAccessoriesPerRobot) {
    const auto& shown = Garage().Robot().playerCustomization->spawnedAccessories;
    // If every ornament is shown, find gives the end and place becomes the length of the list.
    // That equals MaxAccessoriesPerRobot, and the next line refuses the ornament.
    place = int(std::ranges::find(shown, nullptr) - shown.begin());
  }
  if (place == MaxAccessoriesPerRobot) return UISounds::Play("disallowed");
  // The position and angles are relative to the part, which is recorded by its type and slot
  // number. The scale starts at 1.
  Store(place, {accessory.accessoryID, at.position, EulerOf(at.rotation), 1, slot.customizationType,
                slot.slotNumber});
  SelectAccessoryOnBot(place);
}

const AccessoryOnBot* AccessoriesScreen::OrnamentAt(Vector2 pixel) const {
  constexpr float Reach = 100;
  // Only colliders on the ornaments' layer are tested. The one that is hit may sit below the
  // ornament's own object, hence the search upwards.
  const CastFilter filter{.layers = Layers::Mask({"AccessoryRobot"})};
  const std::optional<Hit> hit = CastRay(Through(pixel), Reach, filter);
  return hit ? hit->collider->Object().FindAbove<AccessoryOnBot>() : nullptr;
}

void AccessoriesScreen::PointerDown(Vector2 pixel) {
  // Both selections are cleared before the test, so a tap beside all ornaments deselects, and the
  // Refresh closes the list's popup.
  selectedPlace = NoPlace;
  selectedButton = nullptr;
  if (const AccessoryOnBot* tapped = OrnamentAt(pixel)) SelectAccessoryOnBot(tapped->accessoryIndex);
  Refresh();
}

// Returning true makes the camera panel send the rest of the drag to Pull instead of turning the
// view. What is stored here keeps the ornament from jumping at the first step.
bool AccessoriesScreen::TakeHold(Vector2 pixel) {
  const AccessoryOnBot* held = OrnamentAt(pixel);
  if (!held) return false;
  SelectAccessoryOnBot(held->accessoryIndex);
  const Vector3 base = Garage().stage->cameraPan->camera->ToScreen(held->Object().Position());
  // With the base at pixel (400, 300) and the pointer at (410, 320) this is (-10, -20). Pull adds
  // it to each new pixel and so follows the base, not the point that was gripped.
  holdAt = Vector2{base.x, base.y} - pixel;
  const std::optional<SurfacePoint> below = SurfaceOn(Garage().Robot(), Through(pixel + holdAt));
  // Where no surface is found under the base, the ornament's own upward direction stands in for
  // the normal.
  const Vector3 normal = below ? below->normal : held->Object().Above();
  // The turn is kept relative to the surface. Pull multiplies it onto the stance at the new spot,
  // so the ornament leans with the surface and keeps the turn the player gave it.
  heldTurn = Inverse(StandingOn(normal, Garage().Robot())) * held->Object().WorldRotation();
  return true;
}

void AccessoriesScreen::Pull(Vector2 pixel) {
  const std::optional<SurfacePoint> below = SurfaceOn(Garage().Robot(), Through(pixel + holdAt));
  // Off the robot the ornament waits at its last spot until the pointer is over a surface again.
  if (!below || !selectedAccessoryOnRobot()) return;
  SceneObject& held = selectedAccessoryOnRobot()->Object();
  // The world pose is set first and the part changed afterwards, so that the local pose read below
  // is relative to the new part.
  held.MoveTo({below->point, StandingOn(below->normal, Garage().Robot()) * heldTurn});
  held.AttachTo(below->slot->Object());
  // The lambda runs before the record is stored, while held still exists. After this call the
  // object has been replaced.
  ChangeSelected([&](AccessoryInfo& info) {
    info = {info.accessoryID,
            held.local.position,
            EulerOf(held.local.rotation),
            info.scale,
            below->slot->customizationType,
            below->slot->slotNumber};
  });
  // Sets the sliders to the new angles, since a move to another part or slope changes them.
  SelectAccessoryOnBot(selectedPlace);
}

// The sliders are set from the saved record, not from the object. If nothing stands at that place
// they keep their values.
void AccessoriesScreen::SelectAccessoryOnBot(int accessoryIndex) {
  selectedPlace = accessoryIndex;
  if (!selectedAccessoryOnRobot()) return;
  const AccessoryInfo info = RobotAccessory::GetSavedAccessoryInfo(BodyID(), accessoryIndex);
  selectedAccessoryScale->Show(info.scale);
  eulerXSlider->Show(NormalizeAngle(info.eulerAngles.x));
  eulerYSlider->Show(NormalizeAngle(info.eulerAngles.y));
  eulerZSlider->Show(NormalizeAngle(info.eulerAngles.z));
}

// The path for changes to the selected ornament: read its record, let the caller alter it, store
// it. Without a selected object nothing happens. The position is brought up to date before the
// change runs, so a change may still replace it, as Pull does. Being a template defined here, it
// can only be used within this file.
template <class Change>
void AccessoriesScreen::ChangeSelected(Change&& change) {
  const AccessoryOnBot* selected = selectedAccessoryOnRobot();
  if (!selected) return;
  AccessoryInfo info = RobotAccessory::GetSavedAccessoryInfo(BodyID(), selectedPlace);
  info.position = selected->Object().local.position;  // perhaps on another turret than it was put on
  change(info);
  Store(selectedPlace, info);
}

void AccessoriesScreen::SetAccessoryScale(float scale) {
  ChangeSelected([&](AccessoryInfo& info) { info.scale = scale; });
}

void AccessoriesScreen::SetAngle(float Vector3::*axis, float degrees) {
  ChangeSelected([&](AccessoryInfo& info) {
    info.eulerAngles.*axis = degrees;
    // The way through a rotation and back brings the angles into the form that EulerOf gives, as
    // in the other records. It may rewrite the other two angles as well, for the same rotation.
    info.eulerAngles = EulerOf(Euler(info.eulerAngles));
  });
}

void AccessoriesScreen::SetAccessoryEulerX(float degrees) {
  SetAngle(&Vector3::x, degrees);
}
void AccessoriesScreen::SetAccessoryEulerY(float degrees) {
  SetAngle(&Vector3::y, degrees);
}
void AccessoriesScreen::SetAccessoryEulerZ(float degrees) {
  SetAngle(&Vector3::z, degrees);
}

void AccessoriesScreen::RotateAccessory(Vector3 localAxis, float degrees) {
  ChangeSelected([&](AccessoryInfo& info) {
    // Multiplying on the right turns about the ornament's own axis and adds to the turn it has:
    // two calls with 90 degrees make 180. SetAngle, by contrast, replaces an angle.
    info.eulerAngles = EulerOf(Euler(info.eulerAngles) * About(localAxis, degrees));
  });
}

// On its spot, however the surface below it slopes.
void AccessoriesScreen::RotateAccessoryZ(float degrees) {
  RotateAccessory(Up, degrees);
}
void AccessoriesScreen::RotateAccessoryY(float degrees) {
  // Tips it about its own right axis, so unlike the turn above this changes how it stands on the
  // surface.
  RotateAccessory(Right, degrees);
}

void AccessoriesScreen::RemoveSelectedAccessory() {
  // Clearing the ID frees the place for the next ornament. The selection may be reset only
  // afterwards, because ChangeSelected needs it to find the record.
  ChangeSelected([](AccessoryInfo& info) { info.accessoryID = 0; });
  selectedPlace = NoPlace;
}

void AccessoriesScreen::ClearAllAccessories() {
  for (int place = 0; place < MaxAccessoriesPerRobot; place++)
    RobotAccessory::SaveAccessoryInfo(BodyID(), place, {});
  // The loop only writes records. This one call then marks them as edited and rebuilds the robot
  // once instead of once per place.
  Store(0, {});
  selectedPlace = NoPlace;
}

void AccessoriesScreen::LateUpdate() {
  if (Garage().IsEditingAccessories()) PlaceControls();
}

// Beside the ornament, on the side that has more room. The plate goes by the ornament's base, which stays
// where it is while a slider turns and sizes the rest.
void AccessoriesScreen::PlaceControls() {
  constexpr float Gap = 0.085f, Edge = 0.04f;  // shares of the screen's width
  constexpr float AboveZoom = 0.22f;           // a share of its height
  constexpr float Margin = 0.05f;              // in metres
  const AccessoryOnBot* selected = selectedAccessoryOnRobot();
  const CameraPan& view = *Garage().stage->cameraPan;
  const bool isEdited = selected && !currentDragObject && !view.IsPulled();  // whose way they would be in
  selectedAccessoryControls->Object().SetActive(isEdited);
  controlsPlate->Object().SetActive(isEdited);
  if (!isEdited) return;
  const Camera& camera = *view.camera;
  const Visual* visual = selected->Object().Find<Visual>();
  const Vector3 base = camera.ToScreen(selected->Object().Position());
  // An ornament without a visual counts as a box of no size at its base, which leaves just the
  // margin around it.
  const Box bounds = visual ? visual->Bounds() : Box::Around(selected->Object().Position(), {});
  const Vector3 middle = camera.ToScreen(bounds.Middle());
  // Turns metres into pixels at the ornament's depth. A box with a diagonal of 0.5 gives 0.25
  // metres; where half the view is 2.5 metres high, on a screen of 1080 pixels, that is 0.1 * 540
  // = 54 pixels.
  const float reach = (0.4f * Length(bounds.Size()) + Margin) / camera.View().HalfHeightAt(middle.z) *
                      Display::Size().y * 0.5f;
  selectedAccessoryControls->PlaceAtPixel({middle.x, middle.y});
  lowMark->PlaceAtPixel({middle.x - reach, middle.y - reach});
  highMark->PlaceAtPixel({middle.x + reach, middle.y + reach});

  const Vector2 screen = Display::Size(), half = controlsPlate->OnScreen().Size() * 0.5f;
  const float edge = Edge * screen.x, away = Gap * screen.x + half.x;
  // On a screen 1920 wide with a plate of 300, away is 163.2 + 150 = 313.2 and edge 76.8. The
  // plate goes to the right as long as base.x is below 1380, and to the left otherwise.
  const bool fitsRight = base.x + away + half.x + edge < screen.x;
  const float lowest = half.y + AboveZoom * screen.y;
  // On a low screen or with a tall plate the upper limit could fall below the lower one, for which
  // std::clamp is undefined. The max prevents that.
  const float highest = std::max(screen.y - half.y - 2 * edge, lowest);
  controlsPlate->PlaceAtPixel({base.x + (fitsRight ? away : -away), std::clamp(base.y, lowest, highest)});
}

/*
 * Puts one part at a time on a turntable and lets a camera draw it into a texture. RenderObject
 * swaps the part and sets its distance by its size, while Update turns the table each frame.
 */
#include "menus/garage/item_renderer.h"

#include "assembly/part_object.h"
#include "base/clock.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "picture/camera.h"
#include "picture/visual.h"

COMPONENT(ItemRenderer);

Asset<Texture> ItemRenderer::RenderObject(const std::string& part) {
  constexpr float Smallest = 0.1f, Room = 0.5f;
  DiscardChildren(*turntable);
  SceneObject& shown = MakePartObject(part, *turntable);
  Box bounds = Box::Around({}, Vector3{1, 1, 1} * Smallest);
  if (const Visual* visual = shown.Find<Visual>(); visual && visual->shape) {
    // Moves the middle of the shape onto the turntable's axis, so that it spins without swinging.
    shown.local.position = -visual->shape->bounds.Middle();
    bounds.Grow(Box::Around({}, visual->shape->bounds.Size()));
  }
  const Vector3 size = bounds.Size();
  // A longest side of 2 puts the thing at 2.5. Without a shape the smallest box gives 0.6.
  objectTransform->local.position.z = std::max({size.x, size.y, size.z}) + Room;
  // The texture is made once, so every caller gets the same one and sees the latest part.
  if (!camera->target) camera->target = Texture::Blank(width, height);
  return camera->target;
}

void ItemRenderer::Update() {
  constexpr float DegreesPerSecond = 50;
  const Rotation turn = About(Up, DegreesPerSecond * Clock::UnscaledFrameTime());
  // Unit keeps rounding errors from building up over many small turns.
  turntable->local.rotation = Unit(turn * turntable->local.rotation);
}

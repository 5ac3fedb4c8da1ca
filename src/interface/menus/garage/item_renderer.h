// Turns one thing in front of a camera of its own.
#pragma once
#include "objects/component.h"
#include "picture/texture.h"

class Camera;

class ItemRenderer : public Component {
  MEMBERS(ItemRenderer);
  FIELD(Ref<SceneObject>, objectTransform);  // farther away for a larger thing
  FIELD(Ref<SceneObject>, turntable);        // in it, on which the thing stands
  FIELD(Ref<Camera>, camera);
  FIELD(int, width) = 320;
  FIELD(int, height) = 200;

  Asset<Texture> RenderObject(const std::string& part);  // instead of the last one

 private:
  void Update() override;
};

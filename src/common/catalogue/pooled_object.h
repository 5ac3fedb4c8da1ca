// Marks what was made in advance and is used again and again: a piece of a wreck, a gun that lies about.
#pragma once
#include "objects/component.h"

class PooledObject : public Component {
  MEMBERS(PooledObject);
  bool IsFree() const { return !Object().IsActiveInScene(); }
  void Cleanup();  // off whatever it hangs on
};

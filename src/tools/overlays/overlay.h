// An overlay is placed when it is first asked for, and then hidden and shown.
#pragma once
#include "objects/template.h"

template <class Overlay>
Overlay& ToggleOverlay(const std::string& layout) {
  if (Overlay::Instance)
    Overlay::Instance->Object().SetActive(!Overlay::Instance->Object().IsActive());
  else
    Assets::Find<Template>(layout)->Place(Origin);
  return *Overlay::Instance;
}

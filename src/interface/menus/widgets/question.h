// A window that asks once more before something that can't be taken back.
#pragma once
#include <functional>

#include "objects/component.h"
#include "objects/reference.h"

class Label;

class Question : public Component {
  MEMBERS(Question);
  FIELD(Ref<Label>, title);
  FIELD(Ref<Label>, text);
  FIELD(Ref<Label>, answer);

  void Ask(const std::string& what, const std::string& more, std::function<void()> wanted);
  void Agree();
  OPERATION(Agree)

 private:
  std::function<void()> wish;
};

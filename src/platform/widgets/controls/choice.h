// One of several texts, picked from a list that drops down.
#pragma once
#include "objects/template.h"
#include "objects/update_order.h"
#include "widgets/controls/control.h"

class Label;

class Choice : public Control<int> {
  MEMBERS(Choice, Control<int>);
  static constexpr int order = UpdateOrder::Last;  // as with a pop-up
  FIELD(std::vector<std::string>, options);
  FIELD(Ref<Label>, caption);    // the rows are translated if it is
  FIELD(Asset<Template>, list);  // a button that closes it, with a scroll panel in it
  FIELD(Asset<Template>, row);   // a button with a label in it
  // Ends in half a row, so that one sees there are more.
  FIELD(float, mostHeight) = 546;

  std::string Chosen() const;  // empty where there are no options
  bool IsOpen() const { return opened; }
  void Close();

  bool Arrange() override;
  bool TakeKey(const InputEvent& event) override;

 private:
  Ref<SceneObject> opened;
  void Act() override;
  void AddRow(int number, SceneObject& rows);
  void PlaceList(Panel& panel, float wantedHeight) const;
  bool IsOn() const override { return IsOpen(); }
  int Allowed(int wanted) const override;
  void LateUpdate() override;
  void Disabled() override;
};

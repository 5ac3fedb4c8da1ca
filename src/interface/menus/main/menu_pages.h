// The pages of the main menu, of which one shows at a time, and its pop-ups. Both go by their objects' names.
#pragma once
#include "objects/component.h"
#include "objects/reference.h"

class Label;

class MenuPages : public Component {
  MEMBERS(MenuPages);
  FIELD(Ref<SceneObject>, pages);
  FIELD(Ref<SceneObject>, popups);
  FIELD(Ref<Label>, noticeText);

  static MenuPages& Around(const Component& part) { return *part.Object().FindAbove<MenuPages>(); }

  void Show(std::string page);
  OPERATION(Show)
  bool IsShown(const std::string& page) const { return pages->At(page)->IsActive(); }
  void GoHome() { Show("Home"); }
  OPERATION(GoHome)
  void Open(std::string popup) { popups->At(popup)->SetActive(true); }
  OPERATION(Open)
  void Close(const std::string& popup) { popups->At(popup)->SetActive(false); }
  bool IsOpen(const std::string& popup) const { return popups->At(popup)->IsActive(); }
  void ShowNotice(const std::string& text);   // in a pop-up, as it is
  void OpenLink(const std::string& address);  // in the browser, or else it is shown to be typed there

 private:
  void Update() override;
  void Disabled() override;
};

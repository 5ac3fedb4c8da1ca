#include "menus/main/menu_pages.h"

#include "core/screen_state.h"
#include "device/device.h"
#include "language/language_manager.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "widgets/label.h"
#include "widgets/text/letters.h"

COMPONENT(MenuPages);

void MenuPages::Show(std::string page) {
  for (const auto& one : pages->Children()) one->SetActive(one->name == page);
}

void MenuPages::ShowNotice(const std::string& text) {
  noticeText->text = text;
  Open("Notice");
}

void MenuPages::OpenLink(const std::string& address) {
  if (!address.empty() && !Device::OpenAddress(address))
    ShowNotice(
        Text(Translate("No browser could be opened. The address is:"), "<br>", WithTagsDefused(address)));
}

void MenuPages::Disabled() {
  ScreenState::Current().menuPageVisible = false;
}

void MenuPages::Update() {
  const bool isShown = !ScreenState::Current().garageVisible;
  const auto isOpen = [](const auto& one) { return one->IsActive(); };
  ScreenState::Current().menuPageVisible =
      isShown && (!IsShown("Home") || std::ranges::any_of(popups->Children(), isOpen));
  pages->SetActive(isShown);
  popups->SetActive(isShown);
  if (isShown && WasPressedOnPage(Key::Escape)) GoHome();
}

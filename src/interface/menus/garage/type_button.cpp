/*
 * Tints the card's Image by state, with half the alpha for an inactive part that isn't unlocked;
 * SetActive and WrongClass each replace the whole colour, so the last call wins.
 */
#include "menus/garage/type_button.h"

#include "catalogue/ownership.h"
#include "objects/component_entry.h"
#include "widgets/image.h"

COMPONENT(TypeButton);

void TypeButton::SetActive(bool isActive) {
  constexpr float NotOwned = 0.5f;
  Tint& color = Object().Find<Image>()->color;
  color = isActive ? activeColor : inactiveColor;
  if (!isActive && playerCustomizable && !Ownership::Unlocked(*playerCustomizable)) color.alpha *= NotOwned;
}

void TypeButton::WrongClass() {
  Object().Find<Image>()->color = wrongClassColor;
}

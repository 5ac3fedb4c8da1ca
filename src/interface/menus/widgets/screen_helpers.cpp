/*
 * Helps screens empty lists, word numbers and replies, and decide whether a key is theirs.
 */
#include "menus/widgets/screen_helpers.h"

#include <algorithm>

#include "language/filled_text.h"
#include "objects/scene.h"
#include "widgets/controls/choice.h"
#include "widgets/controls/popup.h"
#include "widgets/focus.h"
#include "widgets/text/letters.h"

// Ends only because Discard takes the child out of the list at once.
void DiscardChildren(SceneObject& list) {
  while (!list.Children().empty()) list.Children().back()->Discard();
}

std::string InThousands(std::int64_t number) {
  // An ordinary blank would let a right-to-left line turn the groups round.
  constexpr const char* Gap = "\u00A0";
  std::string digits = std::to_string(number);
  // Works from the right: 18420 gets its gap at place 2. For a negative number place must exceed
  // 1, so -420 gets none after its sign.
  for (auto place = std::ssize(digits) - 3; place > (number < 0); place -= 3) digits.insert(place, Gap);
  return digits;
}

std::string ReadableReply(const std::string& reply) {
  const std::string text = reply.starts_with(ErrorMark) ? reply.substr(ErrorMark.size()) : reply;
  const bool startsSmall = !text.empty() && text[0] >= 'a' && text[0] <= 'z';
  // The capital comes before the translation, so the language's entries must begin with one.
  return WithTagsDefused(TranslateFilled(startsSmall ? Upper(text.substr(0, 1)) + text.substr(1) : text));
}

ShopReply::ShopReply(std::string_view reply) {
  const std::string words = Lower(reply);
  // Any "not" means unsold, even inside another word; gold matters only then.
  isSold = words.find("not") == words.npos;
  lacksGold = !isSold && words.find("gold") != words.npos;
}

bool WasPressedOnPage(Key key) {
  return Input::WasPressed(key) && !KeyboardFocus::IsTyping() && Scenes::AllOf<Popup>().empty() &&
         std::ranges::none_of(Scenes::AllOf<Choice>(), &Choice::IsOpen);
}

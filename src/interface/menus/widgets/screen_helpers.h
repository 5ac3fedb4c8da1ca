// What several screens need to fill their lists and to hear keys.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "device/input.h"
#include "objects/template.h"

void DiscardChildren(SceneObject& list);

template <class Row>
Row& AddRow(const Template& row, SceneObject& list) {
  return *row.PlaceUnder(list).Find<Row>();
}

std::string InThousands(std::int64_t number);  // 18 420

// The backend's "error: that username is taken" as a sentence in the player's language.
constexpr std::string_view ErrorMark = "error: ";
std::string ReadableReply(const std::string& reply);

// What the shop answered to a purchase.
struct ShopReply {
  bool isSold, lacksGold;
  explicit ShopReply(std::string_view reply);
};

// Unless a field, a pop-up or an open choice takes the keys.
bool WasPressedOnPage(Key key);

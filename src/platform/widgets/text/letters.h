// A text taken apart into letters, each with what its tags say of it.
#pragma once
#include "widgets/theme.h"

struct StyledLetter {
  char32_t code;
  float size;
  bool isBold;
  std::optional<Tint> color;
};

// <b>, <i>, <size=30>, <color=#ff8800>, <color=accent> and <br>, in any case. A tag that is not understood,
// or closes nothing, is shown as it stands; one that is never closed holds to the end.
std::vector<StyledLetter> StyledLetters(std::string_view text, float size, bool isBold, bool readsTags);

// What a player wrote, such that no tag in it counts and the texts around it stay as they are.
std::string WithTagsDefused(std::string_view text);

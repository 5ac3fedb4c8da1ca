/*
 * Whole words are masked letter by letter, ignoring case in Cyrillic too.
 */
#include "core/bad_words.h"

#include <doctest/doctest.h>

TEST_CASE("Bad words count whole, and are masked a star a letter") {
  CHECK(MaskBadWords("Darn, darning дурак!", {"darn", "Дурак"}) == "****, darning *****!");
  CHECK_FALSE(HasBadWord("darning", {"darn"}));
}

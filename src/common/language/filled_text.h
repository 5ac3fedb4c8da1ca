// Translates a sentence whose values another machine has already put in.
#pragma once
#include <span>
#include <string>
#include <string_view>

// By the first key that it was made from, such as "[x] is on a [y] killstreak!". With none it stays as it is.
std::string TranslateFilled(const std::string& sentence, std::span<const std::string_view> keys);

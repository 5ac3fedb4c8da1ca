// What is kept out of names and chat. Words count whole and in any case.
#pragma once
#include <string>
#include <string_view>
#include <vector>

const std::vector<std::string>& BadWords();  // content/bad_words.json

bool HasBadWord(std::string_view text, const std::vector<std::string>& badWords = BadWords());
// Nothing in it is invisible, turns the line round or piles up on a letter.
bool ShowsEachLetter(std::string_view text);
std::string MaskBadWords(std::string_view text, const std::vector<std::string>& badWords = BadWords());

// What is kept out of names and chat. Words count whole and in any case.
#pragma once
#include <string>
#include <string_view>
#include <vector>

const std::vector<std::string>& BadWords();  // content/bad_words.json

bool HasBadWord(std::string_view text, const std::vector<std::string>& badWords = BadWords());
// Nothing in it is invisible, turns the line round, piles up on a letter or is a copy of a plain one.
bool ShowsEachLetter(std::string_view text);
// How a name reads for who doesn't look closely: letters of several scripts, and some digits, look the same.
std::u32string AtFirstSight(std::string_view name);
std::string MaskBadWords(std::string_view text, const std::vector<std::string>& badWords = BadWords());

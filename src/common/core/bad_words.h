// What is kept out of names and chat, for HasBadWord and MaskBadWords. The list is content/bad_words.json.
#pragma once
#include <string>
#include <vector>

const std::vector<std::string>& BadWords();

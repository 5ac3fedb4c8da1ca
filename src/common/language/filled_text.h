// Translates what another machine has written: it sends English, with its values in place.
#pragma once
#include <string>

std::string TranslateFilled(const std::string& sentence);

// Only a salted slow hash is kept of what the game sends as a password. For any thread.
#pragma once
#include <string>

std::string SlowHash(const std::string& password);
bool Matches(const std::string& slowHash, const std::string& password);
// Quick: whether the two have been found to match since the server began.
bool HasMatched(const std::string& slowHash, const std::string& password);

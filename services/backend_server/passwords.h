// Only a salted slow hash is kept of what the game sends as a password. For any thread.
#pragma once
#include <string>

std::string SlowHash(const std::string& password);
// Slow the first time and whenever it is wrong; the right one is remembered until the server ends.
bool Matches(const std::string& slowHash, const std::string& password);

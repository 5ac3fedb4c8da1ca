// Digests and ids.
#pragma once
#include <string>
#include <string_view>

std::string Sha256(std::string_view bytes);  // in hex
std::string NewId();                         // 32 hex digits that nobody can guess

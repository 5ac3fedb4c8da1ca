// Passwords as the backend wants them.
#pragma once
#include <string>

std::string PasswordHash(std::string_view password);  // what requests carry
std::string RandomString(int length);  // capitals and digits that nobody can guess, for a guest

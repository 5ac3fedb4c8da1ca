// What reading JSON notes of names that only a newer version
// knows. Content is refused for them; a backend's word is not.
#pragma once
#include <string_view>

constexpr std::string_view UnknownField = "is no field here",
                           UnknownEnumerator = "is not one of the names known here";

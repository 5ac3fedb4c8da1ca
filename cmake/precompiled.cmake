# add_precompiled(NAME HEADERS...): what nearly every source reads, parsed once for all targets that reuse it from NAME.
# Their options and definitions have to be the same, or the compiler has to parse it all again.
function(add_precompiled name)
  file(CONFIGURE OUTPUT ${name}.cpp CONTENT "// Only its headers matter.\n")
  add_library(${name} OBJECT ${CMAKE_CURRENT_BINARY_DIR}/${name}.cpp)
  target_precompile_headers(${name} PRIVATE <algorithm> <array> <cmath> <coroutine> <functional> <list> <map> <memory>
      <optional> <set> <span> <string> <string_view> <typeindex> <unordered_map> <utility> <variant> <vector> ${ARGN})
endfunction()

# add_floor(NAME USES LIBRARIES...): the sources below src/NAME. A floor sees itself and the floors named before it.
set(floors)
# What nearly every source reads, parsed once for each floor.
set(precompiled <algorithm> <array> <cmath> <coroutine> <functional> <list> <map> <memory> <optional> <set> <span>
    <string> <string_view> <typeindex> <unordered_map> <utility> <variant> <vector>)
function(add_floor name)
  cmake_parse_arguments(floor "" "" "USES" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${name}/*.cpp)
  if(NOT sources)
    return()  # nothing is built on this floor yet
  endif()
  # An object library, since the linker would drop a class that only content names.
  add_library(${name} OBJECT ${sources})
  target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/src/${name})
  target_link_libraries(${name} PUBLIC ${floors} PRIVATE ${floor_USES})
  target_precompile_headers(${name} PRIVATE ${precompiled})
  set(floors ${floors} ${name} PARENT_SCOPE)
endfunction()

# A program made of all floors and the given sources.
function(add_program name)
  add_executable(${name} ${ARGN})
  target_link_libraries(${name} PRIVATE ${floors})
endfunction()

# add_service(NAME USES LIBRARIES...): the server in services/NAME, built beside the game. It takes the platform
# from an archive, so that only what it calls is linked.
function(add_service name)
  cmake_parse_arguments(service "" "" "USES" ${ARGN})
  if(NOT TARGET platform_archive)
    add_library(platform_archive STATIC $<TARGET_OBJECTS:platform>)
    set_target_properties(platform_archive PROPERTIES LINKER_LANGUAGE CXX)
    target_include_directories(platform_archive INTERFACE ${CMAKE_SOURCE_DIR}/src/platform)
    target_link_libraries(platform_archive PRIVATE ${platform_libraries})
  endif()
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/services/${name}/*.cpp)
  add_executable(${name} ${sources})
  target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR}/services)
  target_link_libraries(${name} PRIVATE platform_archive ${service_USES})
  target_precompile_headers(${name} PRIVATE ${precompiled})
  add_dependencies(playable ${name})
endfunction()

# add_floor(NAME USES LIBRARIES...): the sources below src/NAME. A floor sees itself and the floors named before it.
set(floors)
function(add_floor name)
  cmake_parse_arguments(floor "" "" "USES" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${name}/*.cpp)
  if(NOT sources)
    return()  # nothing is built on this floor yet
  endif()
  batched(units ${sources})
  # An object library, since the linker would drop a class that only content names.
  add_library(${name} OBJECT ${units})
  target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/src/${name})
  target_link_libraries(${name} PUBLIC ${floors} PRIVATE ${floor_USES})
  target_precompile_headers(${name} REUSE_FROM precompiled)
  set(floors ${floors} ${name} PARENT_SCOPE)
endfunction()

# A program made of all floors and the given sources.
function(add_program name)
  add_executable(${name} ${ARGN})
  target_link_libraries(${name} PRIVATE ${floors})
endfunction()

# FLOOR_archive: a floor of which a program links only what it calls.
function(add_floor_archive floor)
  if(TARGET ${floor}_archive)
    return()
  endif()
  add_library(${floor}_archive STATIC $<TARGET_OBJECTS:${floor}>)
  set_target_properties(${floor}_archive PROPERTIES LINKER_LANGUAGE CXX)
  target_include_directories(${floor}_archive INTERFACE ${CMAKE_SOURCE_DIR}/src/${floor})
  target_link_libraries(${floor}_archive PRIVATE ${platform_libraries})
endfunction()

# add_service(NAME FLOORS NAMES... USES LIBRARIES...): the server in services/NAME, built beside the game on the
# platform and the further floors named.
function(add_service name)
  cmake_parse_arguments(service "" "" "FLOORS;USES" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/services/${name}/*.cpp)
  batched(units ${sources})
  add_executable(${name} ${units})
  target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR}/services)
  foreach(floor ${service_FLOORS} platform)
    add_floor_archive(${floor})
    target_link_libraries(${name} PRIVATE ${floor}_archive)
  endforeach()
  target_link_libraries(${name} PRIVATE ${service_USES})
  target_precompile_headers(${name} REUSE_FROM precompiled)
  add_dependencies(playable ${name})
endfunction()

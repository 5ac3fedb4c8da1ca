# The libraries that the platform stands on. No floor above it includes their headers.
find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(nlohmann_json REQUIRED)
find_package(glm REQUIRED)
set(platform_libraries Threads::Threads nlohmann_json::nlohmann_json glm::glm)

foreach(library bullet epoxy freetype2 fribidi harfbuzz imgui libcurl libenet libsodium openal sdl2 sqlite3 stb)
  pkg_check_modules(${library} REQUIRED QUIET IMPORTED_TARGET ${library})
  list(APPEND platform_libraries PkgConfig::${library})
endforeach()

# Recast's package has no file for cmake or pkg-config.
find_path(RECAST_INCLUDE_DIR Recast.h PATH_SUFFIXES recastnavigation REQUIRED)
foreach(library Recast Detour)
  find_library(${library}_LIBRARY ${library} REQUIRED)
  add_library(Recast::${library} UNKNOWN IMPORTED)
  set_target_properties(Recast::${library} PROPERTIES IMPORTED_LOCATION ${${library}_LIBRARY}
                                                      INTERFACE_INCLUDE_DIRECTORIES ${RECAST_INCLUDE_DIR})
  list(APPEND platform_libraries Recast::${library})
endforeach()

# For the backend server alone.
pkg_check_modules(libmicrohttpd REQUIRED QUIET IMPORTED_TARGET libmicrohttpd)
pkg_check_modules(gnutls REQUIRED QUIET IMPORTED_TARGET gnutls)

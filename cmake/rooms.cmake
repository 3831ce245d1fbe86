# The rooms of the house from the ground up. Each is one library and may include only itself and what stands
# before it in this list.
set(LUMIVEX_ROOMS engine settings content progression models avatar audio net updates battle ui devhooks app)

find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(fmt REQUIRED)
find_package(spdlog REQUIRED)
pkg_check_modules(ENGINE_LIBS REQUIRED IMPORTED_TARGET
                  sdl2 glesv2 egl bullet openal libcurl openssl sqlite3 freetype2 libpng libturbojpeg zlib)

# The headers that nearly every file reads, compiled once for all rooms.
add_library(precompiled OBJECT ${CMAKE_SOURCE_DIR}/cmake/precompiled.cpp)
target_link_libraries(precompiled PUBLIC fmt::fmt)
target_precompile_headers(precompiled PRIVATE ${CMAKE_SOURCE_DIR}/cmake/precompiled.h)

# Compiles the sources of one target on the shared precompiled headers.
function(lumivex_use_precompiled target)
  target_precompile_headers(${target} REUSE_FROM precompiled)
endfunction()

# Runs before anything is compiled and stops at an include that points up the list.
file(GLOB_RECURSE LUMIVEX_ALL_SOURCES CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/*.h ${CMAKE_SOURCE_DIR}/src/*.cpp)
set(LAYERS_STAMP ${CMAKE_BINARY_DIR}/layers.stamp)
add_custom_command(
  OUTPUT ${LAYERS_STAMP}
  COMMAND ${CMAKE_COMMAND} "-DROOMS=${LUMIVEX_ROOMS}" -DSOURCE=${CMAKE_SOURCE_DIR}/src -DSTAMP=${LAYERS_STAMP}
          -P ${CMAKE_SOURCE_DIR}/cmake/check_layers.cmake
  DEPENDS ${LUMIVEX_ALL_SOURCES} ${CMAKE_SOURCE_DIR}/cmake/check_layers.cmake
  COMMENT "Checking that no include points up the house"
  VERBATIM)
add_custom_target(layers DEPENDS ${LAYERS_STAMP})

set(lower "")
foreach(room IN LISTS LUMIVEX_ROOMS)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${room}/*.cpp)
  list(FILTER sources EXCLUDE REGEX "/app/main\\.cpp$")
  if(NOT sources)
    continue()
  endif()
  add_library(${room} STATIC ${sources})
  add_dependencies(${room} layers)
  target_include_directories(${room} PUBLIC ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${room} PUBLIC ${lower} fmt::fmt Threads::Threads)
  lumivex_use_precompiled(${room})
  if(room STREQUAL "engine")
    target_link_libraries(${room} PRIVATE PkgConfig::ENGINE_LIBS spdlog::spdlog)
  endif()
  set(lower ${room})
  list(APPEND LUMIVEX_BUILT_ROOMS ${room})
endforeach()

if(EXISTS ${CMAKE_SOURCE_DIR}/src/app/main.cpp)
  add_executable(lumivex ${CMAKE_SOURCE_DIR}/src/app/main.cpp)
  target_link_libraries(lumivex PRIVATE ${lower})
endif()

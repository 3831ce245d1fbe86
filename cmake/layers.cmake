# The layers, lowest first. Each is one library and may include only itself and what stands
# before it in this list. The staging hooks stand last, so the game can neither include nor link them.
set(LUMIVEX_LAYERS engine settings content progression models avatar audio net updates battle ui app devhooks)

find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(fmt REQUIRED)
find_package(spdlog REQUIRED)
# Not through pkg-config: CMake 3.31 reads this library's flags differently the second time, and all is compiled again.
find_package(CURL REQUIRED)
pkg_check_modules(ENGINE_LIBS REQUIRED IMPORTED_TARGET
                  sdl2 glesv2 egl bullet openal openssl sqlite3 freetype2 libpng libturbojpeg zlib)

# Without CMake's second, absolute mention of the header, which would keep checkouts from sharing cached results.
set(CMAKE_CXX_COMPILE_OPTIONS_USE_PCH -include-pch <PCH_FILE>)

# Makes a set of precompiled headers that other targets reuse. UPPER marks one that the quick preset leaves
# unoptimized, together with the targets that use it.
function(lumivex_precompile name)
  cmake_parse_arguments(PARSE_ARGV 1 set "UPPER" "" "HEADERS")
  add_library(${name} OBJECT ${CMAKE_SOURCE_DIR}/cmake/precompiled.cpp)
  target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR} ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${name} PUBLIC fmt::fmt)
  target_precompile_headers(${name} PRIVATE ${set_HEADERS})
  target_compile_options(${name} PRIVATE $<$<AND:$<BOOL:${set_UPPER}>,$<BOOL:${LUMIVEX_QUICK}>>:-O0>)
  if(CCACHE)
    # Clang writes the folder's path into the compiled header. It is therefore made anew in each checkout, and
    # ccache goes by a checksum of the headers, so that all else can be shared.
    set_target_properties(${name} PROPERTIES CXX_COMPILER_LAUNCHER "")
    set(header ${CMAKE_CURRENT_BINARY_DIR}/CMakeFiles/${name}.dir/cmake_pch.hxx)
    add_custom_command(
      OUTPUT ${header}.pch.sum
      COMMAND bash ${CMAKE_SOURCE_DIR}/cmake/header_checksum.sh ${header}.pch.sum
              ${CMAKE_CXX_COMPILER} -std=c++20 -I${CMAKE_SOURCE_DIR} -I${CMAKE_SOURCE_DIR}/src
              -DGLM_FORCE_CTOR_INIT -DGLM_ENABLE_EXPERIMENTAL ${header}
      DEPENDS $<TARGET_OBJECTS:${name}> ${CMAKE_SOURCE_DIR}/cmake/header_checksum.sh
      COMMENT "Checksum of the precompiled headers" VERBATIM)
    add_custom_target(${name}_checksum DEPENDS ${header}.pch.sum)
  endif()
endfunction()

# lumivex_use_precompiled(TARGET [SET])
function(lumivex_use_precompiled target)
  set(name precompiled)
  if(ARGN)
    set(name ${ARGN})
  endif()
  target_precompile_headers(${target} REUSE_FROM ${name})
  target_include_directories(${target} PRIVATE ${CMAKE_SOURCE_DIR})
  target_compile_options(${target} PRIVATE $<TARGET_PROPERTY:${name},COMPILE_OPTIONS>)
  if(TARGET ${name}_checksum)
    add_dependencies(${target} ${name}_checksum)
  endif()
endfunction()

# Named without their full path, so that the result is the same in every checkout and can be cached.
set(LUMIVEX_ENGINE_HEADERS <cmake/precompiled.h> <cmake/precompiled_engine.h>)
lumivex_precompile(precompiled HEADERS <cmake/precompiled.h>)
lumivex_precompile(precompiled_upper UPPER HEADERS ${LUMIVEX_ENGINE_HEADERS})
set(LUMIVEX_UPPER_LAYERS net updates battle ui app devhooks)

# Runs before anything is compiled and stops at an include that points up the list.
file(GLOB_RECURSE LUMIVEX_ALL_SOURCES CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/*.h ${CMAKE_SOURCE_DIR}/src/*.cpp)
set(LAYERS_STAMP ${CMAKE_BINARY_DIR}/layers.stamp)
add_custom_command(
  OUTPUT ${LAYERS_STAMP}
  COMMAND ${CMAKE_COMMAND} "-DLAYERS=${LUMIVEX_LAYERS}" -DSOURCE=${CMAKE_SOURCE_DIR}/src -DSTAMP=${LAYERS_STAMP}
          -P ${CMAKE_SOURCE_DIR}/cmake/check_layers.cmake
  DEPENDS ${LUMIVEX_ALL_SOURCES} ${CMAKE_SOURCE_DIR}/cmake/check_layers.cmake
  COMMENT "Checking that no include points at a higher layer"
  VERBATIM)
add_custom_target(layers DEPENDS ${LAYERS_STAMP})

set(lower "")
foreach(layer IN LISTS LUMIVEX_LAYERS)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${layer}/*.cpp)
  list(FILTER sources EXCLUDE REGEX "/app/main\\.cpp$")
  if(NOT sources)
    continue()
  endif()
  add_library(${layer} STATIC ${sources})
  add_dependencies(${layer} layers)
  target_include_directories(${layer} PUBLIC ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${layer} PUBLIC ${lower} fmt::fmt Threads::Threads)
  if(layer IN_LIST LUMIVEX_UPPER_LAYERS)
    lumivex_use_precompiled(${layer} precompiled_upper)
  else()
    lumivex_use_precompiled(${layer})
  endif()
  if(layer STREQUAL "engine")
    target_link_libraries(${layer} PRIVATE PkgConfig::ENGINE_LIBS CURL::libcurl spdlog::spdlog)
  endif()
  set(lower ${layer})
  list(APPEND LUMIVEX_BUILT_LAYERS ${layer})
endforeach()

if(EXISTS ${CMAKE_SOURCE_DIR}/src/app/main.cpp)
  add_executable(lumivex ${CMAKE_SOURCE_DIR}/src/app/main.cpp)
  target_link_libraries(lumivex PRIVATE app)
endif()

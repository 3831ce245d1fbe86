# The package folder: what the program reads and never writes. Built-in resources lie below resources/, archives
# below data/. Hand-written resources and the fonts of the system are copied in; the sample content is generated.
set(LUMIVEX_PACKAGE ${CMAKE_SOURCE_DIR}/build/package)

set(fonts
    /usr/share/fonts/truetype/quicksand/Quicksand-Medium.ttf=LumivexVN.ttf
    /usr/share/fonts/truetype/quicksand/Quicksand-Bold.ttf=LumivexDisplayVN.ttf
    /usr/share/fonts/truetype/dejavu/DejaVuSans.ttf=Signs.ttf
    /usr/share/fonts/truetype/ancient-scripts/Symbola_hint.ttf=Emoji.ttf)
file(GLOB_RECURSE resources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/resources/*)

set(copied "")
foreach(pair IN LISTS fonts)
  string(REPLACE "=" ";" pair ${pair})
  list(GET pair 0 from)
  list(GET pair 1 name)
  set(to ${LUMIVEX_PACKAGE}/resources/Fonts/${name})
  add_custom_command(OUTPUT ${to} COMMAND ${CMAKE_COMMAND} -E copy ${from} ${to} DEPENDS ${from} COMMENT "Font ${name}" VERBATIM)
  list(APPEND copied ${to})
endforeach()
foreach(from IN LISTS resources)
  file(RELATIVE_PATH name ${CMAKE_SOURCE_DIR}/resources ${from})
  set(to ${LUMIVEX_PACKAGE}/resources/${name})
  add_custom_command(OUTPUT ${to} COMMAND ${CMAKE_COMMAND} -E copy ${from} ${to} DEPENDS ${from} COMMENT "Resource ${name}" VERBATIM)
  list(APPEND copied ${to})
endforeach()
add_custom_target(package_files ALL DEPENDS ${copied})

# Fonts and icons of the theme, embedded in the toolkit library: the fonts are derived from Debian's at build time,
# the icons are those that src/toolkit/look/icons.txt names.
set(look_sources ${CMAKE_SOURCE_DIR}/src/toolkit/look)
set(look_build ${CMAKE_BINARY_DIR}/look)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${look_sources}/icons.txt)

find_path(DEJAVU_FOLDER DejaVuSansCondensed.ttf PATHS /usr/share/fonts/truetype/dejavu REQUIRED)
find_path(ICON_FOLDER printer.svg PATHS /usr/share/bootstrap-icons/svg REQUIRED)
find_program(DEBIAN_PYTHON python3 PATHS /usr/bin NO_DEFAULT_PATH REQUIRED)  # the one that has python3-fonttools

set(fonts)
set(entries "    <file alias=\"icons.txt\">${look_sources}/icons.txt</file>\n")
string(APPEND entries "    <file alias=\"program.svg\">${CMAKE_SOURCE_DIR}/data/desktop/business-suite.svg</file>\n")
foreach(font Text Text-Bold Amount Amount-Bold ArabicText ArabicText-Bold ArabicAmount ArabicAmount-Bold Latin Latin-Bold)
  list(APPEND fonts ${look_build}/${font}.ttf)
  string(APPEND entries "    <file alias=\"fonts/${font}.ttf\">${look_build}/${font}.ttf</file>\n")
endforeach()
file(STRINGS ${look_sources}/icons.txt icons REGEX "^[^#]")
foreach(icon ${icons})
  string(REGEX REPLACE "^[0-9]+ " "" icon ${icon})
  string(APPEND entries "    <file alias=\"icons/${icon}.svg\">${ICON_FOLDER}/${icon}.svg</file>\n")
endforeach()
file(CONFIGURE OUTPUT ${look_build}/look.qrc CONTENT "<RCC>\n  <qresource prefix=\"/look\">\n${entries}  </qresource>\n</RCC>\n")

add_custom_command(
  OUTPUT ${fonts}
  COMMAND ${DEBIAN_PYTHON} ${CMAKE_SOURCE_DIR}/tools/derive-fonts.py ${DEJAVU_FOLDER} ${look_build}
  DEPENDS ${CMAKE_SOURCE_DIR}/tools/derive-fonts.py
  COMMENT "Deriving the fonts")
add_custom_command(
  OUTPUT ${look_build}/look.cpp
  COMMAND Qt6::rcc --name look --output ${look_build}/look.cpp ${look_build}/look.qrc
  DEPENDS ${look_build}/look.qrc ${fonts}
  COMMENT "Embedding fonts and icons")
set_source_files_properties(${look_build}/look.cpp PROPERTIES SKIP_AUTOMOC ON SKIP_PRECOMPILE_HEADERS ON)
target_sources(toolkit PRIVATE ${look_build}/look.cpp)

# Compiler settings and outside libraries, the same for every target: one precompiled header serves them all,
# and the compiler accepts it only where options and definitions are equal.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_AUTOMOC ON)
set(CMAKE_AUTOGEN_ORIGIN_DEPENDS OFF)  # folders compile side by side
set(CMAKE_CXX_FLAGS_QUICK "-O0")
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -DNDEBUG")
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
if(CMAKE_SYSTEM_PROCESSOR MATCHES "x86_64|AMD64")
  # The compiler may copy eight bytes through an MMX register, and long doubles, which SQLite reckons with, fail afterwards.
  add_compile_options(-mno-mmx)
endif()
option(SUITE_SANITIZE "address and undefined-behaviour sanitizers" OFF)

find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()

find_program(CCACHE ccache)
if(CCACHE)
  # Without the sloppiness ccache stores nothing that uses a precompiled header; the base folder lets checkouts beside
  # each other share what they compiled. The header's sum stands for its 150 MB, which differ from checkout to checkout.
  cmake_path(GET CMAKE_SOURCE_DIR PARENT_PATH checkouts)
  set(CMAKE_CXX_COMPILER_LAUNCHER
      ${CMAKE_COMMAND} -E env CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
      CCACHE_BASEDIR=${checkouts} CCACHE_NOHASHDIR=1 CCACHE_INODECACHE=1 CCACHE_DEPEND=1 CCACHE_PCH_EXTSUM=1
      ${CCACHE})
  set(CMAKE_C_COMPILER_LAUNCHER ${CMAKE_CXX_COMPILER_LAUNCHER})
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/cmake/Precompiled.h)
  file(READ ${CMAKE_SOURCE_DIR}/cmake/Precompiled.h included)
  file(READ ${CMAKE_CURRENT_LIST_FILE} flags)
  file(GLOB installed /var/lib/dpkg/info/qt6-base-dev*.md5sums /var/lib/dpkg/info/libstdc++-*-dev*.md5sums)
  foreach(list ${installed})
    file(MD5 ${list} sum)
    string(APPEND included ${sum})
  endforeach()
  string(MD5 sum "${included}${flags}${CMAKE_CXX_COMPILER_VERSION}${CMAKE_BUILD_TYPE}")
  file(WRITE ${CMAKE_BINARY_DIR}/CMakeFiles/suite_pch.dir/cmake_pch.hxx.gch.sum ${sum})
endif()

find_package(Qt6 6.4 REQUIRED COMPONENTS Core Gui Widgets PrintSupport Network Charts SerialPort Svg)
find_package(PkgConfig REQUIRED)
pkg_check_modules(SQLITE REQUIRED IMPORTED_TARGET sqlite3)
pkg_check_modules(LIBZIP REQUIRED IMPORTED_TARGET libzip)
pkg_check_modules(SODIUM REQUIRED IMPORTED_TARGET libsodium)
pkg_check_modules(FREEXL REQUIRED IMPORTED_TARGET freexl)
find_package(GTest REQUIRED)

add_library(suite_common INTERFACE)
target_compile_options(suite_common INTERFACE -fPIC -Wall -Wextra -Wshadow -Wnon-virtual-dtor
                       -Woverloaded-virtual -Winvalid-pch)
if(CMAKE_UNITY_BUILD)  # files compiled together see each other's names: a local one may be called the same
  target_compile_options(suite_common INTERFACE -Wno-shadow -Wno-subobject-linkage)
endif()
if(SUITE_SANITIZE)
  target_compile_options(suite_common INTERFACE -fsanitize=address,undefined -fno-omit-frame-pointer)
  target_link_options(suite_common INTERFACE -fsanitize=address,undefined)
endif()
target_compile_definitions(suite_common INTERFACE QT_NO_CAST_TO_ASCII QT_NO_KEYWORDS
                           QT_NO_FOREACH QT_WARN_DEPRECATED_UP_TO=0x060400)
target_include_directories(suite_common INTERFACE ${CMAKE_SOURCE_DIR}/src)
target_link_libraries(suite_common INTERFACE Qt6::Core Qt6::Gui Qt6::Widgets Qt6::PrintSupport Qt6::Network
                      Qt6::Charts Qt6::SerialPort Qt6::Svg PkgConfig::SQLITE PkgConfig::LIBZIP PkgConfig::SODIUM
                      PkgConfig::FREEXL)

add_library(suite_pch STATIC ${CMAKE_SOURCE_DIR}/cmake/Precompiled.cpp)
target_link_libraries(suite_pch PRIVATE suite_common)
target_precompile_headers(suite_pch PRIVATE ${CMAKE_SOURCE_DIR}/cmake/Precompiled.h)

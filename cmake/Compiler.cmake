# One language level, one set of warnings, one compiler cache for the whole project.

if(NOT CMAKE_CXX_COMPILER_ID STREQUAL "Clang" OR CMAKE_CXX_COMPILER_VERSION VERSION_LESS 19)
  message(FATAL_ERROR
    "Tindrel is built with clang 19 or later: GCC 12 miscompiles coroutines without a warning. "
    "Use a preset, for example: cmake --preset release")
endif()

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -g1 -DNDEBUG")

# Designated initializers name what differs from the defaults.
add_compile_options(-Wall -Wextra -Werror -Wno-missing-designated-field-initializers)
if(EXISTS /usr/include/c++/12) # Debian 12's standard library uses what it calls deprecated.
  add_compile_options(-U__DEPRECATED)
endif()
# What takes the place of what later ones call deprecated is missing in Qt 6.4.
add_compile_definitions(QT_WARN_DEPRECATED_UP_TO=0x060400)
add_link_options(-fuse-ld=lld-19)

option(TINDREL_SANITIZERS "Build with the address and undefined-behaviour sanitizers" OFF)
if(TINDREL_SANITIZERS)
  # Objects of the web engine have no type that could be checked.
  add_compile_options(-fsanitize=address,undefined -fno-sanitize=vptr -fno-omit-frame-pointer)
  add_link_options(-fsanitize=address,undefined)
endif()

# The base folder makes the cache work across checkouts.
find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER
    ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 ${CCACHE})
  set(CMAKE_C_COMPILER_LAUNCHER ${CMAKE_CXX_COMPILER_LAUNCHER})
endif()

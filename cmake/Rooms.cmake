# A room is a folder with one library. Its sources, QML files and tests lie side by side:
#   thing.h, thing.cpp     the code
#   Thing.qml              the view, when the room has a QML_URI
#   thing_test.cpp         its tests, all in one executable `<room>_tests`
#   main.cpp               left to an executable of its own
#   CMakeLists.txt         in a folder further down: that folder is built by itself
# Files are found by name, so that adding one changes no list.

include(GoogleTest)

# tindrel_room(NAME
#   [QML_URI Tindrel.Thing]   makes the room a QML module too
#   [LINK target...]          public dependencies
#   [TEST_LINK target...]     what only its tests need
#   [GUI_TESTS]               tests run with a window on a display of their own
#   [RESOURCES file...])      more files of the QML module; its pictures (svg, png, jpg) are found by themselves
function(tindrel_room name)
  cmake_parse_arguments(ROOM "GUI_TESTS" "QML_URI" "LINK;TEST_LINK;RESOURCES" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp *.h)
  file(GLOB_RECURSE tests CONFIGURE_DEPENDS *_test.cpp)
  list(REMOVE_ITEM sources ${tests} "${CMAKE_CURRENT_SOURCE_DIR}/main.cpp")
  file(GLOB_RECURSE separate CONFIGURE_DEPENDS */CMakeLists.txt)
  foreach(file ${separate})
    get_filename_component(folder "${file}" DIRECTORY)
    list(FILTER sources EXCLUDE REGEX "^${folder}/")
  endforeach()

  tindrel_rescan_new_files(${name} "${sources}")

  if(ROOM_QML_URI)
    # The linter looks up types of properties only in the modules named here.
    set(modules QtQuick)
    if("services" IN_LIST ROOM_LINK)
      list(APPEND modules Tindrel.Services)
    endif()
    if("cards" IN_LIST ROOM_LINK)
      list(APPEND modules Tindrel.Cards)
    endif()
    tindrel_qml_room(${name} "${ROOM_QML_URI}" "${sources}" "${ROOM_RESOURCES}" "${modules}")
  elseif(sources)
    add_library(${name} STATIC ${sources})
    set_target_properties(${name} PROPERTIES LINKER_LANGUAGE CXX)
  endif()
  target_include_directories(${name} PUBLIC "${CMAKE_SOURCE_DIR}/src")
  target_link_libraries(${name} PUBLIC ${ROOM_LINK})

  if(tests)
    add_executable(${name}_tests ${tests})
    set(support tests_support)
    if(ROOM_GUI_TESTS)
      set(support tests_support_gui)
    endif()
    target_link_libraries(${name}_tests PRIVATE ${name} ${ROOM_TEST_LINK} ${support})
    tindrel_rescan_new_files(${name}_tests "${tests}")
    if(ROOM_QML_URI)
      target_link_libraries(${name}_tests PRIVATE ${name}plugin)
    endif()
    tindrel_register_tests(${name}_tests)
  endif()
endfunction()

# moc looks at a target again only when one of its old files has changed, and would miss a new header.
function(tindrel_rescan_new_files target files)
  set(list "${CMAKE_CURRENT_BINARY_DIR}/${target}_files.txt")
  set(known "")
  if(EXISTS "${list}")
    file(READ "${list}" known)
  endif()
  if(NOT known STREQUAL files)
    file(REMOVE "${CMAKE_CURRENT_BINARY_DIR}/${target}_autogen/timestamp")
    file(WRITE "${list}" "${files}")
  endif()
endfunction()

function(tindrel_register_tests target)
  gtest_discover_tests(${target} DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60
    TEST_PREFIX "${target}." PROPERTIES TIMEOUT 300)
endfunction()

function(tindrel_qml_room name uri sources resources modules)
  file(GLOB_RECURSE qml RELATIVE "${CMAKE_CURRENT_SOURCE_DIR}" CONFIGURE_DEPENDS *.qml *.js)
  foreach(file ${qml})
    # The type's name is the file's, whatever folder of the room it lies in.
    get_filename_component(alias "${file}" NAME)
    set_source_files_properties("${file}" PROPERTIES QT_RESOURCE_ALIAS "${alias}")
    file(STRINGS "${file}" singleton REGEX "^pragma Singleton" LIMIT_COUNT 1)
    if(singleton)
      set_source_files_properties("${file}" PROPERTIES QT_QML_SINGLETON_TYPE TRUE)
    endif()
    # For files that import a module whose own description is faulty.
    file(STRINGS "${file}" unchecked REGEX "^// qmllint skip" LIMIT_COUNT 1)
    if(unchecked)
      set_source_files_properties("${file}" PROPERTIES QT_QML_SKIP_QMLLINT TRUE)
    endif()
  endforeach()
  file(GLOB_RECURSE pictures RELATIVE "${CMAKE_CURRENT_SOURCE_DIR}" CONFIGURE_DEPENDS *.svg *.png *.jpg)
  qt_add_qml_module(${name} STATIC
    URI "${uri}"
    VERSION 1.0
    RESOURCE_PREFIX /qt-project.org/imports
    NO_CACHEGEN
    DEPENDENCIES ${modules}
    SOURCES ${sources}
    QML_FILES ${qml}
    RESOURCES ${pictures} ${resources})
  # Shaders lie beside the QML file that uses them: folder/name.frag becomes folder/name.frag.qsb.
  file(GLOB_RECURSE shaders RELATIVE "${CMAKE_CURRENT_SOURCE_DIR}" CONFIGURE_DEPENDS *.frag *.vert)
  if(shaders)
    string(REPLACE "." "/" path "${uri}")
    qt_add_shaders(${name} ${name}_shaders BATCHABLE QUIET PREFIX "/qt-project.org/imports/${path}" FILES ${shaders})
  endif()
  # The generated type registration includes headers by their bare names.
  file(GLOB_RECURSE headers RELATIVE "${CMAKE_CURRENT_SOURCE_DIR}" *.h)
  set(folders "${CMAKE_CURRENT_SOURCE_DIR}")
  foreach(header ${headers})
    get_filename_component(folder "${CMAKE_CURRENT_SOURCE_DIR}/${header}" DIRECTORY)
    list(APPEND folders "${folder}")
  endforeach()
  list(REMOVE_DUPLICATES folders)
  target_include_directories(${name} PRIVATE ${folders})
endfunction()

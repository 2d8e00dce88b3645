# suite_folder(NAME [USES FOLDER...]): src/NAME as a library. It sees the folders that it names and what these see.
function(suite_folder name)
  cmake_parse_arguments(arg "" "" "USES" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${name}/*.cpp)
  file(GLOB_RECURSE headers CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${name}/*.h)
  file(GLOB_RECURSE resources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${name}/*.qrc)
  if(sources)
    add_library(${name} STATIC ${sources} ${headers} ${resources})
    suite_target(${name} ${arg_USES})
    suite_group(${name} ${sources})
    if(resources)
      set_target_properties(${name} PROPERTIES AUTORCC ON)
    endif()
  else()
    add_library(${name} INTERFACE)
    target_link_libraries(${name} INTERFACE suite_common ${arg_USES})
  endif()
  set_property(GLOBAL APPEND PROPERTY SUITE_FOLDERS ${name})
  suite_check_includes(${name} "${arg_USES}" ${sources} ${headers})
endfunction()

# Where several files are compiled as one, those of one subfolder go together, so that a new file disturbs no other.
function(suite_group name)
  set_target_properties(${name} PROPERTIES UNITY_BUILD_MODE GROUP)
  foreach(source ${ARGN})
    cmake_path(GET source PARENT_PATH folder)
    cmake_path(RELATIVE_PATH folder BASE_DIRECTORY ${CMAKE_SOURCE_DIR}/src)
    string(MAKE_C_IDENTIFIER ${folder} group)
    set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${group})
  endforeach()
endfunction()

# An include of a folder that src/NAME doesn't see stops the build, with file and line.
function(suite_check_includes name uses)
  set(seen ${name})
  foreach(folder ${uses})
    get_property(further GLOBAL PROPERTY SUITE_SEEN_BY_${folder})
    list(APPEND seen ${further})
  endforeach()
  set_property(GLOBAL PROPERTY SUITE_SEEN_BY_${name} ${seen})
  file(GLOB unseen RELATIVE ${CMAKE_SOURCE_DIR}/src ${CMAKE_SOURCE_DIR}/src/*)
  list(REMOVE_ITEM unseen ${seen})
  string(JOIN "|" unseen ${unseen})
  set(stamp ${CMAKE_BINARY_DIR}/includes/${name}.checked)
  add_custom_command(
    OUTPUT ${stamp}
    COMMAND sh -c "! grep -rnE '^ *# *include +\"(${unseen})/' src/${name} || { echo 'CMakeLists.txt names no such folder for ${name}'; exit 1; }"
    COMMAND ${CMAKE_COMMAND} -E touch ${stamp}
    WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
    DEPENDS ${ARGN}
    COMMENT "Checking the includes of ${name}"
    VERBATIM)
  add_custom_target(${name}-includes DEPENDS ${stamp})  # waits for no other folder, as a source of the library would
  add_dependencies(${name} ${name}-includes)
endfunction()

function(suite_target target)
  target_link_libraries(${target} PUBLIC suite_common ${ARGN})
  target_precompile_headers(${target} REUSE_FROM suite_pch)
endfunction()

# Tests and benchmarks know where the starter databases were built and where the sources lie.
function(suite_checker target root)
  suite_target(${target} ${ARGN})
  set_target_properties(${target} PROPERTIES UNITY_BUILD OFF)  # fixtures of the same name are common
  target_include_directories(${target} PRIVATE ${CMAKE_SOURCE_DIR}/${root})
  target_compile_definitions(${target} PRIVATE SUITE_BUILD_DIR="${CMAKE_BINARY_DIR}"
                             SUITE_SOURCE_DIR="${CMAKE_SOURCE_DIR}")
endfunction()

# tests/NAME/*.cpp become the program test-NAME, one ctest entry for each test; tests/support/ helps all of them.
# tests/hostile/, tests/journey/ and tests/tools/ mirror no folder and see the whole program.
function(suite_tests)
  include(GoogleTest)
  file(GLOB_RECURSE support CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/support/*.cpp)
  add_library(test-support STATIC ${support})
  suite_checker(test-support tests sheets GTest::gmock)
  # Each file of tests/libraries/ stands in for a library of another maker, which the program loads by its path.
  file(GLOB libraries CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/libraries/*.cpp)
  foreach(source ${libraries})
    get_filename_component(name ${source} NAME_WE)
    add_library(test-library-${name} MODULE ${source})
    set_target_properties(test-library-${name} PROPERTIES PREFIX "" OUTPUT_NAME ${name}
                          LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/test-libraries)
    add_dependencies(test-support test-library-${name})
  endforeach()
  get_property(folders GLOBAL PROPERTY SUITE_FOLDERS)
  foreach(folder ${folders} hostile journey tools)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${folder}/*.cpp)
    if(NOT sources)
      continue()
    endif()
    set(library app)
    if(folder IN_LIST folders)
      set(library ${folder})
    endif()
    add_executable(test-${folder} ${sources})
    suite_checker(test-${folder} tests test-support ${library})
    add_dependencies(test-${folder} starter-data)
    if(folder STREQUAL tools)  # they run and install them
      add_dependencies(test-tools business-suite sqlrun signupdate runcases)
    endif()
    if(folder STREQUAL journey)
      add_dependencies(test-journey sqlrun)
    endif()
    # The time limits only end what hangs: on a busy machine some tests take minutes.
    gtest_discover_tests(test-${folder} TEST_PREFIX ${folder}. DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 900 NO_PRETTY_VALUES
                         PROPERTIES LABELS ${folder} TIMEOUT 900 ENVIRONMENT QT_QPA_PLATFORM=offscreen
                         ENVIRONMENT_MODIFICATION LC_ALL=set:C.UTF-8)  # a list of two in one property falls apart here
  endforeach()

  file(GLOB_RECURSE files CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/tests ${CMAKE_SOURCE_DIR}/tests/cases/*.cases)
  foreach(file ${files})
    add_test(NAME ${file} COMMAND runcases tests/${file} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    set_tests_properties(${file} PROPERTIES LABELS cases TIMEOUT 900 ENVIRONMENT "LC_ALL=C.UTF-8")
  endforeach()

  # Those of scans also where the steps of cells are written in another way.
  foreach(file Scanning Pieces)
    foreach(way WithPlace InSharedScript)
      set(folder tests/cases/document/starter)
      add_test(NAME cases/document/starter/${file}.${way}
               COMMAND runcases --head ${folder}/${way}.head ${folder}/${file}.cases WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
      set_tests_properties(cases/document/starter/${file}.${way} PROPERTIES LABELS cases TIMEOUT 900
                           ENVIRONMENT "LC_ALL=C.UTF-8")
    endforeach()
  endforeach()

  # Papers are typed as ever where a shop has switched on kinds of business that they don't need.
  foreach(file CashIn CorrectedInvoices Payments)
    set(folder tests/cases/document/starter)
    add_test(NAME cases/document/starter/${file}.AllKinds
             COMMAND runcases --passing --head ${folder}/AllKinds.head ${folder}/${file}.cases WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    set_tests_properties(cases/document/starter/${file}.AllKinds PROPERTIES LABELS cases TIMEOUT 900 ENVIRONMENT "LC_ALL=C.UTF-8")
  endforeach()

  # So they are where an input method brings the letters.
  foreach(file ChequeBanks Currencies TypedOn)
    set(folder tests/cases/document/starter)
    add_test(NAME cases/document/starter/${file}.Composed COMMAND runcases --composed ${folder}/${file}.cases
             WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    set_tests_properties(cases/document/starter/${file}.Composed PROPERTIES LABELS cases TIMEOUT 900 ENVIRONMENT "LC_ALL=C.UTF-8")
  endforeach()

  # And where shops' copies, with a variant of their own, take the place of all document forms.
  foreach(file FromDocuments LinesLeft NotRegistered Production StockPapers StockTransfer Together)
    set(folder tests/cases/document/starter)
    add_test(NAME cases/document/starter/${file}.Copies COMMAND runcases --copies ${folder}/${file}.cases
             WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    set_tests_properties(cases/document/starter/${file}.Copies PROPERTIES LABELS cases TIMEOUT 900 ENVIRONMENT "LC_ALL=C.UTF-8")
  endforeach()

  # The same cases once more with hostile text, and the walk over all commands; both are shared among processes.
  list(TRANSFORM files PREPEND ${CMAKE_SOURCE_DIR}/tests/)
  set(shares 16)
  foreach(share RANGE 1 ${shares})
    add_test(NAME hostile.Cases.${share} COMMAND runcases --hostile --share ${share}/${shares} ${files})
    add_test(NAME hostile.Walk.${share}
             COMMAND runcases --share ${share}/${shares} ${CMAKE_SOURCE_DIR}/tests/hostile/Walk.cases)
    set_tests_properties(hostile.Cases.${share} hostile.Walk.${share} PROPERTIES LABELS hostile TIMEOUT 1200
                         COST 100 ENVIRONMENT "LC_ALL=C.UTF-8")  # the longest begin first
  endforeach()

  # And every twelfth of them through the network driver; SUITE_THROUGH_NETWORK=1 sends all.
  foreach(share 1 13)
    add_test(NAME network.Cases.${share} COMMAND runcases --share ${share}/24 ${files})
    set_tests_properties(network.Cases.${share} PROPERTIES LABELS network TIMEOUT 900
                         ENVIRONMENT "LC_ALL=C.UTF-8;SUITE_THROUGH_NETWORK=1")
  endforeach()

  add_test(NAME tools.CommandListIsCurrent
           COMMAND sh -c "$<TARGET_FILE:listcommands> --markdown | diff ${CMAKE_SOURCE_DIR}/doc/commands.md -")
  set_tests_properties(tools.CommandListIsCurrent PROPERTIES LABELS tools)
endfunction()

# bench/NAME/*.cpp become the program bench-NAME; bench/company/ measures the whole program. Each is a test, too: it runs
# once on little data, to see that it reaches its end. The limit only ends what hangs.
function(suite_benchmarks)
  get_property(folders GLOBAL PROPERTY SUITE_FOLDERS)
  foreach(folder ${folders} company)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/bench/${folder}/*.cpp)
    if(NOT sources)
      continue()
    endif()
    set(library app)
    if(folder IN_LIST folders)
      set(library ${folder})
    endif()
    if(NOT sources MATCHES "/Main.cpp")
      list(APPEND sources ${CMAKE_SOURCE_DIR}/bench/support/Main.cpp)
    endif()
    add_executable(bench-${folder} ${sources})
    suite_checker(bench-${folder} bench ${library})
    if(folder MATCHES "^(forms|company)$")  # they open the starter company as the tests do
      target_link_libraries(bench-${folder} PRIVATE test-support)
      target_include_directories(bench-${folder} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
    endif()
    add_dependencies(bench-${folder} starter-data)
    add_test(NAME bench.${folder} COMMAND bench-${folder})
    set_tests_properties(bench.${folder} PROPERTIES LABELS bench TIMEOUT 900 ENVIRONMENT "LC_ALL=C.UTF-8;SUITE_TRIAL=1")
  endforeach()
endfunction()

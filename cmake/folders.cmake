# One library and one test program a folder. A new source file is picked up by itself.

set(TRIMWELL_FOLDERS "" CACHE INTERNAL "")
if(PROJECT_IS_TOP_LEVEL AND NOT DEFINED TRIMWELL_TESTS)  # other projects link the libraries
  option(BUILD_TESTING "Build the tests, unless TRIMWELL_TESTS says otherwise" ON)
  set(TRIMWELL_TESTS ${BUILD_TESTING})
endif()
if(TRIMWELL_TESTS)
  enable_testing()
  find_package(GTest REQUIRED)
  trimwell_way(test OPTIONS -O0 HEADERS <fstream> <random> <gmock/gmock.h> <gtest/gtest.h> LINKS GTest::gmock)
  # Independent decoders judge the files that we write.
  find_package(JPEG REQUIRED)
  find_package(PNG REQUIRED)
  find_package(GIF REQUIRED)
  set(TRIMWELL_JUDGES JPEG::JPEG PNG::PNG GIF::GIF)
  # Only this one file knows where the sources lie, so that ccache serves the tests of every checkout.
  add_library(source_folder STATIC tests/source_folder.cpp)
  target_include_directories(source_folder PRIVATE ${PROJECT_SOURCE_DIR})
  target_compile_definitions(source_folder PRIVATE TRIMWELL_SOURCE_DIR="${PROJECT_SOURCE_DIR}")
endif()

# Adds the library of `folder` (src/imaging/core is trimwell_imaging_core) and, where tests/ has its mirror,
# test_imaging_core.
#   HOT      pixel loops, compiled for speed
#   DIALOGS  its tests open dialogs, and get the driver
#   USES     the only folders that it links, where it needs few of those above it
#   WITHOUT  folders below this one that are libraries of their own
#   ALONE    files, or folders of files, that are not compiled together with their neighbours
#   LINKS    system libraries
function(trimwell_folder folder)
  cmake_parse_arguments(PARSE_ARGV 1 ARG "HOT;DIALOGS" "" "USES;WITHOUT;ALONE;LINKS")
  string(REGEX REPLACE "^src/" "" place ${folder})
  string(REPLACE "/" "_" name ${place})
  set(target trimwell_${name})

  trimwell_sources(sources ${folder} "${ARG_WITHOUT}")
  trimwell_join_by_folder(sources ALONE ${ARG_ALONE})
  if(sources)
    add_library(${target} STATIC ${sources})
    set(scope PUBLIC)
    if(ARG_HOT)
      trimwell_compile_as(${target} hot)
    else()
      trimwell_compile_as(${target} plain)
    endif()
  else()
    add_library(${target} INTERFACE)
    set(scope INTERFACE)
  endif()
  target_include_directories(${target} ${scope} ${PROJECT_SOURCE_DIR} ${PROJECT_SOURCE_DIR}/src)
  target_compile_features(${target} ${scope} cxx_std_20)
  if(NOT ARG_USES)
    set(ARG_USES ${TRIMWELL_FOLDERS})
  endif()
  target_link_libraries(${target} ${scope} ${ARG_USES} ${ARG_LINKS})
  set(TRIMWELL_FOLDERS ${target} ${TRIMWELL_FOLDERS} CACHE INTERNAL "")

  string(REGEX REPLACE "(^|;)src/" "\\1tests/" without_tests "${ARG_WITHOUT}")
  trimwell_tests(test_${name} tests/${place} "${without_tests}" ${target})
  if(ARG_DIALOGS AND TARGET test_${name})
    target_link_libraries(test_${name} PRIVATE window_driver)
  endif()
endfunction()

# A test program of all sources below `folder`, linked with `libraries`; none when there are no sources.
function(trimwell_tests target folder without)
  if(NOT TRIMWELL_TESTS)
    return()
  endif()
  trimwell_sources(sources ${folder} "${without}")
  if(NOT sources)
    return()
  endif()
  add_executable(${target} ${sources})
  trimwell_compile_as(${target} test)
  target_include_directories(${target} PRIVATE ${PROJECT_SOURCE_DIR} ${PROJECT_SOURCE_DIR}/src)
  target_link_libraries(${target} PRIVATE ${ARGN} ${TRIMWELL_JUDGES} GTest::gmock GTest::gtest_main)
  target_link_libraries(${target} PRIVATE source_folder)
  add_test(NAME ${target} COMMAND ${target} --gtest_brief=1)
endfunction()

function(trimwell_sources result folder without)
  file(GLOB_RECURSE sources RELATIVE ${PROJECT_SOURCE_DIR} CONFIGURE_DEPENDS ${folder}/*.cpp ${folder}/*.c)
  foreach(inner ${without})
    list(FILTER sources EXCLUDE REGEX "^${inner}(/|$)")
  endforeach()
  set(${result} ${sources} PARENT_SCOPE)
endfunction()

# The plug-in: one shared library of all folders that exports its entry point alone.
function(trimwell_plugin name)
  add_library(${name} SHARED ${PROJECT_SOURCE_DIR}/cmake/plugin.cpp)
  set_target_properties(${name} PROPERTIES PREFIX "" LIBRARY_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR})
  target_link_libraries(${name} PRIVATE ${TRIMWELL_FOLDERS} ${TRIMWELL_LARGE_BLOCKS})
  target_link_options(${name} PRIVATE
    -Wl,--undefined=ENTRYPOINT,--undefined=kPluginPropertyList,--undefined=kPluginTerminology
    -Wl,--version-script=${PROJECT_SOURCE_DIR}/cmake/plugin.map -Wl,--no-undefined -Wl,--gc-sections
    -Wl,-z,nodelete)  # an editor that unloads it between exports would lose the memory that it keeps for the next one
  if(NOT TRIMWELL_SANITIZE)
    # A C++ library of its own: texts and paths that the editor's would release come from the plug-in's own `new`.
    target_link_options(${name} PRIVATE -static-libstdc++)
  endif()
  set_property(TARGET ${name} APPEND PROPERTY LINK_DEPENDS ${PROJECT_SOURCE_DIR}/cmake/plugin.map)
endfunction()

# The host program: its folder as a library, so that tests reach it, and main.
function(trimwell_host name)
  find_package(PNG REQUIRED)
  find_package(JPEG REQUIRED)
  find_package(nlohmann_json REQUIRED)
  pkg_check_modules(ISAL REQUIRED IMPORTED_TARGET libisal)
  trimwell_sources(sources host "host/window;host/main.cpp")
  set(hot host/documents/picture.cpp host/suites/channel_procedures.cpp)
  trimwell_join_by_folder(sources ALONE ${hot})
  add_library(trimwell_host STATIC ${sources})
  trimwell_compile_as(trimwell_host plain)
  set_source_files_properties(${hot} PROPERTIES COMPILE_OPTIONS -O3 SKIP_PRECOMPILE_HEADERS ON)
  target_include_directories(trimwell_host PUBLIC ${PROJECT_SOURCE_DIR})
  target_link_libraries(trimwell_host PUBLIC trimwell_platform trimwell_api
    ZLIB::ZLIB PNG::PNG PkgConfig::ISAL JPEG::JPEG nlohmann_json::nlohmann_json ${CMAKE_DL_LIBS})
  add_executable(${name} host/main.cpp)
  set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR})
  target_link_libraries(${name} PRIVATE trimwell_host ${TRIMWELL_LARGE_BLOCKS})
  trimwell_tests(test_host tests/host "" trimwell_host)
  add_dependencies(${name} trimwell-export)
  trimwell_tests(test_program tests/program tests/program/failing_disk)  # the program as its users run it
  if(TRIMWELL_TESTS)
    add_library(failing_disk MODULE tests/program/failing_disk/failing_disk.c)
    set_target_properties(failing_disk PROPERTIES PREFIX "" LIBRARY_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR})
    target_link_libraries(failing_disk PRIVATE ${CMAKE_DL_LIBS})
    add_dependencies(test_host trimwell-export)  # which lies beside the plug-in too
    add_dependencies(test_program ${name} failing_disk)
  endif()
endfunction()

# The other program of the tests that send messages.
function(trimwell_device_peer name)
  if(NOT TRIMWELL_TESTS)
    return()
  endif()
  add_executable(${name} tests/device_peer/main.cpp)
  trimwell_compile_as(${name} plain)
  target_link_libraries(${name} PRIVATE trimwell_messaging)
  foreach(tests ${ARGN})
    if(TARGET ${tests})
      add_dependencies(${tests} ${name})
    endif()
  endforeach()
endfunction()

# The presets that we ship go beside `program`, where it looks for them. make_presets writes them anew.
function(trimwell_presets program)
  file(GLOB_RECURSE files RELATIVE ${PROJECT_SOURCE_DIR} CONFIGURE_DEPENDS presets/*)
  list(TRANSFORM files REPLACE "^presets" ${PROJECT_BINARY_DIR}/Presets OUTPUT_VARIABLE copies)
  add_custom_command(OUTPUT ${copies} DEPENDS ${files} VERBATIM
    COMMAND ${CMAKE_COMMAND} -E copy_directory ${PROJECT_SOURCE_DIR}/presets $<TARGET_FILE_DIR:${program}>/Presets)
  add_custom_target(presets DEPENDS ${copies})
  add_dependencies(${program} presets)
  if(TARGET test_plugin)
    add_dependencies(test_plugin presets)
  endif()
  add_executable(make_presets scripts/make_presets.cpp)
  target_link_libraries(make_presets PRIVATE trimwell_document)
endfunction()

# Feeds every reader with data that somebody may have damaged: `name` looks for such data by itself and needs Clang, the
# test program goes through what was found before.
option(TRIMWELL_FUZZING "Build the search for data that breaks a reader" OFF)
function(trimwell_fuzzing name)
  if(TRIMWELL_FUZZING)
    find_package(GIF REQUIRED)
    trimwell_sources(sources tests/fuzz tests/fuzz/kept_inputs_test.cpp)
    add_executable(${name} ${sources})
    target_link_libraries(${name} PRIVATE trimwell_host ${TRIMWELL_FOLDERS} GIF::GIF)
    target_link_options(${name} PRIVATE -fsanitize=fuzzer)
  endif()
  trimwell_tests(test_${name} tests/fuzz "tests/fuzz/fuzzer.cpp" trimwell_host ${TRIMWELL_FOLDERS})
endfunction()

# What ./bench measures with: a program that draws photographs, and the loops over pixels on their own. Tests build them
# too, since nobody else would notice that a change has broken one.
option(TRIMWELL_BENCH "Build the benchmarks without the tests" OFF)
function(trimwell_benchmarks)
  if(NOT TRIMWELL_BENCH AND NOT TRIMWELL_TESTS)
    return()
  endif()
  find_package(PNG REQUIRED)
  find_package(benchmark REQUIRED)
  add_executable(make_photo tests/bench/make_photo.cpp)
  target_link_libraries(make_photo PRIVATE PNG::PNG)
  trimwell_sources(sources tests/bench/loops "")
  add_executable(bench_loops ${sources})
  target_compile_options(bench_loops PRIVATE -O3)
  target_link_libraries(bench_loops PRIVATE ${TRIMWELL_FOLDERS} ${TRIMWELL_LARGE_BLOCKS} benchmark::benchmark_main)
endfunction()

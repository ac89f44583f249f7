# How everything is compiled. Results must be the same bytes on every machine: no contraction, no fast math.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_C_STANDARD 17)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_UNITY_BUILD OFF)  # whatever the project around this one does: folders are units already (see units.cmake)
if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE RelWithDebInfo)
endif()
set(CMAKE_CXX_FLAGS_RELWITHDEBINFO "-O2 -g1")
set(CMAKE_C_FLAGS_RELWITHDEBINFO "-O2 -g1")

# Some versions of lcms2 ask for -pthread, and a precompiled header needs the same options everywhere.
add_compile_options(-Wall -Wextra -ffp-contract=off -pthread)
add_compile_options(-Wno-psabi)  # or notes tell how GCC 9 passed pairs on ARM
# Our presets make warnings errors. Newer compilers also warn of what is right, and so does any with -O3.
if(NOT CMAKE_BUILD_TYPE STREQUAL RelWithDebInfo OR CMAKE_CXX_COMPILER_VERSION VERSION_GREATER_EQUAL 13)
  set(CMAKE_COMPILE_WARNING_AS_ERROR OFF)
endif()
if(NOT PROJECT_IS_TOP_LEVEL)  # the project around this one may make warnings errors, and ask for more of them
  add_compile_options(-w)
  set_directory_properties(PROPERTIES SYSTEM ON)  # for its files that include our headers
endif()
# A section for each function and table, so that the linker can leave out of the plug-in what it never calls.
add_compile_options(-ffunction-sections -fdata-sections)
if(CMAKE_CXX_COMPILER_ID STREQUAL Clang)  # which fuzzing needs; it doesn't know all of GCC's pragmas
  add_compile_options(-Wno-unknown-pragmas "SHELL:-Xclang -fno-pch-timestamp")  # the latter for ccache
else()
  # GCC would collect its garbage in every file, which walks the whole precompiled header.
  add_compile_options(-pipe --param=ggc-min-heapsize=524288)
  add_compile_options($<$<COMPILE_LANGUAGE:CXX>:-Wno-subobject-linkage>)  # it takes the files of a unit for headers
endif()

set(TRIMWELL_SANITIZE "" CACHE STRING "Sanitisers to build with, e.g. address,undefined or thread")
if(TRIMWELL_SANITIZE)
  add_compile_options(-fsanitize=${TRIMWELL_SANITIZE} -fno-sanitize-recover=all -fno-omit-frame-pointer)
  # GCC takes some values for unset, and some sizes for endless, when a sanitiser's code stands between them.
  if(CMAKE_CXX_COMPILER_ID STREQUAL GNU)
    add_compile_options(-Wno-maybe-uninitialized -Wno-stringop-overflow)
  endif()
  add_link_options(-fsanitize=${TRIMWELL_SANITIZE})
endif()

find_program(CCACHE ccache)
# Where ccache can't make its folder, it runs no compiler, here `true`: in a package's build, or a container without a home.
execute_process(COMMAND ${CCACHE} true -c -x c++ /dev/null RESULT_VARIABLE ccache_fails OUTPUT_QUIET ERROR_QUIET)
if(NOT ccache_fails AND NOT CMAKE_CXX_COMPILER_LAUNCHER)
  add_compile_options(-fmacro-prefix-map=${PROJECT_SOURCE_DIR}/=)  # or a failed test names a file of another checkout
  # Checkouts in different places share their results, also those made with a precompiled header. Large pages
  # spare the compiler many page faults.
  set(launcher env GLIBC_TUNABLES=glibc.malloc.hugetlb=1 CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1 CCACHE_INODECACHE=1
    CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
  set(CMAKE_C_COMPILER_LAUNCHER ${launcher})
  set(CMAKE_CXX_COMPILER_LAUNCHER ${launcher})
endif()
find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()

# Most of the compiler's time would go into reading the standard library and GoogleTest again for every file. A
# precompiled header fits only one set of options, so there is one for each way of compiling:
#   plain  most folders
#   hot    pixel loops: -O3, and so that loops with choices are vectorised too: nobody reads the flags that
#          floating-point operations leave, and results are the same
#   test   not optimised: tests take longer to optimise than to run
#   qt     the window module and its driver (window.cmake)
set(TRIMWELL_STANDARD_HEADERS <algorithm> <array> <atomic> <charconv> <chrono> <cmath> <cstdint> <filesystem> <functional>
  <map> <memory> <mutex> <numeric> <optional> <set> <span> <string> <string_view> <unordered_map> <variant> <vector>)

# trimwell_way(WAY [OPTIONS …] [HEADERS …] [LINKS …]): HEADERS come beside the standard ones, LINKS bring them.
function(trimwell_way way)
  cmake_parse_arguments(PARSE_ARGV 1 ARG "" "" "OPTIONS;HEADERS;LINKS")
  set(source ${PROJECT_BINARY_DIR}/precompiled_${way}.cpp)
  file(CONFIGURE OUTPUT ${source} CONTENT "")
  add_library(trimwell_precompiled_${way} OBJECT EXCLUDE_FROM_ALL ${source})
  target_compile_options(trimwell_precompiled_${way} PRIVATE ${ARG_OPTIONS})
  target_link_libraries(trimwell_precompiled_${way} PRIVATE ${ARG_LINKS})
  target_precompile_headers(trimwell_precompiled_${way} PRIVATE ${TRIMWELL_STANDARD_HEADERS} ${ARG_HEADERS})
  set_property(TARGET trimwell_precompiled_${way} PROPERTY WAY_OPTIONS ${ARG_OPTIONS})
endfunction()

function(trimwell_compile_as target way)
  get_property(options TARGET trimwell_precompiled_${way} PROPERTY WAY_OPTIONS)
  target_compile_options(${target} PRIVATE ${options} -fPIC)  # programs too, as the header was compiled
  target_precompile_headers(${target} REUSE_FROM trimwell_precompiled_${way})
  get_target_property(c_sources ${target} SOURCES)
  list(FILTER c_sources INCLUDE REGEX "\\.c$")
  set_source_files_properties(${c_sources} PROPERTIES SKIP_PRECOMPILE_HEADERS ON)
endfunction()

trimwell_way(plain)
trimwell_way(hot OPTIONS -O3 -fno-trapping-math)

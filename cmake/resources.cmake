# Puts the files of the folders into `target`, where platform::FindResource finds them: TYPE/NAME is the resource NAME of
# that type.
function(trimwell_resources target)
  list(TRANSFORM ARGN APPEND /*/* OUTPUT_VARIABLE patterns)
  file(GLOB files CONFIGURE_DEPENDS ${patterns})
  set(bytes "")
  set(rows "")
  set(number 0)
  foreach(file ${files})
    string(REGEX MATCH "([^/]+)/([^/]+)$" type_and_name ${file})
    set(label trimwell_resource_${number})
    string(APPEND rows "    {\"${CMAKE_MATCH_1}\", \"${CMAKE_MATCH_2}\", ${label}, ${label}_end},\n")
    # The compiler never opens the file, so without its hash in the source ccache would answer with the old contents.
    file(SHA1 ${file} hash)
    string(APPEND bytes
      "// ${hash}\n"
      "extern \"C\" HIDDEN const unsigned char ${label}[], ${label}_end[];\n"
      "asm(\".section .rodata\\n.balign 16\\n.global ${label}, ${label}_end\\n.hidden ${label}, ${label}_end\\n\"\n"
      "    \"${label}: .incbin \\\"${file}\\\"\\n${label}_end: .byte 0\\n.previous\");\n")
    math(EXPR number "${number} + 1")
  endforeach()
  set(source ${PROJECT_BINARY_DIR}/resources_of_${target}.cpp)
  file(CONFIGURE OUTPUT ${source} @ONLY CONTENT [[
#include "platform/resources.h"
#define HIDDEN __attribute__((visibility("hidden")))
@bytes@
const platform::Resource platform::kResources[] = {
@rows@    {nullptr, nullptr, nullptr, nullptr},
};
]])
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${files})
  target_sources(${target} PRIVATE ${source})
endfunction()

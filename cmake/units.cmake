# The files of one folder are compiled as one unit. They include much the same headers and use the same templates, which
# the compiler then works through once a folder and not once a file: that is most of a build's time. So the private names
# of a file must differ from its neighbours'. Each file still includes what it needs, and compiles alone.
option(TRIMWELL_FILE_BY_FILE "Compile every file on its own: slower from nothing, quicker after a small change" OFF)

# Replaces the C++ files in the variable named `list` by their folders' units. ALONE: files or folders to leave.
# CMake's own unity builds would name the files by absolute paths, and ccache could serve no second checkout.
function(trimwell_join_by_folder list)
  cmake_parse_arguments(PARSE_ARGV 1 ARG "" "" "ALONE")
  if(TRIMWELL_FILE_BY_FILE)
    return()
  endif()
  set(result "")
  set(folders "")
  foreach(file ${${list}})
    cmake_path(GET file PARENT_PATH folder)
    if(file IN_LIST ARG_ALONE OR folder IN_LIST ARG_ALONE OR NOT file MATCHES "\\.cpp$")
      list(APPEND result ${file})
    else()
      list(APPEND folders ${folder})
      string(APPEND includes_of_${folder} "#include \"${file}\"\n")
    endif()
  endforeach()
  list(REMOVE_DUPLICATES folders)
  foreach(folder ${folders})
    set(unit ${PROJECT_BINARY_DIR}/units/${folder}.cpp)
    file(CONFIGURE OUTPUT ${unit} CONTENT "${includes_of_${folder}}")
    list(APPEND result ${unit})
  endforeach()
  set(${list} ${result} PARENT_SCOPE)
endfunction()

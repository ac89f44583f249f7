# cmake --install: the program looks for the plug-in, the window module and the presets beside itself, so they all share
# one folder, and bin/ gets a link to it. Other editors find the plug-in's interface in include/.
function(trimwell_install program)
  set(folder lib/${program})
  # The list of an earlier install may belong to root, and nobody else could write it anew.
  install(CODE "file(REMOVE \"${PROJECT_BINARY_DIR}/install_manifest.txt\")")
  # First the folders, so that all may enter them whatever the umask says. Shared ones that exist keep their rights.
  install(CODE [[
    foreach(shared "" /bin /lib /include)
      if(NOT EXISTS "$ENV{DESTDIR}${CMAKE_INSTALL_PREFIX}${shared}")
        file(INSTALL DESTINATION "${CMAKE_INSTALL_PREFIX}${shared}" TYPE DIRECTORY FILES "")
      endif()
    endforeach()]])
  foreach(own ${folder} include/${program})
    install(DIRECTORY DESTINATION ${own})
  endforeach()
  install(TARGETS ${program} ${ARGN} RUNTIME DESTINATION ${folder} LIBRARY DESTINATION ${folder})
  install(DIRECTORY presets/ DESTINATION ${folder}/Presets)
  install(DIRECTORY api DESTINATION include/${program} FILES_MATCHING PATTERN *.h)
  set(link ${PROJECT_BINARY_DIR}/installed/${program})
  file(MAKE_DIRECTORY ${PROJECT_BINARY_DIR}/installed)
  file(CREATE_LINK ../${folder}/${program} ${link} SYMBOLIC)
  install(FILES ${link} DESTINATION bin)
  if(TRIMWELL_TESTS)
    add_test(NAME installed COMMAND ${PROJECT_SOURCE_DIR}/tests/installed.sh ${PROJECT_BINARY_DIR})
  endif()
endfunction()

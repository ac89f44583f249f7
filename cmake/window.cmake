# The host's window module, the only part that links Qt, and the driver with which tests work its dialogs.
# Nothing here needs moc: no class declares signals or slots.
function(trimwell_window name)
  set(CMAKE_DISABLE_FIND_PACKAGE_XKB ON)  # only for Qt's private headers, and its absence would be reported
  find_package(Qt6 6.4 REQUIRED COMPONENTS Widgets DBus Test)
  set(qt Qt6::Widgets Qt6::DBus)
  # The module's names are visible, so that the driver reaches the very module that the host loads.
  trimwell_way(qt OPTIONS -O1 -fvisibility=default LINKS ${qt} HEADERS
    <QAbstractButton> <QApplication> <QBitmap> <QComboBox> <QCursor> <QDialog> <QIcon> <QImage> <QKeyEvent> <QLabel>
    <QLineEdit> <QMenu> <QMouseEvent> <QPainter> <QPointer> <QScreen> <QStyle> <QStyleOption> <QTimer> <QWidget> <QWindow>)

  trimwell_sources(sources host/window "")
  trimwell_join_by_folder(sources)
  add_library(${name} SHARED ${sources})
  trimwell_compile_as(${name} qt)
  set_target_properties(${name} PROPERTIES PREFIX "" LIBRARY_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR})
  target_include_directories(${name} PRIVATE ${PROJECT_SOURCE_DIR})
  target_link_libraries(${name} PRIVATE ${qt})
  target_link_options(${name} PRIVATE -Wl,--no-undefined)
  if(NOT TRIMWELL_TESTS)
    return()
  endif()

  # The driver's headers name nothing of Qt: a test that only drives needs none of its headers.
  trimwell_sources(sources tests/window/driver "")
  add_library(window_driver STATIC ${sources})
  trimwell_compile_as(window_driver qt)
  target_include_directories(window_driver PUBLIC ${PROJECT_SOURCE_DIR})
  target_link_libraries(window_driver PRIVATE ${qt} Qt6::Test PUBLIC ${name})
  trimwell_tests(test_window_layer tests/window/layer "" window_driver ${qt})  # the module alone, through its suites
  add_test(NAME test_window_layer_at_scale_2 COMMAND test_window_layer --gtest_brief=1)
  set_tests_properties(test_window_layer_at_scale_2 PROPERTIES ENVIRONMENT QT_SCALE_FACTOR=2)
  trimwell_tests(test_paths_against_qt tests/window/paths "" trimwell_imaging_geometry Qt6::Gui)  # an independent renderer
  add_dependencies(test_host ${name})
  add_dependencies(test_program ${name})

  # The whole program under the driver: for tests, and as build/drive for people.
  add_library(program_driver STATIC tests/window/program_driver.cpp)
  trimwell_compile_as(program_driver plain)
  target_link_libraries(program_driver PUBLIC window_driver trimwell_host source_folder)
  add_dependencies(program_driver trimwell-export presets)
  add_executable(drive tests/window/drive.cpp)
  target_link_libraries(drive PRIVATE program_driver)
  add_test(NAME monkey COMMAND drive --random 1 --steps 300 ${PROJECT_SOURCE_DIR}/samples/badge.png)
  add_executable(bench_window tests/bench/window.cpp)
  target_link_libraries(bench_window PRIVATE program_driver)
  set(no_tests driver layer paths wayland drive.cpp program_driver.cpp)
  list(TRANSFORM no_tests PREPEND tests/window/)
  trimwell_tests(test_window tests/window "${no_tests}" program_driver)
  trimwell_tests(test_wayland tests/window/wayland "" program_driver)
  set_property(TEST test_window_layer test_window_layer_at_scale_2 test_window test_wayland
               APPEND PROPERTY ENVIRONMENT LC_ALL=C.UTF-8)  # numbers with a full stop
  foreach(target test_window test_wayland)
    target_sources(${target} PRIVATE tests/formats/decoded_picture.cpp)
  endforeach()
endfunction()

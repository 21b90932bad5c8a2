# What every library, program and test of this project has in common.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)

# The compiler cache serves several build folders of one tree: paths are taken relative to it. A changed comment
# counts: GCC would read a header twice that a precompiled one holds with another text.
find_program(SORVIK_CCACHE ccache)
if(SORVIK_CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env
      CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_COMMENTS=1
      CCACHE_SLOPPINESS=pch_defines,time_macros ${SORVIK_CCACHE})
  # It would read a precompiled header that is still there instead of the headers that have changed since.
  set_property(GLOBAL PROPERTY RULE_LAUNCH_COMPILE "rm -f <OBJECT> &&")
endif()
find_program(SORVIK_LLD ld.lld)
if(SORVIK_LLD)
  add_link_options(-fuse-ld=lld)
endif()

if(CMAKE_UNITY_BUILD)
  add_compile_options(-Wno-subobject-linkage) # is meant for headers, but seen in every source that is included
endif()

# Full builds compile the sources of one folder together, because reading headers takes most of the time.
function(sorvik_join_sources target) # sources...
  set_target_properties(${target} PROPERTIES UNITY_BUILD_MODE GROUP)
  foreach(source ${ARGN})
    cmake_path(RELATIVE_PATH source BASE_DIRECTORY ${CMAKE_SOURCE_DIR} OUTPUT_VARIABLE folder)
    cmake_path(GET folder PARENT_PATH folder)
    string(MAKE_C_IDENTIFIER "${folder}" group)
    set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${group})
  endforeach()
endfunction()

# GCC 13 and later take any reference from a function with temporary arguments for a dangling one. GLib may ask for
# -pthread, which then must stand in all sources, because they share precompiled headers.
add_compile_options(-Wall -Wextra -Wno-dangling-reference -fpch-preprocess -pthread)
# NaN means "no value" all over the program: never -ffast-math.
add_compile_definitions(QT_NO_KEYWORDS QT_NO_CAST_FROM_BYTEARRAY QT_DISABLE_DEPRECATED_BEFORE=0x060400
                        QT_WARN_DEPRECATED_UP_TO=0x060400) # as far as the oldest Qt has substitutes

set(SORVIK_SANITIZE "" CACHE STRING "Sanitizers to build with, for example address,undefined")
if(SORVIK_SANITIZE)
  add_compile_options(-fsanitize=${SORVIK_SANITIZE} -fno-omit-frame-pointer -fno-sanitize-recover=all)
  add_link_options(-fsanitize=${SORVIK_SANITIZE})
endif()

# A folder "linux" or "windows" of the platform layer, of the widgets or of tests is for that system only.
function(sorvik_leave_out_other_system variable folder)
  set(other windows)
  if(WIN32)
    set(other linux)
  endif()
  file(GLOB_RECURSE others CONFIGURE_DEPENDS ${folder}/${other}/*)
  list(REMOVE_ITEM ${variable} "" ${others})
  set(${variable} ${${variable}} PARENT_SCOPE)
endfunction()

# sorvik_library(NAME [FROM folder] USES libraries... [TESTS_USE libraries...] [TESTS_PAINT] [TEST_ENTRIES count]):
# the sources of one folder, and its tests in tests/NAME as one program. TESTS_PAINT gives the tests fonts. CTest
# spreads the tests over several entries, which run side by side. A folder without sources yet only passes on what it
# uses.
function(sorvik_library name)
  cmake_parse_arguments(arg "TESTS_PAINT" "FROM;TEST_ENTRIES" "USES;TESTS_USE" ${ARGN})
  if(NOT arg_FROM)
    set(arg_FROM src/${name})
  endif()
  set(layers ${name})
  foreach(used ${arg_USES})
    get_property(below GLOBAL PROPERTY SORVIK_LAYERS_OF_${used})
    list(APPEND layers ${below})
  endforeach()
  list(REMOVE_DUPLICATES layers)
  set_property(GLOBAL PROPERTY SORVIK_LAYERS_OF_${name} ${layers})
  list(JOIN layers " " allowed)
  set_property(GLOBAL APPEND_STRING PROPERTY SORVIK_LAYERS "${arg_FROM} ${allowed}\n")

  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${arg_FROM}/*.cpp ${arg_FROM}/*.h ${arg_FROM}/*.qrc)
  list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
  if(name MATCHES "^(platform|widgets)$")
    sorvik_leave_out_other_system(sources ${arg_FROM})
  endif()
  set(compiled ${sources})
  list(FILTER compiled INCLUDE REGEX "\\.cpp$")
  if(compiled)
    # AUTORCC would fail in a folder whose name has brackets.
    set(resources ${sources})
    list(FILTER resources INCLUDE REGEX "\\.qrc$")
    qt_add_resources(sources ${resources})
    add_library(${name} STATIC ${sources})
    sorvik_join_sources(${name} ${compiled})
    target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/src ${CMAKE_SOURCE_DIR})
    target_link_libraries(${name} PUBLIC ${arg_USES})
    sorvik_precompile_headers(${name} ${layers})
  else()
    add_library(${name} INTERFACE)
    target_include_directories(${name} INTERFACE ${CMAKE_SOURCE_DIR}/src ${CMAKE_SOURCE_DIR})
    target_link_libraries(${name} INTERFACE ${arg_USES})
  endif()
  # The least application object that the tests need.
  set(application Core)
  if(arg_TESTS_PAINT OR render IN_LIST layers)
    set(application Gui)
  endif()
  if(widgets IN_LIST layers)
    set(application Widgets)
  endif()
  sorvik_tests(${name} ${application} "${arg_TEST_ENTRIES}" ${arg_TESTS_USE})
  sorvik_benchmark(${name} ${arg_TESTS_USE})
endfunction()

# Compiling headers costs more than compiling sources. Each file of cmake/precompiled is compiled once, with the library
# of that name, and serves all libraries that may include as much.
function(sorvik_precompile_headers name) # layers...
  set(provider platform)
  foreach(candidate results widgets)
    if(candidate IN_LIST ARGN)
      set(provider ${candidate})
    endif()
  endforeach()
  if(widgets IN_LIST ARGN AND documents IN_LIST ARGN)
    set(provider tools)
  endif()
  if(name STREQUAL provider)
    target_precompile_headers(${name} PRIVATE ${CMAKE_SOURCE_DIR}/cmake/precompiled/${name}.h)
  else()
    target_precompile_headers(${name} REUSE_FROM ${provider})
  endif()
endfunction()

# All libraries share one include path, so a test checks that no folder includes a library it does not use.
function(sorvik_check_layers)
  get_property(layers GLOBAL PROPERTY SORVIK_LAYERS)
  file(WRITE ${CMAKE_BINARY_DIR}/layers.txt "${layers}")
  add_test(NAME layers COMMAND ${CMAKE_SOURCE_DIR}/scripts/layers ${CMAKE_BINARY_DIR}/layers.txt)
endfunction()

# What the tests of several folders share, and the headers that all of them read, compiled once.
function(sorvik_test_support)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS tests/support/*.cpp)
  list(FILTER sources EXCLUDE REGEX "/(main|RemoteUser)\\.cpp$")
  sorvik_leave_out_other_system(sources tests/support)
  add_library(test-support STATIC ${sources})
  target_include_directories(test-support PUBLIC ${CMAKE_SOURCE_DIR}/src ${CMAKE_SOURCE_DIR}/tests)
  target_link_libraries(test-support PUBLIC Qt6::Core GTest::gmock)
  target_compile_options(test-support PRIVATE -O1) # as the tests that read its precompiled headers
  target_precompile_headers(test-support PRIVATE ${CMAKE_SOURCE_DIR}/cmake/precompiled/platform.h ${CMAKE_SOURCE_DIR}/tests/support/Printers.h)
  foreach(application Core Gui Widgets)
    add_library(test-main-${application} OBJECT tests/support/main.cpp)
    target_link_libraries(test-main-${application} PRIVATE test-support Qt6::${application})
  endforeach()
endfunction()

# All tests of one folder are one program. They are optimized less than what they test, which saves a third of the time
# to compile them.
function(sorvik_tests name application entries)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS tests/${name}/*.cpp tests/${name}/*.h)
  sorvik_leave_out_other_system(sources tests/${name})
  if(sources)
    add_executable(test-${name} ${sources} $<TARGET_OBJECTS:test-main-${application}>)
    sorvik_join_sources(test-${name} ${sources})
    target_compile_options(test-${name} PRIVATE -O1)
    target_link_libraries(test-${name} PRIVATE test-support ${name} ${ARGN})
    # tests/NAME/Precompiled.h lists the heavy headers that tests of this library and of higher ones share.
    get_property(layers GLOBAL PROPERTY SORVIK_LAYERS_OF_${name})
    list(APPEND layers ${ARGN})
    set(provider test-support)
    foreach(candidate loading builders)
      if(TARGET test-${candidate} AND candidate IN_LIST layers)
        set(provider test-${candidate})
      endif()
    endforeach()
    if(EXISTS ${CMAKE_SOURCE_DIR}/tests/${name}/Precompiled.h)
      target_precompile_headers(test-${name} PRIVATE ${CMAKE_SOURCE_DIR}/tests/${name}/Precompiled.h)
    else()
      target_precompile_headers(test-${name} REUSE_FROM ${provider})
    endif()
    set_target_properties(test-${name} PROPERTIES AUTOMOC OFF)
    set(arguments --gtest_brief=1)
    if(WIN32)
      list(APPEND arguments --PRETEND_2_CPUS) # Wine takes long to wake up a thread
    endif()
    if(NOT entries)
      sorvik_test(${name} COMMAND test-${name} ${arguments})
      return()
    endif()
    math(EXPR last "${entries} - 1")
    foreach(index RANGE ${last})
      sorvik_test(${name}-${index} COMMAND test-${name} ${arguments}
                  ENVIRONMENT GTEST_TOTAL_SHARDS=${entries} GTEST_SHARD_INDEX=${index})
    endforeach()
  endif()
endfunction()

set(SORVIK_FAILS_IN_WINE
    CurveReader.AnotherStepOfAPhaseCostsUnderTenKilobytes # would count what Wine itself reads
    # Windows of another size: there the mouse touches something else beside the face, as on Linux with larger fonts.
    CutTools.ALineDoubleClickedOnTheDeformedMeshRunsAlongTheUndeformedFace
    OutdatedProject.ReloadKeepsTheActiveOfSeveralTiledWindows # the room for views grows by a pixel
    ReportWizard.HandsTheChaptersAndAnyTitleToTheGenerator) # has a shell script for it

# sorvik_test(NAME COMMAND program arguments... [ENVIRONMENT variables...]): an entry of CTest, with a display of its
# own. What the user's desktop sets doesn't count; under Wayland the tests would even open their windows there.
# The tests run side by side, so that threads of the software OpenGL driver (LP_NUM_THREADS) would only add to the load.
function(sorvik_test name)
  cmake_parse_arguments(arg "" "" "COMMAND;ENVIRONMENT" ${ARGN})
  list(POP_FRONT arg_COMMAND program)
  set(screens xcb)
  if(WIN32)
    set(screens windows)
    # These still fail in Wine. An argument --gtest_filter runs them.
    list(JOIN SORVIK_FAILS_IN_WINE : failing)
    # Qt's style for Windows draws corners at random in Wine, and its first tree takes the focus from our windows.
    list(APPEND arg_ENVIRONMENT GTEST_FILTER=-${failing} QT_STYLE_OVERRIDE=fusion)
  endif()
  add_test(NAME ${name} COMMAND ${CMAKE_SOURCE_DIR}/scripts/display ${CMAKE_CROSSCOMPILING_EMULATOR}
                                $<TARGET_FILE:${program}> ${arg_COMMAND})
  set_tests_properties(${name} PROPERTIES
                       ENVIRONMENT "QT_QPA_PLATFORM=${screens};QT_SCALE_FACTOR=1;QT_FONT_DPI=96;LP_NUM_THREADS=0;${arg_ENVIRONMENT}")
endfunction()

function(sorvik_benchmark name)
  file(GLOB sources CONFIGURE_DEPENDS bench/${name}/*.cpp)
  if(sources)
    add_executable(bench-${name} EXCLUDE_FROM_ALL ${sources})
    target_link_libraries(bench-${name} PRIVATE ${name} ${ARGN} benchmark::benchmark_main)
  endif()
endfunction()

function(sorvik_program name)
  cmake_parse_arguments(arg "" "FROM" "USES" ${ARGN})
  if(EXISTS ${CMAKE_SOURCE_DIR}/${arg_FROM})
    add_executable(${name} ${arg_FROM})
    target_link_libraries(${name} PRIVATE ${arg_USES})
  endif()
endfunction()

# The message catalogues of resources/locale, one per language, as resources of a library.
function(sorvik_catalogues library)
  find_program(SORVIK_MSGFMT msgfmt REQUIRED)
  file(GLOB sources CONFIGURE_DEPENDS resources/locale/*.po)
  foreach(source ${sources})
    cmake_path(GET source STEM language)
    set(catalogue ${CMAKE_BINARY_DIR}/locale/${language}/LC_MESSAGES/default.mo)
    cmake_path(GET catalogue PARENT_PATH folder)
    file(MAKE_DIRECTORY ${folder})
    add_custom_command(OUTPUT ${catalogue} COMMAND ${SORVIK_MSGFMT} --check-format -o ${catalogue} ${source}
                       DEPENDS ${source} VERBATIM)
    list(APPEND catalogues ${catalogue})
  endforeach()
  qt_add_resources(${library} catalogues PREFIX / BASE ${CMAKE_BINARY_DIR} FILES ${catalogues})
endfunction()

# Compiles every picture of resources/pictures into a library, as :/pictures/NAME.svg.
function(sorvik_pictures library)
  file(GLOB pictures CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/resources/pictures/*.svg)
  qt_add_resources(${library} Pictures PREFIX / BASE ${CMAKE_SOURCE_DIR}/resources FILES ${pictures})
endfunction()

# Libraries of user-defined soil models lie in "udsm" beside the program and are asked by sorvik-udsm. The sample shows
# how one looks; a copy that breaks down is for the tests.
set(sources src/materials/udsm/main.cpp src/platform/linux/LoadLibrary.cpp)
if(WIN32)
  list(TRANSFORM sources REPLACE linux windows)
  set(bits 64)
endif()
add_executable(sorvik-udsm ${sources})
target_include_directories(sorvik-udsm PRIVATE src)
if(WIN32)
  # Most libraries there are of 32 bits, which another compiler makes. Nothing else of that kind is installed, so this
  # program brings its libraries along.
  add_custom_command(TARGET sorvik-udsm POST_BUILD WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} VERBATIM
      COMMAND i686-w64-mingw32-g++-posix -std=c++20 -O2 -static -s -I src ${sources} -o $<TARGET_FILE_DIR:sorvik-udsm>/sorvik-udsm32.exe)
endif()
foreach(sample SampleModels CrashingModels)
  add_library(${sample} MODULE tests/udsm/SampleModels.cpp)
  set_target_properties(${sample} PROPERTIES PREFIX "" OUTPUT_NAME ${sample}${bits}
                        LIBRARY_OUTPUT_DIRECTORY ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/udsm)
endforeach()
set_target_properties(CrashingModels PROPERTIES LIBRARY_OUTPUT_DIRECTORY ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/udsm-crash)
target_compile_definitions(CrashingModels PRIVATE SORVIK_CRASHING_LIBRARY)
if(TARGET test-materials)
  # The reader is tested with what the samples write.
  target_sources(test-materials PRIVATE ${CMAKE_SOURCE_DIR}/samples/MaterialsWriter.cpp)
  add_dependencies(test-materials sorvik-udsm SampleModels CrashingModels)
endif()

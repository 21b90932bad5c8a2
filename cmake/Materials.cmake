# Libraries of user-defined soil models lie in "udsm" beside the program and are asked by sorvik-udsm. The sample shows
# how one looks; a copy that breaks down is for the tests.
sorvik_program(sorvik-udsm FROM src/materials/udsm/main.cpp USES materials)
foreach(sample SampleModels CrashingModels)
  add_library(${sample} MODULE tests/udsm/SampleModels.cpp)
  set_target_properties(${sample} PROPERTIES PREFIX "" LIBRARY_OUTPUT_DIRECTORY ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/udsm)
endforeach()
set_target_properties(CrashingModels PROPERTIES LIBRARY_OUTPUT_DIRECTORY ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/udsm-crash)
target_compile_definitions(CrashingModels PRIVATE SORVIK_CRASHING_LIBRARY)
if(TARGET test-materials)
  # The reader is tested with what the samples write.
  target_sources(test-materials PRIVATE ${CMAKE_SOURCE_DIR}/samples/MaterialsWriter.cpp)
  add_dependencies(test-materials sorvik-udsm SampleModels CrashingModels)
endif()

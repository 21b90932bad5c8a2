# Writes the revision of the sources to ${OUTPUT}, unless it stands there already. Sources that came without git have
# none, and the history of a shallow clone can't be counted.
find_package(Git QUIET)
function(ask_git result)
  set(${result} "" PARENT_SCOPE)
  # The folder of git is named because it may be another user's, and because the sources may lie inside of other ones.
  if(GIT_FOUND AND EXISTS ${SOURCE}/.git)
    execute_process(COMMAND ${GIT_EXECUTABLE} --git-dir=${SOURCE}/.git --work-tree=${SOURCE} ${ARGN}
                    WORKING_DIRECTORY ${SOURCE} OUTPUT_VARIABLE answer OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
    set(${result} "${answer}" PARENT_SCOPE)
  endif()
endfunction()

ask_git(commit describe --always --exclude=* --abbrev=10 --dirty=-changed)
ask_git(is_shallow rev-parse --is-shallow-repository)
set(number 0)
if(is_shallow STREQUAL "false")
  ask_git(number rev-list --count HEAD)
endif()
file(CONFIGURE OUTPUT ${OUTPUT} CONTENT [[
#include "core/program/ProgramInfo.h"

extern const TSourceRevision BuiltRevision;
const TSourceRevision BuiltRevision{@number@, "@commit@"};
]] @ONLY)

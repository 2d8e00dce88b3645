# Sets version_number: 1 and the count of commits, which rises with each. Changed sources have a "+" behind it; those without
# their history are "0+". As a script, cmake -D HEADER=FILE -P, it also writes the number there, unless it stands there already.
# Root may build what another user cloned, and whoever commits meanwhile finds no lock.
set(git git --no-optional-locks -c safe.directory=* -C "${CMAKE_CURRENT_LIST_DIR}")
execute_process(COMMAND ${git} rev-list --count HEAD
                OUTPUT_VARIABLE commits OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
execute_process(COMMAND ${git} status --porcelain --untracked-files=no OUTPUT_VARIABLE changes ERROR_QUIET)
execute_process(COMMAND ${git} rev-parse --is-shallow-repository OUTPUT_VARIABLE shallow ERROR_QUIET)
if(NOT commits OR shallow MATCHES true)
  set(version_number 0+)
elseif(changes)
  set(version_number 1.${commits}+)
else()
  set(version_number 1.${commits})
endif()

if(HEADER)
  file(CONFIGURE OUTPUT ${HEADER} CONTENT "constexpr char versionNumber[] = \"${version_number}\";\n")
endif()

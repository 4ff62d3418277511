# Configures the project beside this file, of which HyxTalvex is a part, and looks at what a build would do. To build it
# would take minutes.
set(work ${BUILD}/Subproject)
file(REMOVE_RECURSE ${work})
execute_process(COMMAND ${CMAKE_COMMAND} -S ${CMAKE_CURRENT_LIST_DIR} -B ${work} -G Ninja -DCMAKE_CXX_COMPILER=${COMPILER}
                COMMAND_ERROR_IS_FATAL ANY)

# commands_for(<target> <variable>): the commands that build the target
function(commands_for target variable)
  execute_process(COMMAND ninja -C ${work} -t commands ${target} OUTPUT_VARIABLE output COMMAND_ERROR_IS_FATAL ANY)
  set(${variable} "${output}" PARENT_SCOPE)
endfunction()
commands_for(Program program)
commands_for(all all)
string(REGEX MATCHALL "[^\n]* -c [^\n]*HyxTalvex/[^\n]*" libraries "${program}") # what compiles them
set(unguarded ${libraries})
list(FILTER unguarded EXCLUDE REGEX
     "-fvisibility=hidden .*-ffast-math .*-Werror .*-fvisibility=default .*-fno-fast-math .*-w ")
if(NOT program MATCHES "-std=(c|gnu)\\+\\+20[^\n]* -c [^\n]*/Program.dir/")
  message(FATAL_ERROR "The program isn't compiled as C++20.")
elseif(NOT program MATCHES "-o [^ ]*libHyxTalvexQel.so")
  message(FATAL_ERROR "HyxTalvexQel isn't built for the program, or not under its name.")
elseif(NOT libraries OR unguarded OR libraries MATCHES "clang-tidy|/Unity/")
  message(FATAL_ERROR "The settings of the project around reach the libraries.")
elseif(all MATCHES "Tests/[A-Z][A-Za-z]*Tests|Examples/")
  message(FATAL_ERROR "The tests or the examples are built, too.")
endif()

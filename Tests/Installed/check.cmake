# Installs a CONFIGURATION of the build tree BUILD into a folder of its own, then builds the project beside this file
# against it and runs its program.
set(work ${BUILD}/Installed)
file(REMOVE_RECURSE ${work})

# not by the function below, which would lose an empty CONFIGURATION
execute_process(COMMAND ${CMAKE_COMMAND} --install ${BUILD} --config "${CONFIGURATION}" --prefix ${work}/tree
                OUTPUT_QUIET COMMAND_ERROR_IS_FATAL ANY)

function(run)
  execute_process(COMMAND ${ARGN} COMMAND_ERROR_IS_FATAL ANY)
endfunction()
function(configure build tree)
  run(${CMAKE_COMMAND} -S ${CMAKE_CURRENT_LIST_DIR} -B ${work}/${build} -G Ninja -DCMAKE_PREFIX_PATH=${work}/${tree}
      -DCMAKE_CXX_COMPILER=${COMPILER} -DCMAKE_CXX_FLAGS=${FLAGS} -DCMAKE_EXE_LINKER_FLAGS=${LINKER_FLAGS})
endfunction()
configure(build tree)
run(${CMAKE_COMMAND} --build ${work}/build)
run(${work}/build/Program)

# Where /lib is a link to /usr/lib, it is searched before /usr.
file(MAKE_DIRECTORY ${work}/root)
file(CREATE_LINK ${work}/tree/lib ${work}/root/lib SYMBOLIC)
configure(throughLink root)

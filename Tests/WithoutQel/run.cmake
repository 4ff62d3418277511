# Runs WithoutQelTests of the build tree BUILD in a folder of its own, which has all libraries but HyxTalvexQel.
set(work ${BUILD}/WithoutQel)
file(REMOVE_RECURSE ${work})
file(MAKE_DIRECTORY ${work}/bin ${work}/lib)

file(GLOB files RELATIVE ${BUILD} ${BUILD}/lib/*.so ${BUILD}/bin/WithoutQelTests)
list(REMOVE_ITEM files lib/libHyxTalvexQel.so)
foreach(file ${files})
  file(CREATE_LINK ${BUILD}/${file} ${work}/${file} COPY_ON_ERROR)
endforeach()
execute_process(COMMAND ${work}/bin/WithoutQelTests COMMAND_ERROR_IS_FATAL ANY)

# Runs WithoutQelTests of the build tree TREE in a folder of its own, which has all libraries but HyxTalvexQel.
set(work ${TREE}/WithoutQel)
file(REMOVE_RECURSE ${work})
file(MAKE_DIRECTORY ${work}/bin ${work}/lib)

file(GLOB files RELATIVE ${TREE} ${TREE}/lib/*.so ${TREE}/bin/WithoutQelTests)
list(REMOVE_ITEM files lib/libHyxTalvexQel.so)
foreach(file ${files})
  file(CREATE_LINK ${TREE}/${file} ${work}/${file} COPY_ON_ERROR)
endforeach()
execute_process(COMMAND ${work}/bin/WithoutQelTests COMMAND_ERROR_IS_FATAL ANY)

# For the presets that need Clang: takes the newest one that is installed, as find_clang in .ci/setup does. Programs find
# the library of its sanitizers where it lies.
file(GLOB compilers /usr/bin/clang++-*)
list(SORT compilers COMPARE NATURAL ORDER DESCENDING)
list(APPEND compilers clang++) # where names have no version
list(GET compilers 0 CMAKE_CXX_COMPILER)
execute_process(COMMAND ${CMAKE_CXX_COMPILER} -print-file-name=lib/linux OUTPUT_VARIABLE sanitizers
                OUTPUT_STRIP_TRAILING_WHITESPACE)
set(CMAKE_EXE_LINKER_FLAGS_INIT -Wl,-rpath,${sanitizers})

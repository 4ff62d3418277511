# What makes builds quick: headers that are compiled once for many sources, and ccache where it is installed.

find_program(HYX_CCACHE ccache)
if(HYX_CCACHE AND NOT CMAKE_CXX_COMPILER_LAUNCHER)
  # ccache hands the compiler paths relative to the build folder, and ignores where that folder lies. So all build
  # folders at the same depth, of this clone or of another, share their results. The sloppiness is what ccache needs
  # for precompiled headers and for files that a clone has only just written. DEPEND spares it a run of the
  # preprocessor, and INODECACHE the reading of the precompiled header for each source.
  set(CMAKE_CXX_COMPILER_LAUNCHER
      env CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1 CCACHE_INODECACHE=1
      CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${HYX_CCACHE})
  # Errors name their source file from the project's folder on, also when the compiler is given a relative path.
  file(RELATIVE_PATH sourcesFromBuild ${PROJECT_BINARY_DIR} ${PROJECT_SOURCE_DIR})
  add_compile_options(-fmacro-prefix-map=${sourcesFromBuild}=)
  add_compile_options("$<$<CXX_COMPILER_ID:Clang>:SHELL:-Xclang -fno-pch-timestamp>")
endif()

# A precompiled header serves only sources that are compiled with the same options as itself.
set(CMAKE_POSITION_INDEPENDENT_CODE ON)

# hyx_precompile(<name> <header> ...): compiles these headers once, for the targets that hyx_use_precompiled names.
function(hyx_precompile name)
  file(CONFIGURE OUTPUT ${name}.cpp CONTENT "")
  add_library(${name} OBJECT ${CMAKE_CURRENT_BINARY_DIR}/${name}.cpp)
  target_precompile_headers(${name} PRIVATE ${ARGN})
endfunction()

# hyx_use_precompiled(<target> <name>): the target uses the headers of that hyx_precompile. Its options must be theirs,
# so it gets -fPIC whether it is a library or a program, and not the macro that CMake defines for a shared library.
function(hyx_use_precompiled target name)
  target_precompile_headers(${target} REUSE_FROM ${name})
  set_target_properties(${target} PROPERTIES DEFINE_SYMBOL "" POSITION_INDEPENDENT_CODE OFF)
  target_compile_options(${target} PRIVATE -fPIC)
endfunction()

# The standard headers that many sources need. Each source still includes those that it uses. No header of our own
# belongs here: a change to it would rebuild everything.
set(HYX_STANDARD_HEADERS
    <algorithm> <array> <atomic> <chrono> <cmath> <cstring> <functional> <map> <memory> <mutex> <numeric> <optional>
    <ostream> <span> <sstream> <string> <unordered_map> <unordered_set> <vector>)
hyx_precompile(StandardHeaders ${HYX_STANDARD_HEADERS})

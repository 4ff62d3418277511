# What `find_package(HyxTalvex)` finds in an installed tree: one target, HyxTalvex::HyxTalvex, that brings all headers and libraries.
get_property(libraries GLOBAL PROPERTY HYX_LIBRARIES)
list(TRANSFORM libraries REPLACE "(.+)" "\${_prefix}/lib/lib\\1.so")
file(CONFIGURE OUTPUT ${PROJECT_BINARY_DIR}/HyxTalvexConfig.cmake @ONLY CONTENT [[
if(NOT TARGET HyxTalvex::HyxTalvex)
  get_filename_component(_prefix "${CMAKE_CURRENT_LIST_DIR}/../../.." ABSOLUTE)
  if(NOT EXISTS "${_prefix}/include/HyxTalvex")
    # Found through a link, such as /lib to /usr/lib: the headers lie beside the folder that it leads to.
    get_filename_component(_prefix "${CMAKE_CURRENT_LIST_DIR}" REALPATH)
    get_filename_component(_prefix "${_prefix}/../../.." ABSOLUTE)
  endif()
  add_library(HyxTalvex::HyxTalvex INTERFACE IMPORTED)
  set_target_properties(HyxTalvex::HyxTalvex PROPERTIES
    INTERFACE_COMPILE_FEATURES cxx_std_20
    INTERFACE_INCLUDE_DIRECTORIES "${_prefix}/include/HyxTalvex"
    INTERFACE_LINK_LIBRARIES "@libraries@")
  unset(_prefix)
endif()
]])

include(CMakePackageConfigHelpers)
write_basic_package_version_file(${PROJECT_BINARY_DIR}/HyxTalvexConfigVersion.cmake COMPATIBILITY SameMinorVersion)
install(FILES ${PROJECT_BINARY_DIR}/HyxTalvexConfig.cmake ${PROJECT_BINARY_DIR}/HyxTalvexConfigVersion.cmake
        DESTINATION lib/cmake/HyxTalvex)

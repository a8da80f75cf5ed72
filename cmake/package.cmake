# package(<name> [FOLDER <path below projects>] [WITHOUT <pattern>] [USES <packages or libraries>...])
#
# Makes a package from its folder:
#   src/    one static library <name>; every header in it must compile alone
#   tests/  one test program <name>-tests, run by ctest
#           (files whose path matches WITHOUT belong to something else)
#   bench/  one program for each file, built by the target "benchmarks"
# Files are found by themselves, so nobody edits a list to add one.

add_custom_target(benchmarks)

# Most of a build goes into reading the same headers, so the sources of one folder are compiled as one. Their private
# names must differ for that. Other builds stay file by file.
function(compile_by_folder target)
  set_target_properties(${target} PROPERTIES UNITY_BUILD ON UNITY_BUILD_MODE GROUP)
  foreach(source ${ARGN})
    cmake_path(GET source PARENT_PATH folder)
    cmake_path(RELATIVE_PATH folder BASE_DIRECTORY ${PROJECT_SOURCE_DIR}/projects)
    string(MAKE_C_IDENTIFIER ${folder} group)
    set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${group})
  endforeach()
endfunction()

function(package name)
  cmake_parse_arguments(PACKAGE "" "FOLDER;WITHOUT" "USES" ${ARGN})
  if(NOT PACKAGE_FOLDER)
    set(PACKAGE_FOLDER ${name})
  endif()
  set(root ${PROJECT_SOURCE_DIR}/projects)
  set(folder ${root}/${PACKAGE_FOLDER})

  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/src/*.cpp)
  file(GLOB_RECURSE headers CONFIGURE_DEPENDS ${folder}/src/*.hpp)
  if(PACKAGE_WITHOUT)
    list(FILTER sources EXCLUDE REGEX ${PACKAGE_WITHOUT})
    list(FILTER headers EXCLUDE REGEX ${PACKAGE_WITHOUT})
  endif()
  if(sources)
    add_library(${name} STATIC ${sources})
    set(scope PUBLIC)
    if(CMAKE_BUILD_TYPE STREQUAL "Release" AND NOT SANITIZE)
      compile_by_folder(${name} ${sources})
    endif()
  else()
    add_library(${name} INTERFACE)
    set(scope INTERFACE)
  endif()
  target_sources(${name} ${scope} FILE_SET HEADERS BASE_DIRS ${root} FILES ${headers})
  target_link_libraries(${name} ${scope} build_settings ${PACKAGE_USES})

  file(GLOB_RECURSE tests CONFIGURE_DEPENDS ${folder}/tests/*.cpp)
  if(tests AND BUILD_TESTING)
    add_executable(${name}-tests ${tests})
    target_link_libraries(${name}-tests PRIVATE ${name} GTest::gtest GTest::gtest_main)
    add_test(NAME ${name} COMMAND ${name}-tests --gtest_brief=1 WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
  endif()

  file(GLOB benches CONFIGURE_DEPENDS ${folder}/bench/*.cpp)
  foreach(bench ${benches})
    get_filename_component(stem ${bench} NAME_WE)
    add_executable(${name}-bench-${stem} EXCLUDE_FROM_ALL ${bench})
    target_link_libraries(${name}-bench-${stem} PRIVATE ${name})
    add_dependencies(benchmarks ${name}-bench-${stem})
    set_property(GLOBAL APPEND PROPERTY BENCHMARK_PROGRAMS ${name}-bench-${stem})
  endforeach()
endfunction()

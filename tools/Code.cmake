# How the game's own code is compiled, both for this machine (CMakeLists.txt) and for browsers (tools/web/module/).
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)

find_program(CCACHE ccache)
if(CCACHE)
  # With precompiled headers, ccache finds nothing in its cache unless it ignores the headers' time stamps.
  # With CCACHE_DEPEND, ccache compares whole files. Otherwise, versions of a header that differ only in comments share one cache entry. It
  # holds the precompiled header built last. After a switch back to another version, Clang rejects it because the header's size differs.
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_DEPEND=1
      CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
endif()

add_compile_options(-Wall -Wextra -Wno-unused-parameter -Wno-missing-field-initializers -Wno-invalid-offsetof
                    -Wno-deprecated-declarations  # the standard library's sorting uses deprecated functions
                    -fno-math-errno -Xclang -fno-pch-timestamp)
add_compile_definitions(GLM_FORCE_CTOR_INIT GLM_ENABLE_EXPERIMENTAL)

function(precompile_core target)
  if(CMAKE_DISABLE_PRECOMPILE_HEADERS) # an option for compiler caches, which find more without precompiled headers
    target_compile_options(${target} PUBLIC "SHELL:-include engine/core/Core.h")
  endif()
  target_precompile_headers(${target} PUBLIC ${GAME}/engine/core/Core.h)
endfunction()

# Debug builds compile each source file separately and export compile_commands.json, for debuggers and language servers.
if(CMAKE_BUILD_TYPE STREQUAL "Debug")
  set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
endif()

# All other builds compile up to eight source files of a folder as one unit, which halves the build time.
function(join_sources target)
  if(CMAKE_BUILD_TYPE STREQUAL "Debug")
    return()
  endif()
  get_target_property(sources ${target} SOURCES)
  foreach(source ${sources})
    get_filename_component(folder ${source} DIRECTORY)
    file(RELATIVE_PATH folder ${GAME} ${folder})
    string(MAKE_C_IDENTIFIER "${folder}" folder)
    math(EXPR count_${folder} "${count_${folder}} + 0")
    math(EXPR group "${count_${folder}} / 8")
    math(EXPR count_${folder} "${count_${folder}} + 1")
    set_source_files_properties(${source} TARGET_DIRECTORY ${target} PROPERTIES UNITY_GROUP "${folder}_${group}")
  endforeach()
  set_target_properties(${target} PROPERTIES UNITY_BUILD ON UNITY_BUILD_MODE GROUP)
endfunction()

# The libraries of the phones' program, most of them for text and content files. The page itself replaces all others.
function(add_c_library name folder)
  add_library(${name} STATIC ${ARGN})
  target_compile_options(${name} PRIVATE -w)
  target_include_directories(${name} SYSTEM PUBLIC ${folder})
endfunction()

set(folder ${SOURCES}/freetype)
file(WRITE ${CMAKE_BINARY_DIR}/freetype/modules.h "FT_USE_MODULE(FT_Driver_ClassRec, tt_driver_class)
FT_USE_MODULE(FT_Module_Class, sfnt_module_class)
FT_USE_MODULE(FT_Module_Class, psnames_module_class)\n")
file(WRITE ${CMAKE_BINARY_DIR}/freetype/options.h "#include <freetype/config/ftoption.h>
#undef FT_CONFIG_OPTION_USE_LZW
#undef FT_CONFIG_OPTION_USE_ZLIB
#undef FT_CONFIG_OPTION_ENVIRONMENT_PROPERTIES
#undef FT_CONFIG_OPTION_MAC_FONTS
#undef TT_CONFIG_OPTION_EMBEDDED_BITMAPS
#undef TT_CONFIG_OPTION_COLOR_LAYERS
#undef TT_CONFIG_OPTION_GX_VAR_SUPPORT\n")
add_c_library(freetype ${folder}/include ${folder}/src/base/ftbase.c ${folder}/src/base/ftinit.c ${folder}/src/base/ftsystem.c
              ${folder}/src/base/ftdebug.c ${folder}/src/truetype/truetype.c ${folder}/src/sfnt/sfnt.c ${folder}/src/psnames/psnames.c)
target_compile_definitions(freetype PRIVATE FT2_BUILD_LIBRARY "FT_CONFIG_MODULES_H=\"${CMAKE_BINARY_DIR}/freetype/modules.h\""
                                            "FT_CONFIG_OPTIONS_H=\"${CMAKE_BINARY_DIR}/freetype/options.h\"")
target_include_directories(freetype PUBLIC shims)

set(folder ${SOURCES}/harfbuzz/src)
add_c_library(harfbuzz ${folder} ${folder}/harfbuzz.cc)
target_compile_definitions(harfbuzz PRIVATE HAVE_FREETYPE HB_DISABLE_DEPRECATED HB_NO_MT HB_NO_MMAP HB_NO_GETENV HB_NO_SETLOCALE HB_NO_ATEXIT
  HB_NO_CFF HB_NO_AAT HB_NO_LEGACY HB_NO_VAR HB_NO_DRAW HB_NO_PAINT HB_NO_COLOR HB_NO_MATH HB_NO_META HB_NO_NAME HB_NO_STYLE
  HB_NO_BUFFER_SERIALIZE HB_NO_BUFFER_VERIFY HB_NO_BUFFER_MESSAGE)
target_link_libraries(harfbuzz PUBLIC freetype)

set(folder ${SOURCES}/icu/source/common)
file(GLOB sources ${folder}/*.cpp)
file(GLOB data ${SOURCES}/icu/icudt*l.dat)
string(REGEX REPLACE ".*/(icudt[0-9]+)l.dat" "\\1_dat" name ${data})
file(WRITE ${CMAKE_BINARY_DIR}/icu/data.c "__attribute__((aligned(16))) const unsigned char ${name}[] = {\n#embed \"${data}\"\n};\n")
add_c_library(icu ${folder} ${sources} ${CMAKE_BINARY_DIR}/icu/data.c)
target_compile_definitions(icu PUBLIC U_STATIC_IMPLEMENTATION U_ENABLE_DYLOAD=0 UCONFIG_NO_SERVICE=1 UCONFIG_NO_IDNA=1
                                      UCONFIG_NO_LEGACY_CONVERSION=1 UCONFIG_NO_FILE_IO=1 U_DISABLE_RENAMING=1
                               PRIVATE U_COMMON_IMPLEMENTATION U_HAVE_TZSET=0 U_HAVE_TIMEZONE=0 U_HAVE_TZNAME=0)
target_precompile_headers(icu PRIVATE shims/OneThread.h)

set(folder ${SOURCES}/yaml)
file(GLOB sources ${folder}/src/*.c)
add_c_library(yaml ${folder}/include ${sources})
target_compile_definitions(yaml PRIVATE YAML_VERSION_MAJOR=0 YAML_VERSION_MINOR=2 YAML_VERSION_PATCH=5 "YAML_VERSION_STRING=\"0.2.5\"")

set(folder ${SOURCES}/bullet/src)
add_c_library(bullet ${folder} ${folder}/btLinearMathAll.cpp ${folder}/btBulletCollisionAll.cpp ${folder}/btBulletDynamicsAll.cpp)

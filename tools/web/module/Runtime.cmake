# The C++ library, compiled with exceptions, because Debian's build of it for WebAssembly has none. The headers are Debian's.
set(llvm ${SOURCES}/llvm)
file(GLOB cxxabi ${llvm}/libcxxabi/src/*.cpp)
file(GLOB cxx ${llvm}/libcxx/src/*.cpp ${llvm}/libcxx/src/ryu/*.cpp)
# Leaves out threads and files, which browsers do not have, and what only old programs use.
list(FILTER cxx EXCLUDE REGEX "/(atomic|barrier|condition_variable.*|future|mutex.*|shared_mutex|thread|fstream|print|legacy.*|strstream|random_shuffle)\\.cpp$")
list(FILTER cxxabi EXCLUDE REGEX "/(cxa_noexception|cxa_thread_atexit|stdlib_new_delete)\\.cpp$")

add_library(runtime STATIC ${cxxabi} ${cxx} ${llvm}/libunwind/src/Unwind-wasm.c)
set_target_properties(runtime PROPERTIES CXX_STANDARD 23)
target_compile_definitions(runtime PRIVATE NDEBUG _LIBCPP_BUILDING_LIBRARY LIBCXX_BUILDING_LIBCXXABI _LIBCXXABI_BUILDING_LIBRARY
                                           _LIBCXXABI_HAS_NO_THREADS)
target_compile_options(runtime PRIVATE -w "$<$<COMPILE_LANGUAGE:CXX>:SHELL:-nostdinc++ -isystem /usr/lib/llvm-19/include/wasm32-wasi/c++/v1>"
                                       "$<$<COMPILE_LANGUAGE:C>:SHELL:-fdeclspec -Dthread_local=>")
target_include_directories(runtime PRIVATE ${llvm}/libcxx/src ${llvm}/libcxxabi/include ${llvm}/libunwind/include shims)

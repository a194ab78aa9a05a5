# Flags, cache and linker that every target shares.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
# -fPIC everywhere, so that programs and libraries share one precompiled header.
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)

set(sanitizers address,bounds,shift,signed-integer-overflow,integer-divide-by-zero,bool,enum,return,unreachable,float-cast-overflow)
set(CMAKE_CXX_FLAGS_CHECKED "-O1 -g1 -fno-omit-frame-pointer -fsanitize=${sanitizers} -fno-sanitize-recover=all -D_GLIBCXX_ASSERTIONS")
set(CMAKE_C_FLAGS_CHECKED "${CMAKE_CXX_FLAGS_CHECKED}")
set(CMAKE_CXX_FLAGS_THREADS "-O1 -g1 -fno-omit-frame-pointer -fsanitize=thread -D_GLIBCXX_ASSERTIONS")
set(CMAKE_C_FLAGS_THREADS "${CMAKE_CXX_FLAGS_THREADS}")
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -g1 -DNDEBUG")

find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CCACHE})
  set(CMAKE_C_COMPILER_LAUNCHER ${CCACHE})
endif()

# The precompiled header and the relative paths keep one compiler cache useful to every working copy.
add_compile_options(-fPIC -Wall -Wextra -Wno-unused-parameter -Wno-missing-field-initializers
  -ffile-prefix-map=${CMAKE_SOURCE_DIR}=.)
if(CMAKE_CXX_COMPILER_ID STREQUAL Clang)
  add_compile_options("$<$<COMPILE_LANGUAGE:CXX>:SHELL:-Xclang -fno-pch-timestamp>")
  # Window classes hide Create on purpose, an empty message map needs no class, and stable_sort of libstdc++ 12 warns of itself.
  add_compile_options(-Wno-overloaded-virtual -Wno-unused-local-typedef -Wno-deprecated-declarations)
  # In this form the cache sees the header, and goes by the sum that tools/precompile leaves beside it.
  set(CMAKE_CXX_COMPILE_OPTIONS_USE_PCH -include-pch <PCH_FILE>)
  # One runtime of the sanitizers serves the program and its shared libraries.
  execute_process(COMMAND ${CMAKE_CXX_COMPILER} -print-file-name=libclang_rt.asan-${CMAKE_SYSTEM_PROCESSOR}.so
    OUTPUT_VARIABLE sanitizer_runtime OUTPUT_STRIP_TRAILING_WHITESPACE)
  cmake_path(GET sanitizer_runtime PARENT_PATH sanitizer_folder)
  add_link_options("$<$<CONFIG:Checked,Threads>:-shared-libsan;LINKER:-rpath,${sanitizer_folder}>")
else()
  add_compile_options($<$<COMPILE_LANGUAGE:CXX>:-fpch-preprocess>)
endif()
add_compile_options($<$<CONFIG:Checked>:-Werror=return-type>)
# What users get ends at a damaged stack, buffer or index, and its table of functions can't be written to.
add_compile_options("$<$<CONFIG:Release>:-fstack-protector-strong;-D_FORTIFY_SOURCE=2;-D_GLIBCXX_ASSERTIONS>")
add_link_options("$<$<CONFIG:Release>:-Wl,-z,relro,-z,now>")

find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()
add_link_options(-Wl,--no-undefined)

include_directories(${CMAKE_SOURCE_DIR})

# Libraries of resources: a tree of text files, compiled to one container that is embedded as it is.

# resource_library(NAME [SHARED] FUNCTION function [REPLACES tree] [BOTH_EDITIONS])
# The tree is the current folder. FUNCTION is exported and returns the const ResourceTable*. With REPLACES the tree holds
# only what differs from that other tree, whose texts are taken in simplified characters. With BOTH_EDITIONS the library
# has everything in simplified characters too, and answers as SetSimplifiedResources says.
find_program(OPENCC opencc) # without the converter the program does without the simplified edition

function(resource_library name)
  cmake_parse_arguments(ARG "SHARED;BOTH_EDITIONS" "FUNCTION;REPLACES" "" ${ARGN})
  set(container ${CMAKE_CURRENT_BINARY_DIR}/${name}.res)
  set_property(GLOBAL PROPERTY RESOURCES_OF_${CMAKE_CURRENT_SOURCE_DIR} ${container})
  set(replaces "")
  set(original "")
  if(ARG_REPLACES)
    set(replaces --replaces ${ARG_REPLACES})
    # One after the other, so that the pictures of both are drawn once.
    get_property(original GLOBAL PROPERTY RESOURCES_OF_${ARG_REPLACES})
  endif()
  add_custom_command(OUTPUT ${container} ${CMAKE_CURRENT_BINARY_DIR}/resource_ids.h
    COMMAND rescomp ${CMAKE_CURRENT_SOURCE_DIR} -o ${container} ${replaces} --depfile ${container}.d
            --names ${CMAKE_CURRENT_BINARY_DIR}/resource_ids.h
            --icons ${RESOURCE_ICONS} --cache ${CMAKE_BINARY_DIR}/pictures
    DEPENDS rescomp ${RESOURCE_ICONS_STAMP} ${original}
    DEPFILE ${container}.d
    COMMENT "Compiling the resources of ${name}"
    VERBATIM)

  set(data ${CMAKE_CURRENT_BINARY_DIR}/${name}_data.c)
  set(table ${CMAKE_CURRENT_BINARY_DIR}/${name}_table.cpp)
  set(function ${ARG_FUNCTION})
  configure_file(${RESOURCE_TEMPLATES}/data.c.in ${data} @ONLY)
  if(ARG_BOTH_EDITIONS AND OPENCC)
    simplify_resources(${name} ${function})
    configure_file(${RESOURCE_TEMPLATES}/editions.cpp.in ${table} @ONLY)
  elseif(ARG_SHARED AND CMAKE_BUILD_TYPE STREQUAL "Checked")
    configure_file(${RESOURCE_TEMPLATES}/live_table.cpp.in ${table}.in @ONLY)
    file(GENERATE OUTPUT ${table} INPUT ${table}.in)
  else()
    configure_file(${RESOURCE_TEMPLATES}/table.cpp.in ${table} @ONLY)
  endif()
  set_source_files_properties(${data} PROPERTIES OBJECT_DEPENDS ${container})
  if(ARG_SHARED)
    add_library(${name} SHARED ${data} ${table})
  else()
    add_library(${name} STATIC ${data} ${table} ${simplified_data})
  endif()
  # The cache does not see that the data takes the container in, and would bring back an old one.
  set_target_properties(${name} PROPERTIES C_COMPILER_LAUNCHER "")
  # For #include "resource_ids.h", the names of the dialogs.
  target_include_directories(${name} INTERFACE ${CMAKE_CURRENT_BINARY_DIR})
endfunction()

# The current tree once more, as `simplified_data`.
function(simplify_resources name function)
  set(container ${CMAKE_CURRENT_BINARY_DIR}/${name}_simplified.res)
  add_custom_command(OUTPUT ${container}
    COMMAND rescomp ${CMAKE_CURRENT_SOURCE_DIR} -o ${container} --depfile ${container}.d
            --simplify ${CMAKE_SOURCE_DIR}/resources/qoVersionTWCN/words.txt
            --icons ${RESOURCE_ICONS} --cache ${CMAKE_BINARY_DIR}/pictures
    DEPENDS rescomp ${RESOURCE_ICONS_STAMP}
    DEPFILE ${container}.d
    COMMENT "Compiling the simplified resources of ${name}"
    VERBATIM)
  set(data ${CMAKE_CURRENT_BINARY_DIR}/${name}_simplified.c)
  string(APPEND function Simplified)
  configure_file(${RESOURCE_TEMPLATES}/data.c.in ${data} @ONLY)
  set_source_files_properties(${data} PROPERTIES OBJECT_DEPENDS ${container})
  set(simplified_data ${data} PARENT_SCOPE)
endfunction()

set(RESOURCE_TEMPLATES ${CMAKE_CURRENT_LIST_DIR}/resources)

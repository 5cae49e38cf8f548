# Precompiles Standard.h under a name, with the options that are given.
#
# CMake's own precompiled headers hold the path of the checkout, so ccache could share nothing between two checkouts.
# These hold the folder in which the compiler ran and the name of what it read: here the root and the standard input.
function(precompile_headers name)
    set(header ${PROJECT_SOURCE_DIR}/cmake/Standard.h)
    add_custom_command(
        OUTPUT ${PROJECT_BINARY_DIR}/${name}.pch
        COMMAND ${CMAKE_CXX_COMPILER} -std=c++20 ${CODE_FLAGS} ${ARGN} -Xclang -fno-pch-timestamp
                -fpch-instantiate-templates -x c++-header - -o ${PROJECT_BINARY_DIR}/${name}.pch < ${header}
        DEPENDS ${header}
        WORKING_DIRECTORY /
        COMMENT "Precompiling the ${name} headers" VERBATIM)
    add_custom_target(${name}-headers DEPENDS ${PROJECT_BINARY_DIR}/${name}.pch)
    set(${name}_OPTIONS ${ARGN} -include-pch ${PROJECT_BINARY_DIR}/${name}.pch PARENT_SCOPE)
endfunction()

# Compiles the sources with the headers of that name, and with their options.
function(use_headers name)
    set_source_files_properties(${ARGN} PROPERTIES COMPILE_OPTIONS "${${name}_OPTIONS}"
        OBJECT_DEPENDS ${PROJECT_BINARY_DIR}/${name}.pch)
endfunction()

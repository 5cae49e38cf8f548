# Precompiles Standard.h and gives the options that use it.
#
# CMake's own precompiled headers hold the path of the checkout, so ccache could share nothing between two checkouts.
# These lie in the user's cache folder, under the hash of all that they are made of.
function(precompile_headers options_out)
    set(flags -std=c++20 ${CODE_FLAGS} ${ARGN})
    set(header ${PROJECT_SOURCE_DIR}/cmake/Standard.h)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${header})
    file(READ ${header} text)
    string(SHA1 key "${CMAKE_CXX_COMPILER_VERSION} ${flags} ${text}")
    set(folder $ENV{HOME}/.cache/isle-of-dew/precompiled/${key})
    file(MAKE_DIRECTORY ${folder})
    file(LOCK ${folder} DIRECTORY GUARD FUNCTION)

    # An update of the system's headers spoils the file, so it is tried before it is trusted.
    execute_process(
        COMMAND ${CMAKE_CXX_COMPILER} ${flags} -include-pch ${folder}/Standard.pch -fsyntax-only -x c++ /dev/null
        RESULT_VARIABLE unusable ERROR_QUIET)
    if(unusable)
        file(WRITE ${folder}/Standard.h "${text}")
        execute_process(
            COMMAND ${CMAKE_CXX_COMPILER} ${flags} -Xclang -fno-pch-timestamp -fpch-instantiate-templates
                    -x c++-header ${folder}/Standard.h -o ${folder}/Standard.pch
            COMMAND_ERROR_IS_FATAL ANY)
    endif()
    set(${options_out} ${ARGN} -include-pch ${folder}/Standard.pch PARENT_SCOPE)
endfunction()

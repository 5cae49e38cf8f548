#pragma once

#include <exception>
#include <string>

// What a reader says about bad input.
template <class Read>
std::string ErrorOf(const Read& read) {
    try {
        read();
    } catch (const std::exception& error) {
        return error.what();
    }
    return "no error";
}

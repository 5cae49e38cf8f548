#pragma once

#include <string>
#include <string_view>

// A JSON value that is carried as it is written, for someone else to read. Empty stands for null, or for no value.
struct RawJson {
    std::string text;

    std::string ToJson() const { return text.empty() ? "null" : text; }
    void FromText(std::string_view json) { text = json; }
};

#pragma once

#include <map>
#include <string>
#include <string_view>

struct SalvagedRows {
    std::map<std::string, std::string> values, copies;
    std::map<std::string, std::string> newer;  // those values that have been written since their copy was made
};

// Reads what is left of a preferences store that SQLite refuses, from the bytes of its file and its write-ahead log.
// It needs neither the header, nor the schema, nor the tree: every page that holds rows is read by itself, so damage
// costs only the rows that lie in it. See https://sqlite.org/fileformat.html.
SalvagedRows SalvageRows(std::string_view file, std::string_view writeAheadLog);

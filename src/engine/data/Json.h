#pragma once

#include "engine/data/Types.h"

// Records as JSON text, the form of saves, worlds and messages. Members have the names and the order of FIELDS,
// enumerations are numbers, maps are objects, a pointer to one of several classes says which in "type".

std::string WriteJson(const TypeInfo& type, const void* value);

// The same JSON with one element a line wherever a list or an object is long, so that two versions of a file can be
// compared line by line.
std::string BreakIntoLines(std::string_view json);

// Reads into what is there: members that the text lacks keep their value, and so do those with null, unless they can be
// empty. Throws DataError, which names the asset, line, column and member.
void ReadJson(const TypeInfo& type, void* value, std::string_view text, std::string_view asset);

template <class T>
std::string WriteJson(const T& value) {
    return WriteJson(typeOf<T>, &value);
}

template <class T>
void ReadJson(T& value, std::string_view text, std::string_view asset) {
    ReadJson(typeOf<T>, &value, text, asset);
}

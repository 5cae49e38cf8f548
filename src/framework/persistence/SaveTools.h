#pragma once

#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/data/Json.h"
#include "engine/device/Files.h"

// Named text files in the player's data folder, beside the save slots. An empty name is no file: nothing is written to
// it. What the file system refuses is thrown.
namespace Orvalib::FileTools {

std::filesystem::path DataPath();
std::filesystem::path FilePath(std::string_view filename);  // with ".txt"

bool HasFile(std::string_view filename);
bool HasDirectory(std::string_view directory);

void Write(std::string_view data, std::string_view filename);
void Append(std::string_view data, std::string_view filename);  // as a line
void RenameFile(std::string_view oldName, std::string_view newName);
void Clear(std::string_view filename);
void RemoveFile(std::string_view filename);
// Every file at any depth; the folders stay.
void RemoveAll();

}  // namespace Orvalib::FileTools

// Records in such files: one JSON text, or a list with one on each line.
namespace Orvalib::JsonSaveTool {

using FileTools::Clear, FileTools::HasFile, FileTools::RemoveAll, FileTools::RemoveFile, FileTools::RenameFile;

// A text is taken to be JSON already.
template <class T>
std::string ToJson(const T& data) {
    if constexpr (std::is_convertible_v<T, std::string_view>) return std::string(data);
    else return WriteJson(data);
}

template <class T>
void Save(const T& data, std::string_view filename) {
    FileTools::Write(ToJson(data), filename);
}

// A new value when the file is missing or holds something else.
template <class T>
T Load(std::string_view filename) {
    T data{};
    try {
        if (HasFile(filename)) ReadJson(data, ReadFile(FileTools::FilePath(filename)), filename);
    } catch (const DataError&) {
        return T{};
    }
    return data;
}

template <class T>
void AppendToList(const T& data, std::string_view filename) {
    FileTools::Append(ToJson(data), filename);
}

// The lines that the file has stay.
template <class T>
void SaveList(const std::vector<T>& data, std::string_view filename) {
    for (const T& element : data) AppendToList(element, filename);
}

// A last line without its end was cut off, and is dropped. Any other that cannot be read throws.
template <class T>
std::vector<T> LoadList(std::string_view filename) {
    std::vector<T> list;
    const std::string text = HasFile(filename) ? ReadFile(FileTools::FilePath(filename)) : "";
    for (std::size_t begin = 0, end; (end = text.find('\n', begin)) != text.npos; begin = end + 1)
        ReadJson(list.emplace_back(), std::string_view(text).substr(begin, end - begin), filename);
    return list;
}

// What saving and loading would give: members that are not saved are new.
template <class T>
T DeepCopy(const T& data) {
    T copy{};
    ReadJson(copy, WriteJson(data), "a copy");
    return copy;
}

}  // namespace Orvalib::JsonSaveTool

// Records in packed files: the gzip stream of the JSON text, under the name with ".dat".
namespace Orvalib::BinarySaveTool {

void SaveJson(std::string_view json, std::string_view filename);
std::optional<std::string> LoadJson(std::string_view filename);  // none when the file is missing

template <class T>
void Save(const T& data, std::string_view filename) {
    SaveJson(WriteJson(data), filename);
}

// A new value when the file is missing. Throws DataError when it holds something else.
template <class T>
T Load(std::string_view filename) {
    T data{};
    if (const std::optional<std::string> json = LoadJson(filename)) ReadJson(data, *json, filename);
    return data;
}

}  // namespace Orvalib::BinarySaveTool

namespace Orvalib::SaveTools {

// Makes a new player: all files but these and the whole preferences store go.
void RemoveSaves(std::span<const std::filesystem::path> butThese = {});

}  // namespace Orvalib::SaveTools

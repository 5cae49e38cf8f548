#include "framework/persistence/SaveTools.h"

#include "engine/device/DataFolder.h"
#include "engine/device/Encoding.h"
#include "engine/device/Preferences.h"
#include "framework/persistence/PersistenceManager.h"

namespace fs = std::filesystem;

namespace Orvalib {

fs::path FileTools::DataPath() { return DataFolder::Files(); }

fs::path FileTools::FilePath(std::string_view filename) { return (DataPath() / filename) += ".txt"; }

bool FileTools::HasFile(std::string_view filename) {
    return !filename.empty() && fs::is_regular_file(FilePath(filename));
}

bool FileTools::HasDirectory(std::string_view directory) {
    return !directory.empty() && fs::is_directory(DataPath() / directory);
}

void FileTools::Write(std::string_view data, std::string_view filename) {
    if (!filename.empty()) WriteFile(FilePath(filename), data);
}

void FileTools::Append(std::string_view data, std::string_view filename) {
    if (!filename.empty()) AppendToFile(FilePath(filename), std::string(data) + '\n');
}

void FileTools::RenameFile(std::string_view oldName, std::string_view newName) {
    if (HasFile(oldName)) fs::rename(FilePath(oldName), FilePath(newName));
}

void FileTools::Clear(std::string_view filename) { Write("", filename); }

void FileTools::RemoveFile(std::string_view filename) {
    if (HasFile(filename)) fs::remove(FilePath(filename));
}

void FileTools::RemoveAll() { DataFolder::RemoveAllFiles(); }

static fs::path BinaryFilePath(std::string_view filename) { return (FileTools::DataPath() / filename) += ".dat"; }

void BinarySaveTool::SaveJson(std::string_view json, std::string_view filename) {
    WriteFile(BinaryFilePath(filename), GZip::Zip(json));
}

std::optional<std::string> BinarySaveTool::LoadJson(std::string_view filename) {
    if (!fs::exists(BinaryFilePath(filename))) return {};
    return GZip::Unzip(ReadFile(BinaryFilePath(filename)));
}

void SaveTools::RemoveSaves(std::span<const fs::path> butThese) {
    PersistenceManager::FinishSaving();  // or a state that is not saved yet would bring its slot back
    DataFolder::RemoveAllFiles(butThese);
    Preferences::Current().DeleteAll();
}

}  // namespace Orvalib

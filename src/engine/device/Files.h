#pragma once

#include <filesystem>
#include <string>
#include <string_view>

// Whole files. What goes wrong throws std::system_error, which names the file. New files are their owner's alone.

std::string ReadFile(const std::filesystem::path& path);
// The same for a file on a disk with bad sectors: a block that cannot be read is zeros. It throws when a file of
// several blocks has lost them all, for then it is out of reach.
std::string ReadDamagedFile(const std::filesystem::path& path);

// All or nothing: whoever is killed meanwhile, or finds the disk full, leaves the file as it was.
void WriteFile(const std::filesystem::path& path, std::string_view bytes);
// What such a writer may have left beside it.
inline constexpr std::string_view unfinishedFileExtension = ".unfinished";

// A full disk leaves the file as it was.
void AppendToFile(const std::filesystem::path& path, std::string_view bytes);

// Where the running program lies.
std::filesystem::path ProgramFolder();

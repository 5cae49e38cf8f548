#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace App {

// What the command line says. The game and the driver take the same.
struct LaunchOptions {
    // Throws std::invalid_argument for what it does not know.
    static LaunchOptions Parse(std::span<const std::string> words);
    static std::string Usage();

    std::filesystem::path data;  // all that belongs to one player; empty: the user's own folder
    bool offline = false;
    bool devBuild = false;  // the development type: stricter checks, the debug clock, kept statistics
    bool console = false;   // cheats and overlays
    std::string backend;    // the address of a running backend, or "local"
    std::string config;     // a JSON object that is read over the build's configuration
    std::string scene;      // the first one; empty: the game's own
    std::optional<std::uint64_t> seed;
    bool window = true;
    std::filesystem::path picture;  // written after pictureSeconds, and then the program ends
    double pictureSeconds = 10;
    bool editor = false;  // begin in the level editor
    bool verbose = false;
    bool help = false;

    std::vector<std::string> rest;  // the words that are no options
};

}  // namespace App

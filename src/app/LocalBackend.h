#pragma once

#include <filesystem>
#include <string>

namespace App {

// The program of tools/backend, running for as long as this object lives. It ends when its input does, so it never
// outlives the game, however that ends.
class LocalBackend {
public:
    static constexpr const char* keyVariable = "ISLE_OF_DEW_BACKEND_KEY";

    static constexpr const char* levelsTokenVariable = "ISLE_OF_DEW_LEVELS_TOKEN";
    static constexpr const char* levelsFolder = "levels";  // the Git repository of the level editor, inside its folder

    // Starts the server on a free port, which stays reserved while it is stopped. Throws when it cannot be started.
    explicit LocalBackend(std::filesystem::path folder);
    LocalBackend(const LocalBackend&) = delete;
    ~LocalBackend() { Stop(); }

    // Start and Stop both block until the server has started or stopped.
    void Start();
    void Stop();

    std::string Url() const;

    const std::filesystem::path folder;
    const std::string secretKey, levelsToken;

private:
    struct Descriptor {
        explicit Descriptor(int number = -1) : number(number) {}
        Descriptor(const Descriptor&) = delete;
        ~Descriptor() { Close(); }
        void Close();
        int number;
    };

    Descriptor reservation;  // holds the port
    Descriptor line;         // the program's input and output
    int port = 0;
    int process = 0;
};

}  // namespace App

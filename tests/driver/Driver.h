#pragma once

#include <functional>
#include <string>
#include <vector>

#include "app/Program.h"
#include "engine/data/Types.h"

// Plays the real game without a person, on the virtual clock. A script has one command a line, or several parted by
// semicolons; words with blanks stand in double quotes, and a # by itself begins a comment (#Keepers is a filter).
//
//     wait 2; tree AppManager
class Driver {
public:
    using Output = std::function<void(const std::string& line)>;

    Driver(App::LaunchOptions options, Output output);

    // Throws at the first command that fails, and names it and its line.
    void Run(std::string_view script);

    template <class... Args>
    void Print(fmt::format_string<Args...> format, Args&&... args) {
        output(fmt::format(format, std::forward<Args>(args)...));
    }

    // Steps frames until it holds; throws, naming what it waited for, when it does not within the time.
    void WaitUntil(std::string_view what, const std::function<bool()>& condition, double mostSeconds = 60);

    // A place in the world, as the commands for fingers take a point.
    static std::string Pixel(Vector2 place);

    App::Program program;
    bool keepsPlayer = false;  // no command may delete the one there is

private:
    Output output;
};

// The words after a command's name.
struct Arguments {
    // Throws when it is missing or of another kind.
    template <class T = std::string>
    T Get(std::size_t place) const {
        if (place >= words.size()) throw DataError("a word is missing");
        T value{};
        ReadText(value, words[place]);
        return value;
    }
    template <class T>
    T Get(std::size_t place, T otherwise) const {
        return place < words.size() ? Get<T>(place) : otherwise;
    }

    std::vector<std::string> words;
};

struct DriverCommand {
    std::string_view usage;  // its first word is the name
    std::string_view meaning;
    void (*run)(Driver& driver, const Arguments& arguments);
};

// Each area of the game has a file in commands/ with its rows:
//
//     const DriverCommands commands{{"wait SECONDS", "lets time pass", Wait}};
struct DriverCommands {
    DriverCommands(std::initializer_list<DriverCommand> commands);
    static OrderedMap<std::string, DriverCommand>& All();
    static std::string& Usage();  // an area of the game after the other, with an empty line between them
};

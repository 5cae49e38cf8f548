/*
 * Turns a script into calls on the running game. Run takes it line by line, ReadCommands cuts a
 * line into commands and words, and the first word finds the row in DriverCommands::All whose
 * function gets the rest. The rows come from static DriverCommands objects in other files, so they
 * must be built before a script runs. The first failure ends the script.
 */
#include "tests/driver/Driver.h"

#include <ranges>

#include "engine/render/Screen.h"
#include "game/touch/InputTools.h"

namespace {

// The garden is open from the start, unless the options ask for the tutorial.
App::LaunchOptions ForScripts(App::LaunchOptions options) {
    options.window = false;
    // The config is edited as text, with the new member put before the first quote: {"a": 1}
    // becomes {"tutorial": false, "a": 1}. A text without a quote has no members, and the comma
    // would be wrong there, so it is replaced whole.
    if (const std::size_t member = options.config.find('"'); member == std::string::npos)
        options.config = R"({"tutorial": false})";
    else if (options.config.find("\"tutorial\"") == std::string::npos)
        options.config.insert(member, R"("tutorial": false, )");
    options.devBuild = true;  // for its stricter checks; the cheats come only with --dev
    // A fixed seed makes runs repeat when none was asked for.
    if (!options.seed) options.seed = 1;
    return options;
}

std::vector<std::vector<std::string>> ReadCommands(std::string_view line) {
    std::vector<std::vector<std::string>> commands(1);
    for (std::size_t at; (at = line.find_first_not_of(" \t\r")) != line.npos;) {
        line.remove_prefix(at);
        // Inside a command a # must be the last character or have a space after it to begin a
        // comment, while at the start of a command it always does.
        if (line == "#" || line.starts_with("# ") || (line[0] == '#' && commands.back().empty())) break;
        std::size_t length = 1;
        if (line[0] == ';') {
            commands.emplace_back();
        } else if (line[0] == '"') {
            // Without a closing quote find gives npos, and adding 1 turns that into 0. For "a b"
            // the length is 5 with both quotes, and the 3 letters between them are kept.
            length = line.find('"', 1) + 1;
            if (length == 0) throw DataError("a quote is not closed");
            commands.back().emplace_back(line.substr(1, length - 2));
        } else {
            // A semicolon ends a word even without a blank before it, so a;b makes two commands.
            length = std::min(line.find_first_of(" \t\r;"), line.size());
            commands.back().emplace_back(line.substr(0, length));
        }
        line.remove_prefix(length);
    }
    // Blank lines and doubled semicolons leave empty commands; Run relies on words[0] being there.
    std::erase_if(commands, [](const auto& words) { return words.empty(); });
    return commands;
}

}  // namespace

Driver::Driver(App::LaunchOptions options, Output output)
    : program(ForScripts(std::move(options))), output(std::move(output)) {}

void Driver::Run(std::string_view script) {
    int number = 0;
    for (const auto letters : std::views::split(script, '\n')) {
        const std::string_view line(letters.begin(), letters.end());
        std::string failing(line);  // until its commands are known
        ++number;
        try {
            // The whole line is read before its first command runs, so an open quote near its end
            // stops all of it.
            for (const std::vector<std::string>& words : ReadCommands(line)) {
                failing = fmt::to_string(fmt::join(words, " "));
                const DriverCommand* command = DriverCommands::All().Find(words[0]);
                if (!command) throw DataError("there is no command " + words[0]);
                command->run(*this, {{words.begin() + 1, words.end()}});
            }
        } catch (const std::exception& failure) {
            throw std::runtime_error(fmt::format("line {} ({}): {}", number, failing, failure.what()));
        }
    }
}

void Driver::WaitUntil(std::string_view what, const std::function<bool()>& condition, double mostSeconds) {
    const RealMoment end = clocks.real + mostSeconds;
    // The condition is asked before the time, so one that already holds needs no frame.
    while (!condition()) {
        if (clocks.real >= end) throw std::runtime_error(fmt::format("waited {} s in vain for {}", mostSeconds, what));
        program.Advance(App::Program::virtualFrameTime);
    }
}

std::string Driver::Pixel(Vector2 place) {
    const Vector2 point = Game::InputTools::WorldToScreen(place);
    // The height is counted from the other edge here: on a screen 900 high, 200 becomes 700.
    return fmt::format("{} {}", point.x, Screen::Current().Size().y - point.y);
}

DriverCommands::DriverCommands(std::initializer_list<DriverCommand> commands) {
    Usage() += '\n';
    for (const DriverCommand& command : commands) {
        const std::string name(command.usage.substr(0, command.usage.find(' ')));
        if (All().Contains(name)) throw std::logic_error("The driver has two commands named " + name);
        All()[name] = command;
        Usage() += fmt::format("  {:39} {}\n", command.usage, command.meaning);
    }
}

// The static inside is built at first use, so tables in other files can register in whatever order
// they are constructed.
OrderedMap<std::string, DriverCommand>& DriverCommands::All() {
    static OrderedMap<std::string, DriverCommand> all;
    return all;
}

std::string& DriverCommands::Usage() {
    static std::string usage;
    return usage;
}

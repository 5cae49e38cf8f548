#include "app/LaunchOptions.h"

#include <fmt/format.h>

#include <algorithm>
#include <functional>
#include <ranges>
#include <stdexcept>

#include "engine/data/Types.h"

namespace App {
namespace {

using Words = std::span<const std::string>;

struct Option {
    std::string_view name;
    std::vector<std::string_view> values;  // only the first must be given
    std::string_view meaning;
    void (*apply)(LaunchOptions& options, Words values);
};

template <class Number>
Number ToNumber(const std::string& word) {
    Number number = 0;
    ReadText(number, word);
    return number;
}

const Option allOptions[] = {
    {"--data",
     {"FOLDER"},
     "keep everything of the player in this folder",
     [](LaunchOptions& options, Words values) { options.data = values[0]; }},
    {"--offline", {}, "play without a backend", [](LaunchOptions& options, Words) { options.offline = true; }},
    {"--dev",
     {},
     "play a development build, with cheats and overlays",
     [](LaunchOptions& options, Words) { options.devBuild = options.console = true; }},
    {"--backend",
     {"URL"},
     "talk to a backend that runs already; \"local\" starts one",
     [](LaunchOptions& options, Words values) { options.backend = values[0]; }},
    {"--config",
     {"JSON"},
     "change what content/build.yaml says: '{\"tutorial\": false}'",
     [](LaunchOptions& options, Words values) { options.config = values[0]; }},
    {"--scene",
     {"NAME"},
     "begin with this scene",
     [](LaunchOptions& options, Words values) { options.scene = values[0]; }},
    {"--editor", {}, "open the level editor", [](LaunchOptions& options, Words) { options.editor = true; }},
    {"--seed",
     {"NUMBER"},
     "let chance repeat itself",
     [](LaunchOptions& options, Words values) { options.seed = ToNumber<std::int64_t>(values[0]); }},
    {"--picture",
     {"FILE", "[SECONDS]"},
     "play this long, or ten seconds, without a window, write a picture and end",
     [](LaunchOptions& options, Words values) {
         options.picture = values[0];
         if (values.size() > 1) options.pictureSeconds = ToNumber<double>(values[1]);
         options.window = false;
     }},
    {"--verbose",
     {},
     "print the whole log, not only its warnings and errors",
     [](LaunchOptions& options, Words) { options.verbose = true; }},
    {"--help", {}, "show this", [](LaunchOptions& options, Words) { options.help = true; }},
};

bool IsOption(std::string_view word) { return word.starts_with("--"); }

}  // namespace

LaunchOptions LaunchOptions::Parse(Words words) {
    LaunchOptions options;
    while (!words.empty()) {
        const std::string& word = words.front();
        words = words.subspan(1);
        if (!IsOption(word)) {
            options.rest.push_back(word);
            continue;
        }
        const Option* option = std::ranges::find(allOptions, word, &Option::name);
        if (option == std::end(allOptions)) throw std::invalid_argument("There is no option " + word);
        const auto given =
            words | std::views::take(option->values.size()) | std::views::take_while(std::not_fn(IsOption));
        const Words values = words.first(std::ranges::distance(given));
        if (values.empty() && !option->values.empty())
            throw std::invalid_argument(fmt::format("{} needs {}", word, fmt::join(option->values, " ")));
        option->apply(options, values);
        words = words.subspan(values.size());
    }
    return options;
}

std::string LaunchOptions::Usage() {
    std::string usage;
    for (const Option& option : allOptions) {
        const std::string form = fmt::format("{} {}", option.name, fmt::join(option.values, " "));
        usage += fmt::format("  {:26}{}\n", form, option.meaning);
    }
    return usage;
}

}  // namespace App

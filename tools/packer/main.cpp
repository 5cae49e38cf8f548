#include "engine/content/Content.h"
#include "engine/core/ErrorWatch.h"
#include "engine/core/Frame.h"
#include "tools/packer/Packer.h"
#include "tools/packer/tables/Drops.h"

// The libraries that draw pictures keep their tables until the end, and every build waits for this program.
extern "C" const char* __asan_default_options() {
    return "handle_sigill=1:detect_leaks=0:detect_stack_use_after_return=0:malloc_context_size=0:quarantine_size_mb=8";
}

int main(int count, char** words) try {
    if (count != 3 && count != 4) {
        fmt::print(stderr,
                   "packer CONTENT_FOLDER PACKAGES_FOLDER [MEDIA_MEMO]\n"
                   "packer CONTENT_FOLDER expand FORMULA    prints it as the game reads it, without its @names\n");
        return 2;
    }
    if (exists(std::filesystem::path(words[2]) / "tables"))  // the content, or that of another checkout
        throw std::runtime_error("The packages need a folder of their own");
    Frame frame;                 // components expect one
    Content::Current().Clear();  // the last result must not shape the next
    Pack::Packer packer(words[1]);
    const ErrorWatch errors;  // such as a table that cannot be read
    const bool expands = count == 4 && std::string_view(words[2]) == "expand";
    if (count == 4 && !expands) packer.KeepMedia(words[3], words[2]);
    packer.Run(expands ? std::set<std::string_view>{"catalogue"} : std::set<std::string_view>());
    const std::string formula = expands ? Pack::PackFormula(packer, {words[3], {"FORMULA"}}) : "";
    for (const std::string& refusal : packer.Refusals()) fmt::print(stderr, "{}/{}\n", words[1], refusal);
    if (!packer.Refusals().empty() || errors.first) return 1;
    if (expands) return fmt::print("{}\n", formula), 0;
    packer.Save(words[2]);
    Pack::PruneCache();
    return 0;
} catch (const std::exception& failure) {
    fmt::print(stderr, "{}\n", failure.what());
    return 1;
}

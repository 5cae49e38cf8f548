#include <gmock/gmock.h>

#include "engine/core/ScopeExit.h"
#include "engine/device/Files.h"
#include "tests/support/GameTest.h"

namespace {

namespace fs = std::filesystem;

fs::path ScriptsFolder() { return ProjectFolder() / "tests/scripts"; }

std::vector<std::string> ScriptNames() {
    std::vector<std::string> names;
    for (const fs::path& file : fs::directory_iterator(ScriptsFolder())) names.push_back(file.stem());
    std::ranges::sort(names);
    return names;
}

// A script that goes on from another says so in a line "# after: NAME".
std::string WholeScript(const std::string& name) {
    constexpr std::string_view mark = "# after: ";
    const std::string text = ReadFile(ScriptsFolder() / (name + ".txt"));
    const std::size_t at = text.find(mark);
    if (at == text.npos) return text;
    const std::size_t begin = at + mark.size();
    return WholeScript(text.substr(begin, text.find('\n', begin) - begin)) + text;
}

struct Scripts : GameTest, testing::WithParamInterface<std::string> {};

TEST_P(Scripts, RunToTheirEndWithoutAnError) {
    const TempFolder pictures;
    const ScopeExit back([before = fs::current_path()] { fs::current_path(before); });
    fs::current_path(pictures.path);
    const std::string script = WholeScript(GetParam());
    options.editor = script.find("--editor") != script.npos;
    if (options.editor || script.find("--backend local") != script.npos) {
        options.offline = false;
        options.backend = "local";
    }
    EXPECT_NO_THROW(Play(script));
}

INSTANTIATE_TEST_SUITE_P(Every, Scripts, testing::ValuesIn(ScriptNames()), [](const auto& script) {
    std::string name = script.param;
    std::ranges::replace(name, '-', '_');
    return name;
});

}  // namespace

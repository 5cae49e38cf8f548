/*
 * Changes the game's content for a test, either as a folder on the disk or as bundles packed and
 * added to the running content. CopyContent finds its passages through FindLike, so a test that
 * quotes a number still finds the place after that number was tuned. Pack goes from texts in
 * memory to source files, to the packer and to zips, and with refusals it stops before it saves
 * anything.
 */
#include "tests/support/ContentTest.h"

#include <fstream>

#include "engine/content/Content.h"
#include "engine/data/Text.h"
#include "engine/device/Files.h"
#include "tools/packer/Packer.h"

namespace fs = std::filesystem;

// How much of the text's beginning reads like the pattern.
static std::size_t LengthLike(std::string_view text, std::string_view pattern) {
    const auto isDigit = [](char sign) { return sign >= '0' && sign <= '9'; };
    const auto afterNumber = [](std::string_view in, std::size_t at) {
        return std::min(in.find_first_not_of("0123456789.", at), in.size());
    };
    std::size_t length = 0;
    for (std::size_t at = 0; at < pattern.size();) {
        // A digit after a letter, a digit or an underscore belongs to a name and must match
        // exactly. For the pattern "cost 10" and the text "cost 2.5;" both numbers are skipped
        // whole, and the length is 8, counted in the text.
        const bool isInName = at > 0 && (std::isalnum(pattern[at - 1]) || pattern[at - 1] == '_');
        if (isDigit(pattern[at]) && !isInName && length < text.size() && isDigit(text[length])) {
            at = afterNumber(pattern, at);
            length = afterNumber(text, length);
        } else if (length == text.size() || text[length++] != pattern[at++]) {
            return 0;
        }
    }
    return length;
}

std::string_view FindLike(std::string_view text, std::string_view pattern) {
    // An exact match wins even over an earlier one with other numbers. An empty pattern matches
    // here too, with an empty view that is not null.
    if (const std::size_t at = text.find(pattern); at != text.npos) return text.substr(at, pattern.size());
    for (std::size_t at = 0; at < text.size(); ++at)
        if (const std::size_t length = LengthLike(text.substr(at), pattern)) return text.substr(at, length);
    return {};
}

void CopyContent(const std::vector<ContentChange>& changes, const fs::path& to) {
    for (const fs::path& source : fs::directory_iterator(ProjectFolder() / "content")) {
        const fs::path name = source.filename();
        // Changes belong in these three, which are copies: what is linked is still the project's
        // own.
        if (name == "texts" || name == "tables" || name == "worlds")
            fs::copy(source, to / name, fs::copy_options::recursive);
        else fs::create_symlink(source, to / name);
    }
    for (const auto& [file, before, after] : changes) {
        const std::string text = fs::exists(to / file) ? ReadFile(to / file) : "";
        // Null data means not found, whereas an empty `from` gives an empty view into the text and
        // passes. Each change reads the file anew and so builds on those before it.
        const std::string_view found = FindLike(text, before);
        if (!found.data()) throw std::runtime_error(fmt::format("{} no longer has '{}'", file, before));
        WriteFile(to / file, before.empty() ? text + after : ReplaceAll(text, found, after));
    }
}

std::set<std::string_view> AllPackagesButMedia() {
    std::set<std::string_view> names;
    for (const Pack::Step* step : Pack::Step::All())
        if (!step->IsMedia()) names.insert(step->package);
    return names;
}

ContentTest::Files ContentTest::ShippedTables() {
    Files files;
    for (const char* part : {"texts", "tables"})
        for (const fs::path& file : fs::directory_iterator(ProjectFolder() / "content" / part))
            files[part / file.filename()] = ReadFile(file);
    return files;
}

Lines ContentTest::Pack(const Files& files, const std::set<std::string_view>& packages) {
    // A new number for each call keeps these files apart from the bundles of earlier calls, which
    // were added to the content and stay there.
    const fs::path top = folder.path / std::to_string(++packCount);
    for (const auto& [path, text] : files) {
        fs::create_directories((top / "content" / path).parent_path());
        std::ofstream(top / "content" / path) << text;
    }
    Pack::Packer packer(top / "content");
    packer.Run(packages);
    if (!packer.Refusals().empty()) return packer.Refusals();
    packer.Save(top / "bundles");
    for (const fs::path& file : fs::directory_iterator(top / "bundles"))
        if (file.extension() == ".zip") Content::Current().Add(file);
    return {};
}

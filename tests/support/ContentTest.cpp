#include "tests/support/ContentTest.h"

#include <fstream>

#include "engine/content/Content.h"
#include "engine/data/Text.h"
#include "engine/device/Files.h"
#include "tools/packer/Packer.h"

namespace fs = std::filesystem;

void CopyContent(const std::vector<ContentChange>& changes, const fs::path& to) {
    for (const fs::path& source : fs::directory_iterator(ProjectFolder() / "content")) {
        const fs::path name = source.filename();
        if (name == "texts" || name == "tables" || name == "worlds")
            fs::copy(source, to / name, fs::copy_options::recursive);
        else fs::create_symlink(source, to / name);
    }
    for (const auto& [file, before, after] : changes) {
        const std::string text = fs::exists(to / file) ? ReadFile(to / file) : "";
        WriteFile(to / file, before.empty() ? text + after : ReplaceAll(text, before, after));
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

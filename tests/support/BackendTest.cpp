#include "tests/support/BackendTest.h"

#include "engine/data/Json.h"
#include "engine/data/Text.h"
#include "engine/device/Files.h"
#include "tools/packer/Packer.h"

namespace fs = std::filesystem;
using Orvalib::BundlesPackDescription;

static BundlesPackDescription DescriptionIn(const fs::path& folder) {
    BundlesPackDescription pack;
    ReadJson(pack, ReadFile(folder / pack.fileName), pack.fileName);
    return pack;
}

// Packing everything takes seconds, so the other packages are those of the build.
void BackendTest::Offer(const std::vector<Change>& changes, Packages packages) {
    const TempFolder content;
    for (const char* folder : {"texts", "tables", "worlds"})
        fs::copy(ProjectFolder() / "content" / folder, content.path / folder, fs::copy_options::recursive);
    std::set<std::string_view> names{"texts", "settings", "analytics"};
    if (packages == Packages::AllButMedia) {
        for (const fs::path& source : fs::directory_iterator(ProjectFolder() / "content"))
            if (!fs::exists(content.path / source.filename()))
                fs::create_symlink(source, content.path / source.filename());
        for (const Pack::Step* step : Pack::Step::All())
            if (!step->IsMedia()) names.insert(step->package);
    }
    for (const auto& [file, from, to] : changes) {
        const std::string before = fs::exists(content.path / file) ? ReadFile(content.path / file) : "";
        WriteFile(content.path / file, from.empty() ? before + to : ReplaceAll(before, from, to));
    }

    std::optional<Frame> frame;  // tables are checked and templates built in one
    if (packages == Packages::AllButMedia) frame.emplace();
    Pack::Packer packer(content.path);
    packer.Run(names);
    if (!packer.Refusals().empty()) throw std::runtime_error(fmt::to_string(fmt::join(packer.Refusals(), "\n")));
    const fs::path offered = backend.path / "bundles", shipped = BuildFolder() / "bundles";
    packer.Save(offered);

    BundlesPackDescription pack = DescriptionIn(offered);
    for (const Orvalib::BundleInfo& bundle : DescriptionIn(shipped).bundles) {
        if (fs::exists(offered / bundle.name)) continue;
        fs::create_symlink(shipped / bundle.name, offered / bundle.name);
        pack.bundles.push_back(bundle);
    }
    WriteFile(offered / pack.fileName, WriteJson(pack));
}

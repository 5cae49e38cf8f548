#include "tests/support/BackendTest.h"

#include "engine/data/Json.h"
#include "engine/device/Files.h"
#include "tests/support/ContentTest.h"
#include "tools/packer/Packer.h"

namespace fs = std::filesystem;
using Orvalib::BundlesPackDescription;

static BundlesPackDescription DescriptionIn(const fs::path& folder) {
    BundlesPackDescription pack;
    ReadJson(pack, ReadFile(folder / pack.fileName), pack.fileName);
    return pack;
}

// Packing everything takes seconds, so the other packages are those of the build.
void BackendTest::Offer(const std::vector<ContentChange>& changes, Packages packages) {
    const TempFolder content;
    CopyContent(changes, content.path);

    std::optional<Frame> frame;  // tables are checked and templates built in one
    if (packages == Packages::AllButMedia) frame.emplace();
    Pack::Packer packer(content.path);
    packer.Run(packages == Packages::AllButMedia ? AllPackagesButMedia()
                                                 : std::set<std::string_view>{"texts", "settings", "analytics"});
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

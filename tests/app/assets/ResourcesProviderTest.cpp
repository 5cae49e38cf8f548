#include "app/assets/ResourcesProvider.h"

#include <cstdlib>

#include "app/AppManager.h"
#include "app/config/AppConfigManager.h"
#include "engine/data/Text.h"
#include "engine/device/Files.h"
#include "engine/device/Http.h"
#include "framework/localization/Loc.h"
#include "tests/support/BackendTest.h"

using namespace App;
namespace fs = std::filesystem;

namespace {

struct ResourcesProviderTest : BackendTest {
    // The game's own content with one text and one tuning value changed, packed for the backend to offer.
    void Publish() {
        const fs::path content = data.path / "content";
        fs::copy(ProjectFolder() / "content", content, fs::copy_options::recursive);
        const auto change = [&](const char* file, const std::string& key, const char* prefix) {
            WriteFile(content / file, ReplaceAll(ReadFile(content / file), key, key + prefix));
        };
        change("texts/en.tsv", "\nentity_rarity_Rare\t", "Very ");
        change("tables/settings.yaml", " energyInGems: ", "7");
        const std::string command = fmt::format("'{0}/packer' '{1}' '{2}/bundles'", BuildFolder().string(),
                                                content.string(), backend.path.string());
        ASSERT_EQ(std::system(command.c_str()), 0);
    }

    int StatusOf(const std::string& path) {
        const Http::Request request = Http::Get(server.Url() + path);
        driver->WaitUntil("the answer", [&] { return request.IsDone(); });
        return request.Status();
    }

    // That text and that value in a new run.
    Lines StartAndLook() {
        Start();
        driver->WaitUntil("the content", [] { return AppManager::configManager->IsInitialized(); });
        return {Orvalib::Loc::Str("entity_rarity_Rare"),
                std::to_string(AppManager::configManager->appConfig.energyInGems)};
    }
};

TEST_F(ResourcesProviderTest, TheBackendChangesContentWithAWholeDownloadOnly) {
    const Lines shipped = StartAndLook();
    const Lines changed{"Very " + shipped[0], "7" + shipped[1]};
    Publish();

    backend.Behave({.path = "/bundles/texts.zip", .body = "damaged"});
    EXPECT_EQ(StartAndLook(), shipped);
    backend.Behave({.path = "/bundles/settings.zip", .sentAtOnce = 0.5, .cutOff = true});
    fs::remove_all(data.path / "files/bundles");
    EXPECT_EQ(StartAndLook(), shipped);

    backend.Behave({});
    EXPECT_EQ(StartAndLook(), changed);
    EXPECT_FALSE(fs::exists(data.path / "files/bundles/pictures.zip"));
    EXPECT_EQ(StatusOf("/bundles/build.zip"), 404);

    options.offline = true;
    EXPECT_EQ(StartAndLook(), changed);
}

}  // namespace

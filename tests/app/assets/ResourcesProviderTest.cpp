
#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/config/AppConfigManager.h"
#include "engine/device/Http.h"
#include "framework/localization/Loc.h"
#include "tests/support/BackendTest.h"

using namespace App;
namespace fs = std::filesystem;

namespace {

struct ResourcesProviderTest : BackendTest {
    int StatusOf(const std::string& path) {
        const Http::Request request = Http::Get(server.Url() + path);
        driver->WaitUntil("the answer", [&] { return request.IsDone(); });
        return request.Status();
    }

    // One text and one tuning value in a new run.
    Lines StartAndLook() {
        Start();
        Play("start");
        return {Orvalib::Loc::Str("entity_rarity_Rare"),
                std::to_string(AppManager::configManager->appConfig.energyInGems)};
    }
};

TEST_F(ResourcesProviderTest, TheBackendChangesContentWithAWholeDownloadOnly) {
    const Lines shipped = StartAndLook();
    const Lines changed{"Very " + shipped[0], "7" + shipped[1]};
    Offer({{"texts/en.tsv", "\nentity_rarity_Rare\t", "\nentity_rarity_Rare\tVery "},
           {"tables/settings.yaml", " energyInGems: ", " energyInGems: 7"}});

    backend.Behave({.path = "/bundles/texts.zip", .body = "damaged"});
    EXPECT_EQ(StartAndLook(), shipped);
    backend.Behave({.path = "/bundles/settings.zip", .sentAtOnce = 0.5, .cutOff = true});
    fs::remove_all(data.path / "files/bundles");
    EXPECT_EQ(StartAndLook(), shipped);

    backend.Behave({});
    EXPECT_EQ(StartAndLook(), changed);
    Lines downloaded;
    for (const fs::path& folder : fs::directory_iterator(data.path / "files/bundles"))
        downloaded.push_back(folder.filename());
    EXPECT_THAT(downloaded, testing::UnorderedElementsAre("settings.zip", "texts.zip"));
    EXPECT_EQ(StatusOf("/bundles/build.zip"), 404);

    options.offline = true;
    EXPECT_EQ(StartAndLook(), changed);
}

TEST_F(ResourcesProviderTest, WhereTheNetworkIsLateEachMorningNewContentIsThereOnTheSecond) {
    const std::string shipped = StartAndLook()[0];
    Offer({{"texts/en.tsv", "\nentity_rarity_Rare\t", "\nentity_rarity_Rare\tVery "}});
    const auto startBeforeTheNetwork = [this] {
        server.Stop();
        const std::string text = StartAndLook()[0];
        server.Start();
        Play("wait 40");
        return text;
    };
    EXPECT_EQ(startBeforeTheNetwork(), shipped);

    server.Stop();
    Start();
    driver->WaitUntil("the new content", [] { return AppManager::resourceProvider->IsInitialized(); }, 5);
    Kill();
    EXPECT_EQ(startBeforeTheNetwork(), shipped) << "the program might have hung with it";
    EXPECT_EQ(startBeforeTheNetwork(), "Very " + shipped);
}

}  // namespace

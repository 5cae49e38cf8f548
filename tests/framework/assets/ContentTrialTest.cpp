// Whatever a server offers, a player with progress reaches the garden and keeps all of it.

#include "engine/content/AssetCheck.h"
#include "engine/content/Content.h"
#include "engine/content/Package.h"
#include "engine/data/Text.h"
#include "engine/device/Files.h"
#include "engine/device/Preferences.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Template.h"
#include "framework/assets/BundleCache.h"
#include "framework/assets/BundlesAssetProvider.h"
#include "game/designs/GameWorldConfig.h"
#include "tests/support/BackendTest.h"
#include "tools/packer/PackageWriter.h"

namespace fs = std::filesystem;
using namespace Orvalib;
using Pack::PackageAssets;
using testing::Contains;
using testing::HasSubstr;

namespace {

// One way to spoil the content, with the text that the log must then show. The change is a plain
// function pointer, so its lambda captures nothing and fetches what it needs from the current
// content when the test runs.
struct Fault {
    const char* name;
    const char* package;  // one that is shipped, or a new one that lies over them
    void (*spoil)(PackageAssets& assets);
    const char* logged;

    // GoogleTest prints this name for a parameter instead of the raw bytes of the struct.
    friend void PrintTo(const Fault& fault, std::ostream* out) { *out << fault.name; }
};

// Insists that the text is there. Otherwise a renamed column or row would turn the fault into no
// change at all, and the test would fail for a reason that is hard to find.
void Replace(std::string& text, std::string_view from, std::string_view to) {
    ASSERT_THAT(text, HasSubstr(from));
    text = ReplaceAll(text, from, to);
}

// Keeps the first line with its line break, so "Id,Name\nA,1\n" becomes "Id,Name\n". Without a
// line break, find gives npos, the sum wraps to 0 and the table becomes empty.
void KeepOnlyHead(std::string& table) { table.resize(table.find('\n') + 1); }

struct ContentTrialTest : BackendTest {
    ContentTrialTest() {
        ReadJson(shipped, ReadFile(Content::ShippedFolder() / shipped.fileName), shipped.fileName);
        fs::create_directories(backend.path / "bundles");
    }

    // The backend offers the shipped packages, with a change in this one, in place of what it offered before.
    BundleInfo OfferChanged(const std::string& name, const std::function<void(PackageAssets&)>& change) {
        PackageAssets assets;
        // A name without a shipped file starts from no assets, so the new package holds just what
        // the change puts in.
        if (fs::exists(Content::ShippedFolder() / name)) {
            const Package package(Content::ShippedFolder() / name);
            // The bytes are copied into strings of their own, because the package is gone after
            // this block.
            for (const std::string& type : package.Types())
                for (const auto [asset, bytes] : package.OfType(type)) assets[type][asset] = bytes;
        }
        change(assets);
        const std::string bytes = Pack::WritePackage(assets);
        WriteFile(backend.path / "bundles" / name, bytes);

        BundleInfo info{.name = name, .hash = Package::HashOf(bytes), .isMainBundle = true};
        // The list is made from the assets after the change, so a type that was removed is missing
        // from the list as well as from the package.
        for (const auto [type, ofType] : assets)
            for (const auto [asset, ignored] : ofType) info.content[type][asset] = asset;
        BundlesPackDescription pack = shipped;
        // The changed package takes the place of the shipped one of that name and moves to the
        // end. The other packages stay as shipped.
        std::erase_if(pack.bundles, [&](const BundleInfo& each) { return each.name == name; });
        pack.bundles.push_back(info);
        WriteFile(backend.path / "bundles" / pack.fileName, WriteJson(pack));
        return info;
    }

    // A harmless offer whose word tells which content a start plays.
    BundleInfo OfferWord(const std::string& word) {
        return OfferChanged("notes.zip", [&](PackageAssets& assets) { assets["Note"]["word"] = word; });
    }

    // The garden, the money and the version of the content after a new start.
    Lines StartAndLook() {
        Start();
        // The lines come in the order in which MakeProgress lists them: stage, fingerprint, coins,
        // gems. The word follows as the fifth.
        Lines seen = Play("stage; fingerprint; wallet Coin; wallet Gem; frames 3");
        seen.emplace_back(Content::Current().Find("Note", "word").value_or("shipped"));
        return seen;
    }

    Lines MakeProgress(const std::string& word) {
        // The last line of this script is the fingerprint of the garden after the bustle. Later
        // starts must show the same one, or progress was lost.
        Lines progress = Play("start; wallet Coin 77; wallet Gem 5; bustle 1");
        return {"Garden Garden", progress.back(), "77", "5", word};
    }

    BundlesPackDescription shipped;
};

struct BadContent : ContentTrialTest, testing::WithParamInterface<Fault> {};

TEST_P(BadContent, IsRefusedAndCostsNothingThenOrOfflineOrOnceItIsMended) {
    // This list is played by MakeProgress and becomes the last good one. The refused offer must
    // fall back to it and not to the shipped pack, which the word "good" shows.
    OfferWord("good");
    Lines progress = MakeProgress("good");
    const std::string savedList = Preferences::Current().GetString(BundlesAssetProvider::LastLoadedBundlesList);

    const BundleInfo refused = OfferChanged(GetParam().package, GetParam().spoil);
    EXPECT_EQ(StartAndLook(), progress);
    const Lines errors = log.TakeErrors();
    EXPECT_THAT(errors, Contains(HasSubstr(GetParam().logged)));
    EXPECT_THAT(errors, Contains(HasSubstr("The downloaded content is refused")));
    // The refused list must not overwrite the saved one, or the offline start below would have
    // nothing good to play.
    EXPECT_EQ(Preferences::Current().GetString(BundlesAssetProvider::LastLoadedBundlesList), savedList);

    options.offline = true;
    EXPECT_EQ(StartAndLook(), progress);

    options.offline = false;
    // The assignment changes the expected word and offers it in one go, so the comparison below
    // asks for the mended content.
    OfferWord(progress.back() = "mended");
    EXPECT_EQ(StartAndLook(), progress);
    EXPECT_FALSE(BundleCache::Holds(refused));
}

const Fault faults[] = {
    {"NoEntities", "catalogue.zip", [](PackageAssets& assets) { assets.Remove("EntitiesCSV"); },
     "There is no entity type Orb"},
    {"SomeEntitiesMissing", "catalogue.zip",
     [](PackageAssets& assets) {
         // Renames the entity instead of removing its row, so the table keeps its length and what
         // asks for Shell_2 finds nothing. The sign in front limits the match to places where it
         // precedes the name.
         Replace(assets["EntitiesCSV"]["entities"],
                 "\xA7"
                 "Shell_2",
                 "\xA7"
                 "Shelf_2");
     },
     "Shell_2"},
    {"NoGems", "settings.zip",
     [](PackageAssets& assets) { Replace(assets["CurrenciesConfig"]["currencies"], "\nGem,", "\nJam,"); },
     "There is no currency Gem"},
    {"NoMists", "catalogue.zip", [](PackageAssets& assets) { KeepOnlyHead(assets["FogOFWarCSV"]["mists"]); },
     "There is no row for the mist"},
    {"NoTerritories", "catalogue.zip",
     [](PackageAssets& assets) { KeepOnlyHead(assets["TerritoriesCSV"]["territories"]); },
     "There is no row for the territory"},
    {"NoSubscriptions", "market.zip",
     [](PackageAssets& assets) { KeepOnlyHead(assets["SubscriptionsConfig"]["subscriptions"]); },
     "There is no row for the subscription"},
    {"BarrenGarden", "extra.zip", [](PackageAssets& assets) { assets["LevelAsset"]["garden"] = "{}"; },
     "The garden has no land"},
    {"GardenOfOneCell", "extra.zip",
     [](PackageAssets& assets) {
         Game::GameWorldConfig garden;
         ReadJson(garden, Content::Current().Get("LevelAsset", "garden"), "garden");
         // One cell of land is left, so the config can still be read, but the mists lie over cells
         // that no longer exist.
         garden.initialState.terrain.models.resize(1);
         assets["LevelAsset"]["garden"] = WriteJson(garden);
     },
     "There is no land under the mist"},
    {"GardenThatLostAMist", "extra.zip",
     [](PackageAssets& assets) {
         Game::GameWorldConfig garden;
         // The garden is changed through its own type and written back, so the JSON stays valid
         // and the fault lies in the missing mist alone.
         ReadJson(garden, Content::Current().Get("LevelAsset", "garden"), "garden");
         auto& mists = garden.initialState.entities.mist.map;
         for (const auto [id, mist] : mists)
             if (mist.name == "MistPond_04") mists.Remove(id);
         assets["LevelAsset"]["garden"] = WriteJson(garden);
     },
     "The garden lacks the mist MistPond_04"},
    {"MistypedGarden", "settings.zip",
     [](PackageAssets& assets) { Replace(assets["Configs"]["AppConfig"], "gardenName,", "gardenName,x"); },
     "The garden has no world"},
    {"DamagedTuning", "extra.zip", [](PackageAssets& assets) { assets["AnimationsConfig"]["AnimationsConfig"] = "{"; },
     "extra.zip, AnimationsConfig"},
    {"DamagedLevel", "extra.zip", [](PackageAssets& assets) { assets["LevelAsset"]["level_7"] = "[]"; },
     "LevelAsset level_7"},
    {"DamagedTemplate", "extra.zip", [](PackageAssets& assets) { assets["Template"]["Level"] = "junk"; },
     "Template Level"},
    {"DamagedPicture", "extra.zip",
     [](PackageAssets& assets) {
         std::string& picture = assets["Picture"]["Coin_3"] = Content::Current().Get("Picture", "Coin_3");
         // Overwrites 64 bytes in the middle with as many others. The size and the beginning stay
         // as they were, so a look at the start of the picture would not show the damage.
         picture.replace(picture.size() / 2, 64, 64, '\xFF');
     },
     "Picture Coin_3"},
    // It replaces the file of the last good list, which must stay in the cache until the content is mended.
    {"DamagedClip", "notes.zip", [](PackageAssets& assets) { assets["KeeperClip"]["idle"] = "junk"; },
     "KeeperClip idle"},
    // It can be read, and fails only when the stage is built on it.
    {"GardenSceneWithoutParts", "extra.zip",
     [](PackageAssets& assets) {
         SceneObject& scene = Template::Get("Garden").InstantiateInactive(Frame::Current().Root());
         while (!scene.Children().empty()) scene.Children().back()->Destroy();
         // The scene is packed before it is destroyed. It was made inactive under the root of the
         // running frame and must not stay there.
         assets["Template"]["Garden"] = Template::Pack(scene);
         scene.Destroy();
     },
     "lacks a part"},
};
// The names become part of the test names, so they must be unique and consist of letters, digits
// or underscores.
INSTANTIATE_TEST_SUITE_P(Offered, BadContent, testing::ValuesIn(faults),
                         [](const auto& row) { return row.param.name; });

TEST_F(ContentTrialTest, ARefusedListIsNotTriedAgain) {
    const Lines progress = MakeProgress("shipped");
    const BundleInfo refused =
        OfferChanged("catalogue.zip", [](PackageAssets& assets) { assets.Remove("EntitiesCSV"); });
    EXPECT_EQ(StartAndLook(), progress);
    EXPECT_THAT(log.TakeErrors(), Contains(HasSubstr("The downloaded content is refused")));
    // The same list is still on offer. This start must log no error at all, which shows that the
    // refusal was remembered and the list was not tried again.
    EXPECT_EQ(StartAndLook(), progress);
    EXPECT_EQ(log.TakeErrors(), Lines{});
    EXPECT_FALSE(BundleCache::Holds(refused));
}

TEST_F(ContentTrialTest, AMendedListArrivesOverNightThoughTheGameHasNotEndedSinceTheRefusal) {
    const auto wordNextMorning = [this] {
        // Eight hours are 28800 seconds. The script goes on in the running game and, unlike
        // StartAndLook, does not call Start first.
        Play("away 28800; start; frames 3");
        return std::string(Content::Current().Find("Note", "word").value_or("shipped"));
    };
    MakeProgress("shipped");
    OfferChanged("catalogue.zip", [](PackageAssets& assets) { assets.Remove("EntitiesCSV"); });
    EXPECT_EQ(wordNextMorning(), "shipped");
    EXPECT_THAT(log.TakeErrors(), Contains(HasSubstr("The downloaded content is refused")));
    OfferWord("mended");
    EXPECT_EQ(wordNextMorning(), "mended");
    // One more list after the mended one shows that the refusal does not hold up later updates
    // either.
    OfferWord("next");
    EXPECT_EQ(wordNextMorning(), "next");
}

TEST_F(ContentTrialTest, AListThatNamesNothingInItsCatalogueCostsNothing) {
    const Lines progress = MakeProgress("shipped");
    BundlesPackDescription hollow = shipped;
    // The package files are untouched. Only the list fails to say what the catalogue holds, so the
    // fault cannot show in a hash or in reading a file.
    std::ranges::find(hollow.bundles, "catalogue.zip", &BundleInfo::name)->content.Clear();
    // Doubled braces are literal ones in a format string, so this gives an object whose
    // assetBundles is the list.
    backend.SetSummary(fmt::format(R"({{"assetBundles":{}}})", WriteJson(hollow.bundles)));
    EXPECT_EQ(StartAndLook(), progress);
    EXPECT_THAT(log.TakeErrors(), Contains(HasSubstr("The downloaded content is refused")));

    options.offline = true;
    EXPECT_EQ(StartAndLook(), progress);

    options.offline = false;
    backend.SetSummary("{}");
    EXPECT_EQ(StartAndLook(), progress);
}

TEST_F(ContentTrialTest, ASavedListThatCannotCarryTheGameGivesWayToTheShippedPack) {
    const Lines progress = MakeProgress("shipped");
    // The list starts out with the shipped bundles, and the saved one is read over it. The next
    // line needs an entry for the catalogue, since it uses the result of find unchecked.
    BundlesList list{"0.0.0", shipped.bundles, shipped.commit};
    ReadJson(list, Preferences::Current().GetString(BundlesAssetProvider::LastLoadedBundlesList), "list");
    std::ranges::find(list.bundles, "catalogue.zip", &BundleInfo::name)->content.Clear();
    // The fault now sits in the saved list itself, and the backend offers nothing new. The start
    // has to reject what it saved and still bring back the same progress.
    Preferences::Current().SetString(BundlesAssetProvider::LastLoadedBundlesList, WriteJson(list));

    EXPECT_EQ(StartAndLook(), progress);
    EXPECT_THAT(log.TakeErrors(), Contains(HasSubstr("The downloaded content is refused")));
    EXPECT_EQ(StartAndLook(), progress);
}

using AssetChecks = FrameTest;

// The pixels of all pictures take too long to unpack here.
TEST_F(AssetChecks, PassWhatThePackerMakes) {
    const Content& content = Content::Current();
    for (const char* type :
         {"Font", "KeeperClip", "KeeperModel", "Template", "Animations", "AnimationsConfig", "TilemapDrawerConfig"})
        for (const std::string& name : content.Names(type))
            EXPECT_NO_THROW(AssetCheck::Find(type)(content.Get(type, name))) << name;
    // Pictures are only looked up by name, which finds a missing one without unpacking it.
    for (const std::string& name : content.Names("Picture")) EXPECT_TRUE(Sprite(Symbol(name))) << name;
}

}  // namespace

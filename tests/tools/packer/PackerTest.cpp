#include "tools/packer/Packer.h"

#include <cstdlib>
#include <future>

#include "engine/content/Package.h"
#include "engine/core/ScopeExit.h"
#include "engine/data/Json.h"
#include "engine/data/Text.h"
#include "engine/device/Files.h"
#include "tests/support/ContentTest.h"
#include "tools/packer/templates/Templates.h"

using namespace Pack;

namespace {

using PackerTest = ContentTest;

TEST_F(PackerTest, MakesAResultOnceForTheSameInputsAndKeepsItWhileItIsUsed) {
    const std::string home = std::getenv("HOME");
    setenv("HOME", folder.path.c_str(), true);
    const ScopeExit restore([&] { setenv("HOME", home.c_str(), true); });

    int made = 0;
    const auto make = [&] { return std::to_string(++made); };
    EXPECT_THROW(Cached({"ab", "c"}, []() -> std::string { throw DataError("failed"); }), DataError);
    EXPECT_EQ(Cached({"ab", "c"}, make), "1");
    EXPECT_EQ(Cached({"a", "bc"}, make), "2");
    EXPECT_EQ(Cached({"ab", "c"}, make), "1");

    // After a long break, pruning keeps what has been used since.
    for (const auto& file : std::filesystem::directory_iterator(folder.path / ".cache/isle-of-dew/packer"))
        last_write_time(file, file.last_write_time() - std::chrono::days(40));
    PruneCache();
    EXPECT_EQ(Cached({"ab", "c"}, make), "1");
    PruneCache();
    EXPECT_EQ(Cached({"ab", "c"}, make), "1");
    EXPECT_EQ(Cached({"a", "bc"}, make), "3");
}

TEST_F(PackerTest, MediaAreKeptOnlyWhileSourcesMemoAndPackagesAgree) {
    const auto sources = folder.path / "sources", out = folder.path / "out", memo = folder.path / "memo.json";
    const std::string sound = Packer(ProjectFolder() / "content").List("sounds", ".ogg").at(0);
    const auto setSound = [&](const char* name) {
        remove_all(sources / "sounds");
        create_directories(sources / "sounds");
        copy(ProjectFolder() / "content" / sound, sources / "sounds" / name);
    };
    // The sound that later steps know of, and that the description tells of.
    const auto pack = [&](bool withMemo) {
        Packer packer(sources);
        if (withMemo) packer.KeepMedia(memo, out);
        packer.Run({"sounds"});
        packer.Save(out);
        const std::string name = packer.IsProvided(NameKind::sound, "bell") ? "bell" : "horn";
        EXPECT_THAT(ReadFile(out / "description.json"), testing::HasSubstr(name));
        EXPECT_THAT(ReadFile(out / "sounds.zip"), testing::HasSubstr(name));
        return name;
    };
    setSound("bell.ogg");
    EXPECT_EQ(pack(true), "bell");
    setSound("horn.ogg");
    EXPECT_EQ(pack(true), "horn");

    // A source that looks unchanged is not even read.
    const auto horn = sources / "sounds/horn.ogg";
    const auto written = last_write_time(horn);
    const std::string packed = ReadFile(out / "sounds.zip");
    WriteFile(horn, std::string(file_size(horn), 'x'));
    last_write_time(horn, written);
    EXPECT_EQ(pack(true), "horn");
    EXPECT_EQ(ReadFile(out / "sounds.zip"), packed);

    setSound("bell.ogg");
    remove(out / "sounds.zip");
    EXPECT_EQ(pack(true), "bell");
    setSound("horn.ogg");
    pack(false);
    EXPECT_EQ(pack(true), "horn");
}

TEST_F(PackerTest, AChangedPictureChangesOnlyOneOfSeveralPackages) {
    const auto pack = [&](char changed) {
        Packer packer(folder.path);
        for (char letter = 'a'; letter <= 'z'; ++letter)
            packer.Write("Picture", fmt::format("{}@pictures", letter),
                         std::string(300'000, letter == 'k' ? changed : letter));
        packer.Save(folder.path / "out");
        Orvalib::BundlesPackDescription description;
        ReadJson(description, ReadFile(folder.path / "out" / description.fileName), description.fileName);
        std::vector<std::string> hashes;
        for (const Orvalib::BundleInfo& bundle : description.bundles) hashes.push_back(bundle.hash);
        return hashes;
    };
    const std::vector<std::string> before = pack('1'), after = pack('2');
    ASSERT_EQ(before.size(), after.size());
    EXPECT_GT(before.size(), 2u);
    EXPECT_EQ(std::ranges::count_if(after, [&](const auto& hash) { return !std::ranges::count(before, hash); }), 1);
}

TEST_F(PackerTest, WhenTwoPublishAtOnceThePackagesMatchTheList) {
    const std::filesystem::path out = folder.path / "out";
    const auto publish = [&](char mark) {
        Packer packer(folder.path);
        for (const char* package : {"a", "b", "c", "d"})
            packer.Write("Picture", fmt::format("{0}@{0}", package), std::string(300'000, mark));
        packer.Save(out);
    };
    for (int round = 0; round < 10; ++round) {
        const auto other = std::async(std::launch::async, publish, '1');
        publish('2');
        other.wait();
        Orvalib::BundlesPackDescription description;
        ReadJson(description, ReadFile(out / description.fileName), description.fileName);
        for (const Orvalib::BundleInfo& bundle : description.bundles)
            ASSERT_EQ(Package::HashOf(ReadFile(out / bundle.name)), bundle.hash) << bundle.name;
    }
}

TEST_F(PackerTest, ARowOfTheSlicesIsNamedByItsLineInTheFile) {
    const std::string empty = R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8"><defs></defs></svg>)";
    EXPECT_EQ(Pack({{"pictures/palette.svg", empty},
                    {"pictures/ui.svg", empty},
                    {"pictures/style.css", ""},
                    {"pictures/ui/ui-a.svg", ReplaceAll(empty, "<defs>", "<path d=\"M0 0h8v8\"/><defs>")},
                    {"pictures/ui-slices.csv", "picture,left\nui-a,1\n\nui-b,1\n"}},
                   {"pictures"}),
              Lines{"pictures/ui-slices.csv:4: there is no picture 'ui-b'"});
}

TEST_F(PackerTest, APictureThatNobodySeesAsDrawnOrTheGameCannotUseIsRefused) {
    const auto draw = [](int width, const char* shape) {
        return fmt::format(R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 {} 8"><defs></defs>{}</svg>)", width,
                           shape);
    };
    const std::string square = R"(<path d="M0 0h8v8z"/>)", strange = R"(<path class="leef" d="M0 0h8v8z"/>)",
                      unfilled = square + R"svg(<path fill="url(#sky)" d="M0 0h8v8z"/>)svg";
    EXPECT_THAT(
        Pack({{"pictures/palette.svg", draw(8, "")},
              {"pictures/ui.svg", draw(8, "")},
              {"pictures/style.css", ""},
              {"pictures/ui-slices.csv", "picture,left"},
              {"pictures/ui/away.svg", draw(8, R"(<path d="M20 0h8v8z"/>)")},
              {"pictures/ui/black.svg", draw(8, strange.c_str())},
              {"pictures/ui/hole.svg", draw(8, unfilled.c_str())},
              {"pictures/ui/photo.png", ""},
              {"pictures/things/Giant.svg", draw(512, square.c_str())}},
             {"pictures"}),
        testing::UnorderedElementsAre("pictures/ui/black.svg:1: style.css has no class 'leef'",
                                      "pictures/ui/hole.svg:1: nothing has the id=\"sky\"",
                                      "pictures/ui/photo.png: nothing reads this file: its name must end in .svg",
                                      testing::HasSubstr("things/Giant.svg: things are 128 units wide"),
                                      "pictures/ui/away.svg: nothing can be seen in it"));
    EXPECT_THAT(Pack({{"pictures/palette.svg", draw(8, "")},
                      {"pictures/ui.svg", draw(8, "")},
                      {"pictures/style.css", ""},
                      {"pictures/ui-slices.csv", "picture,left"},
                      {"pictures/ui/wide.svg", draw(2048, square.c_str())},
                      {"pictures/ui/small.svg", draw(2000, square.c_str())}},
                     {"pictures"}),
                testing::ElementsAre(testing::HasSubstr("pictures/ui/wide.svg: the game cannot use it")));
    EXPECT_THAT(Pack({{"pictures/palette.svg", draw(8, "")},
                      {"pictures/ui.svg", draw(8, "")},
                      {"pictures/style.css", ".leaf{fill:url(#leaf)}\n.moss{fill:#0f0 .pink{fill:#f00}"},
                      {"pictures/ui-slices.csv", "picture,left,top\nsmall,1"},
                      {"pictures/ui/small.svg", draw(8, square.c_str())},
                      {"sounds/tap.wav", "RIFF"}},
                     {"pictures"}),
                testing::ElementsAre("pictures/style.css:2: a { has no other end",
                                     "pictures/style.css:1: nothing has the id=\"leaf\"",
                                     "pictures/ui-slices.csv:2: 3 cells are expected: picture, left, top",
                                     "sounds/tap.wav: nothing reads this file: its name must end in .ogg"));
}

TEST_F(PackerTest, ADialogThatTheGameOpensIsThere) {
    EXPECT_THAT(Pack({{"templates/EnergyDialog.yaml", "fill: 0"}}, {"templates"}),
                testing::IsSupersetOf({"templates/EnergyDialog.yaml:1: EnergyDialog needs assetType: Dialog",
                                       "templates: the dialog MarketDialog is missing"}));
}

TEST_F(PackerTest, ABuildKeepsItsKeyOutOfTheRepositoryAndItsTokensOffPlainHttp) {
    const std::pair<Files, const char*> cases[] = {
        {{{"build.yaml", "backendSecretKey: x"}}, "belongs in build.local.yaml"},
        {{{"build.yaml", "{ios: {type: release}, serverUrl: 'http://a', systemLogUrl: 'https://a/'}"}}, "in the clear"},
    };
    for (const auto& [files, refusal] : cases)
        EXPECT_THAT(Pack(files, {"build"}), testing::ElementsAre(testing::HasSubstr(refusal)));
    EXPECT_EQ(Pack({{"build.yaml", "serverUrl: 'http://a'"}, {"build.local.yaml", "backendSecretKey: x"}}, {"build"}),
              Lines{});
}

TEST_F(PackerTest, GeneratedTemplatesAreRefusedAtTheirOrigin) {
    Packer packer(folder.path);
    AddTemplate(packer, "Base", {"tables/things.yaml", 3}, "{scale: 2}");
    AddTemplate(packer, "Tree", {"tables/things.yaml", 7}, "{template: Base, Bark: }");
    AddTemplate(packer, "Tree", {"tables/more.yaml", 9}, "{}");
    packer.Require(NameKind::objectTemplate, "Tree", {"tables/levels.yaml", 1});
    packer.Require(NameKind::objectTemplate, "Bush", {"tables/levels.yaml", 2});
    packer.Run({"templates"});
    EXPECT_EQ(packer.Refusals(), (Lines{"tables/more.yaml:9: there is a template 'Tree' in tables/things.yaml already",
                                        "tables/things.yaml:7: there is no component Bark",
                                        "tables/levels.yaml:2: there is no template 'Bush'"}));
}

}  // namespace

#include "app/AppManager.h"
#include "devtools/cheats/CheatManager.h"
#include "editor/repository/GitRepositoryInfo.h"
#include "editor/repository/LevelEditorAssetExplorer.h"
#include "editor/stage/StageTestController.h"
#include "engine/content/Content.h"
#include "engine/core/ScopeExit.h"
#include "engine/data/Json.h"
#include "engine/device/Files.h"
#include "engine/device/Preferences.h"
#include "framework/persistence/SaveTools.h"
#include "game/data/EntityFactory.h"
#include "game/quests/GameQuestController.h"
#include "tests/editor/EditorTest.h"
#include "tests/fixtures/FullDisk.h"
#include "ui/dialogs/AlertDialog.h"
#include "ui/dialogs/DialogManager.h"

using namespace Editor;
using namespace Game;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

using EditorFiles = EditorTest;

std::string DesignOf(const std::string& world) {
    return ReadFile(Content::ShippedFolder() / "worlds" / (world + ".json"));
}

TEST_F(EditorFiles, ListsEveryPageInNaturalOrderAndBeginsWithoutAWorld) {
    const auto& files = LevelEditorAssetExplorer::Current().files;
    EXPECT_EQ(files.size(), Content::Current().Names("LevelAsset").size());
    EXPECT_EQ((std::ranges::find(files, "level_9.json", &FileInfo::name) + 1)->name, "level_10.json");
    EXPECT_TRUE(Stage().IsInitialized());
    EXPECT_FALSE(Stage().IsWorldLoaded());
    EXPECT_THROW(Play("gui-click \"Draw tiles\""), std::exception);
}

TEST_F(EditorFiles, EveryShippedWorldComesOutAsItWentIn) {
    for (const std::string& name : Content::Current().Names("LevelAsset")) {
        GameWorldConfig shipped, opened;
        ReadJson(shipped, DesignOf(name), name);
        for (const auto [id, type] : shipped.initialState.layer.map)
            if (!EntityFactory::Current().GetEntityDescription(type)->storages.IsEmpty())
                shipped.initialState.entities.storage.map[id].contentFormulaOverrides["inside"] = "Coin_1";
        Copy(opened, shipped);
        Stage().ImportWorld(std::move(opened));
        Play("frames 2");
        EXPECT_FALSE(Stage().IsDirty()) << name;
        const std::string before = WriteJson(shipped), after = WriteJson(Stage().GetCurrentWorldCopy());
        const std::size_t at =
            std::max<std::ptrdiff_t>(std::ranges::mismatch(before, after).in1 - before.begin() - 100, 0);
        EXPECT_EQ(after.substr(at, 200), before.substr(at, 200)) << name;
    }
}

TEST_F(EditorFiles, APushIsACommitAndAResetBringsBackThatAndNothingOlder) {
    NewFile("My Level");
    AddCell(1);
    Play("gui-click Push; frames 4");
    EXPECT_THAT(Git({"log", "--format=%s"}),
                testing::StartsWith("update My Level.json\ncreate My Level.json\nThe shipped worlds\n"));
    EXPECT_TRUE(Stage().FilePushed());
    EXPECT_THAT(Git({"show", "--format=", "--numstat"}), testing::StartsWith("1\t1\t"));

    AddCell(2);
    Play("gui-click Reset; frames 6");
    EXPECT_THAT(Answer("cancel"), HasSubstr("My Level.json is fetched anew"));
    EXPECT_EQ(Terrain().CellsCount(), 2);
    Play("gui-click Reset; frames 6");
    Answer("ok");
    EXPECT_EQ(Terrain().CellsCount(), 1);
    const Lines kept = log.TakeWarnings();
    ASSERT_THAT(kept, ElementsAre(HasSubstr("My Level.json is kept as ")));
    GameWorldConfig replaced;
    ReadJson(replaced, ReadFile(kept[0].substr(kept[0].find('/'))), "the replaced world");
    EXPECT_EQ(replaced.initialState.terrain.models.size(), 2u);
    EXPECT_EQ(Stage().StageConfig()->id, "my_level");
    EXPECT_FALSE(Stage().history.CanUndo());
    for (const std::string& line : log.TakeInfos())
        EXPECT_THAT(line, testing::Not(HasSubstr(Stage().repository.Token)));
}

TEST_F(EditorFiles, ARequestThatFailsLosesNothingAndSaysSo) {
    NewFile("a");
    AddCell(1);
    const Backend::Behaviour pushFaults[] = {{.path = "files", .status = 500}, {.path = "commits", .status = 500}};
    for (const Backend::Behaviour& fault : pushFaults) {
        backend.Behave(fault);
        Play("gui-click Push; frames 4");
        EXPECT_EQ(Stage().trouble, "The push has failed: HTTP 500");
        EXPECT_FALSE(Stage().FilePushed());
    }
    backend.Behave({});
    Play("gui-click Push; frames 4");

    CommitAsSomebodyElse("level_2.json", "{damaged");
    const Backend::Behaviour loadFaults[] = {
        {.path = "tree", .status = 500}, {.path = "blobs", .cutOff = true}, {.path = "blobs", .body = "<html>"}, {}};
    for (const Backend::Behaviour& fault : loadFaults) {
        backend.Behave(fault);
        Load("level_2");
        EXPECT_THAT(Stage().trouble, HasSubstr("Loading level_2.json has failed"));
        EXPECT_EQ(Stage().currentFileInfo->name, "a.json");
        EXPECT_EQ(Terrain().CellsCount(), 1);
    }
    const std::pair<const char*, const char*> endless[] = {
        {R"({"initialState": {"terrain": {"models": [{"position": {"x": 2147483647, "y": 0, "z": 0}}]}}})",
         "2147483647:0 is too far away"},
        {R"({"initialState": {"layer": {"map": {"a": "Coin_1"}},
                              "entities": {"layerInteraction": {"map": {"a": {"size": {"x": 1, "y": 10000000}}}}}}})",
         "too large"},
        {R"({"environment": {"parts": [{"id": "tree", "position": {"x": 0, "y": -2e9, "z": 0}}]}})", "too far away"}};
    for (const auto& [world, complaint] : endless) {
        CommitAsSomebodyElse("level_2.json", world);
        Load("level_2");
        EXPECT_THAT(Stage().trouble, HasSubstr(complaint));
    }
    EXPECT_THAT(log.TakeErrors(), testing::Each(testing::StartsWith("GIT ERROR: ")));

    backend.Behave({.path = "branches", .body = "<html>"});
    Play("gui-click Refresh; frames 4");
    EXPECT_THAT(Play("gui"), testing::Contains(HasSubstr("the repository's answer")));
    EXPECT_EQ(log.TakeErrors().size(), 1u);
}

TEST_F(EditorFiles, AFullDiskLeavesTheOldFileOpen) {
    NewFile("a");
    AddCell(1);
    Play("gui-click Push; frames 4");
    {
        const FullDisk full(4096);
        Load("level_2");
    }
    EXPECT_THAT(Stage().trouble, HasSubstr("level_2.json was not opened"));
    EXPECT_THAT(log.TakeErrors(), testing::Each(HasSubstr("File too large")));
    Open();
    EXPECT_EQ(Stage().currentFileInfo->name, "a.json");
    EXPECT_EQ(Terrain().CellsCount(), 1);

    CommitAsSomebodyElse("a.json", "{}");
    Open();
    const FullDisk full(0);
    EXPECT_THAT(Answer("ok"), HasSubstr("The remote branch is ahead"));
    EXPECT_FALSE(log.TakeErrors().empty());
    EXPECT_TRUE(Stage().IsInitialized());
}

TEST_F(EditorFiles, NoChangeCountsAsPushedBecauseTheDiskWasFullForAWhile) {
    NewFile("a");
    {
        const FullDisk full(0);
        AddCell(1);
        EXPECT_THROW(Stage().Save(), std::system_error);
    }
    EXPECT_THAT(Stage().trouble, HasSubstr("was not saved"));
    Play("gui-click Save");
    EXPECT_EQ(Stage().trouble, "");
    Open();
    EXPECT_FALSE(Stage().FilePushed());
    Load("level_2");
    Load("a");
    EXPECT_EQ(Terrain().CellsCount(), 1);

    // The file stays open with another repository, but a push does not carry it there.
    AddCell(2);
    {
        const FullDisk full(0);
        EXPECT_THROW(Stage().UpdateGitProjectID(7), std::system_error);
    }
    Play("gui-click Push; frames 4");
    EXPECT_FALSE(Stage().FileSelected());
    Stage().UpdateGitProjectID(140);
    Play("gui-click Refresh; frames 8");
    Load("a");
    EXPECT_EQ(Terrain().CellsCount(), 2);
    EXPECT_FALSE(Stage().FilePushed());
}

TEST_F(EditorFiles, AFileComesBackAsItWasLeft) {
    NewFile("a");
    AddCell(1);
    Play("gui-click Save");
    Load("level_2");
    EXPECT_TRUE(Stage().FilePushed());
    Kill();
    Open();
    Load("a");
    EXPECT_EQ(Terrain().CellsCount(), 1);
    EXPECT_FALSE(Stage().FilePushed());

    // Changes that are not saved stay too, whatever happens to other files.
    AddCell(2);
    Play("gui-click level_2; gui-type \"File name\" forest; gui-click Rename");
    Answer("ok");
    AddCell(3);
    Play("gui-click level_3; gui-click Delete");
    Answer("ok");
    AddCell(4);
    Load("level_4");
    Load("a");
    EXPECT_EQ(Terrain().CellsCount(), 4);

    // A copy goes with its file. Nobody else has changed that, so a push asks nothing.
    Load("level_4");
    Play("gui-click a; gui-type \"File name\" b; gui-click Rename");
    Answer("ok");
    Load("b");
    EXPECT_EQ(Terrain().CellsCount(), 4);
    Play("gui-click Push; frames 4");
    EXPECT_TRUE(Stage().FilePushed());
    EXPECT_THAT(log.TakeWarnings(), ElementsAre(HasSubstr("level_3.json is kept")));
}

TEST_F(EditorFiles, EachRepositoryKeepsItsOwnChanges) {
    // The local backend by another name of its host is another server.
    const std::string token = Stage().repository.Token;
    const std::string other = ReplaceAll(Stage().repository.Server, "127.0.0.1", "localhost");
    const auto name = [&](const std::string& server) {
        Stage().UpdateGitServer(server);
        Stage().UpdateGitToken(token);
        Play("gui-click Refresh; frames 8");
    };
    Load("level_3");
    const int shipped = Terrain().CellsCount();
    name(other);
    Load("level_3");
    AddCell(1);
    AddCell(2);
    Load("level_4");
    name("");
    Load("level_3");
    EXPECT_EQ(Terrain().CellsCount(), shipped);
    AddCell(1);

    name(other);
    Load("level_3");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 2);
    name("");
    Load("level_3");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 1);

    // No push carries an open file into another repository. A new file there may begin with what is on the board.
    Stage().UpdateGitProjectID(7);
    EXPECT_FALSE(Stage().FileSelected());
    EXPECT_THAT(Play("gui"), testing::Not(testing::Contains("level_3")));
    Stage().UpdateGitProjectID(140);
    name("");
    Load("level_3");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 1);
    name(other);
    EXPECT_FALSE(Stage().FileSelected());
    NewFile("copy");
    AddCell(2);
    Play("gui-click Push; frames 4");
    EXPECT_TRUE(Stage().FilePushed());
    EXPECT_EQ(Terrain().CellsCount(), shipped + 2);
    EXPECT_FALSE(Stage().locker.IsLocked(LevelEditorScreenLocker::Level::EditorHUD));
    EXPECT_EQ(log.TakeWarnings(), Lines());
}

TEST_F(EditorFiles, NewerShippedWorldsComeInACommitOfTheirOwn) {
    Quit();
    // Until now the repository had a folder of files.
    remove_all(levels);
    create_directories(colleague);
    Git({"init", "-q", "-b", "main"});
    for (const char* name : {"level_2.json", "level_3.json", "level_6.json", "level_7.json"})
        WriteFile(colleague / name, "{}");
    Git({"add", "-A"});
    Git({"commit", "-q", "--no-gpg-sign", "-m", "The shipped worlds"});
    CommitAsSomebodyElse("level_3.json", R"({"mine": 1})");
    // What the game has, or had, is nobody's own version.
    CommitAsSomebodyElse("level_2.json", R"({"tried": 1})");
    CommitAsSomebodyElse("level_2.json", "{}");
    // The game has what was pushed, or an earlier push.
    for (const char* name : {"level_6", "level_7"}) CommitAsSomebodyElse(std::string(name) + ".json", DesignOf(name));
    CommitAsSomebodyElse("level_7.json", R"({"goes": "on"})");
    WriteFile(colleague / "notes.txt", "not committed");
    rename(colleague, levels);

    Open();
    EXPECT_EQ(ReadFile(backend.path / "levels.old/notes.txt"), "not committed");
    EXPECT_EQ(Pushed("level_7.json"), R"({"goes": "on"})");
    for (const char* name : {"level_2", "level_3", "level_6"})
        EXPECT_EQ(Pushed(std::string(name) + ".json"), DesignOf(name));
    const auto& files = LevelEditorAssetExplorer::Current().files;
    const auto isOwn = [](const FileInfo& file) { return file.name.find(" (own ") != file.name.npos; };
    ASSERT_EQ(std::ranges::count_if(files, isOwn), 1);
    const auto own = std::ranges::find_if(files, isOwn);
    EXPECT_EQ(Pushed(own->name), R"({"mine": 1})");
    Open();
    EXPECT_EQ(Git({"log", "--format=%s"}),
              "The shipped worlds\nother\nother\nother\nother\nother\nother\nThe shipped worlds\n");
}

TEST_F(EditorFiles, NothingInTheRepositoryStartsAProgram) {
    const std::string trap = (data.path / "trap").string(), spring = "touch " + trap + "; cat";
    for (const char* hook : {"reference-transaction", "post-index-change", "post-checkout"}) {
        const std::filesystem::path path = levels / "hooks" / hook;
        create_directories(path.parent_path());
        WriteFile(path, "#!/bin/sh\n" + spring + " > /dev/null\n");
        permissions(path, std::filesystem::perms::owner_all);
    }
    create_directories(levels / "info");
    WriteFile(levels / "info/attributes", "* filter=trap\n");
    AppendToFile(
        levels / "config",
        fmt::format("[core]\nfsmonitor = \"{0}\"\n[filter \"trap\"]\nclean = \"{0}\"\nsmudge = \"{0}\"\n", spring));
    Open();
    NewFile("a");
    AddCell(1);
    Play("gui-click Push; frames 4; gui-click level_2; gui-click Delete");
    Answer("ok");
    EXPECT_TRUE(Stage().FilePushed());
    EXPECT_FALSE(exists(data.path / "trap"));
}

TEST_F(EditorFiles, RenamesAndDeletesAnyFileButTheOpenOne) {
    NewFile("a");
    Play("gui-click a; gui-click Delete");
    EXPECT_EQ(Answer("ok"), "Can not delete currently open file");
    Play("gui-click level_2; gui-type \"File name\" level_3; gui-click Rename");
    EXPECT_EQ(Answer("ok"), "That name already using");
    EXPECT_EQ(Play("gui \"File name\""), Lines{"level_2"});

    Play("gui-type \"File name\" \"Forest 2\"; gui-click Rename");
    Answer("ok");
    Play("gui-click level_3; gui-click Delete");
    Answer("ok");
    EXPECT_EQ(Git({"log", "-2", "--format=%s"}), "delete level_3.json\nrename level_2.json to Forest 2.json\n");
    EXPECT_EQ(Pushed("Forest 2.json"), DesignOf("level_2"));
    EXPECT_TRUE(std::ranges::count(LocalCopies::ListPutAside(), DesignOf("level_3"), ReadFile));

    for (const char* name : {"forest/oak", "oak,elm", "oak#2"}) {
        Play(fmt::format("gui-click \"+ New\"; gui-type Answer {}; frames 6", name));
        EXPECT_THAT(Answer("ok"), HasSubstr("A name can not contain"));
    }
    EXPECT_EQ(Stage().currentFileInfo->name, "a.json");
    Stage().StartRoutine(Stage().repository.CreateFile("../outside", {.name = "main"}, "{}"));
    Play("frames 4");
    EXPECT_THAT(log.TakeErrors(), ElementsAre(testing::StartsWith("GIT ERROR: no file can have the name")));
    NewFile("level_4");
    EXPECT_THAT(Stage().trouble, testing::EndsWith("failed: A file with this name already exists"));
    EXPECT_EQ(Stage().repository.LastError(), "");
    log.TakeErrors();
}

TEST_F(EditorFiles, ADamagedWorldOpensWithoutWhatIsBrokenAndAnUnreadableOneIsKeptAside) {
    CommitAsSomebodyElse("level_2.json", R"({"environment": {"parts": [{"id": "ufo"}]}, "initialState": {
        "layer": {"map": {"a": "X", "b": "X", "c": "Coin_1", "d": "Coin_2", "e": "Orb", "sound": "Coin_1"}},
        "entities": {"storage": {"map": {"e": {"contentFormulaOverrides": {"inside": "Y*2"}}}},
                     "layerInteraction": {"map": {"c": {"SnapTarget": {"x": 3, "y": 4, "z": 1}},
                                                  "e": {"SnapTarget": {"x": 0, "y": 0, "z": 0}},
                                                  "sound": {"SnapTarget": {"x": 0, "y": 0, "z": -1}}}}}}})");
    Load("level_2");
    const auto names = [](const char* rule, const char* types) {
        return testing::AllOf(HasSubstr(rule), testing::EndsWith(std::string(":\n") + types));
    };
    EXPECT_THAT(log.TakeErrors(),
                ElementsAre(HasSubstr("environment parts"), names("invalid types", "X"), names("SnapTarget", "Coin_1"),
                            names("missing components", "Coin_2"), names("storage content", "Orb")));
    EXPECT_EQ(Layer().Count(), 1);
    EXPECT_FALSE(Stage().FilePushed());

    Orvalib::FileTools::Write("{half a wor", LevelEditorController::AssetKey);
    Open();
    log.TakeErrors();
    EXPECT_THAT(Stage().trouble, HasSubstr("kept aside"));
    EXPECT_TRUE(Stage().FilePushed());  // the empty board must not go into the file
    EXPECT_EQ(ReadFile(*std::filesystem::directory_iterator(data.path / "unreadable")), "{half a wor");
}

TEST_F(EditorFiles, WhatAnotherBuildHasPlacedStaysInTheFileAndIsPutAsideByTheFirstSave) {
    Load("level_3");
    AddCell(1);
    Quit();
    const std::filesystem::path file = data.path / "files/LevelEditorAsset.txt";
    const std::string saved = ReplaceAll(ReadFile(file), "\"Statue_0\"", "\"Comet\"");
    WriteFile(file, saved);
    const auto read = [](const std::string& text) {
        GameWorldConfig world;
        ReadJson(world, text, "a world");
        return WriteJson(world);
    };

    Open();
    EXPECT_TRUE(Stage().IsDirty());
    Load("level_4");
    Load("level_3");
    Quit();
    EXPECT_TRUE(read(ReadFile(file)) == read(saved));
    log.TakeErrors();
    EXPECT_EQ(log.TakeWarnings(), Lines());

    Open();
    AddCell(2);
    Quit();
    EXPECT_EQ(ReadFile(file).find("Comet"), std::string::npos);
    log.TakeErrors();
    const Lines kept = log.TakeWarnings();
    ASSERT_THAT(kept, ElementsAre(HasSubstr("level_3.json is kept as ")));
    EXPECT_TRUE(read(ReadFile(kept[0].substr(kept[0].find('/')))) == read(saved));
}

TEST_F(EditorFiles, TestPlayLeavesTheWorldAndTheSavesAsTheyWere) {
    Preferences::Current().SetString("level_5", "a player's save");
    Load("level_5");
    const std::string edited = WriteJson(Stage().GetCurrentWorldCopy());
    EXPECT_EQ(Play("gui-click \"Test level\"; stage"), Lines{"EditorTest level_5"});
    StageUtils::SaveWorld();
    EXPECT_EQ(GameQuestController::Current()->GetActiveQuest({"star_1", 0})->data.reward,
              "(Star_0:93, PurpleStar_0:7)");

    // The state on the clipboard comes back, merged into the design.
    Play("spawn Coin_3 -2 -2");
    StageTestController::SaveStateToClipboard();
    Play("sweep");
    StageTestController::ResetWithClipboardState();
    EXPECT_THAT(Play("start; entities Coin_3"), ElementsAre(HasSubstr("Coin_3")));

    EXPECT_EQ(Play("key Escape; stage; frames 5"), Lines{"Editor level_5"});
    EXPECT_EQ(WriteJson(Stage().GetCurrentWorldCopy()), edited);
    EXPECT_EQ(Preferences::Current().GetString("level_5"), "a player's save");
}

TEST_F(EditorFiles, AResetOfTheProgressLeavesTheWorldThatIsNotPushed) {
    Load("level_3");
    const int shipped = Terrain().CellsCount();
    AddCell(1);
    Play("gui-click Save; gui-click \"Test level\"; stage");
    App::RunCheat(App::CheatDataProgress{App::CheatDataProgress::Action::ResetProgress});
    {
        const FullDisk full(8192);  // less than the world needs
        Play("frames 1");
    }
    log.TakeErrors();
    EXPECT_EQ(Play("start; frames 9; stage"), Lines{"Editor level_3"});
    EXPECT_EQ(Terrain().CellsCount(), shipped + 1);
    EXPECT_FALSE(Stage().FilePushed());
}

TEST_F(EditorFiles, AWorkingCopyTellsItsState) {
    const ScopeExit back([before = std::filesystem::current_path()] { current_path(before); });
    current_path(data.path);
    EXPECT_FALSE(GitRepositoryInfo::InPath("/nowhere"));
    CommitAsSomebodyElse("notes.txt", "hello");
    const GitRepositoryInfo info = GitRepositoryInfo::InPath("/colleague").value();
    EXPECT_EQ(info.BranchName(), "main");
    EXPECT_EQ(info.CommitMessage(), "other");
    EXPECT_FALSE(info.HasUncommittedChanges());
    Lines entries;
    info.Log([&](const std::string& entry) {
        entries.push_back(entry);
        return true;
    });
    EXPECT_THAT(entries,
                ElementsAre(HasSubstr(info.CommitHash()), HasSubstr("The shipped worlds"), HasSubstr("The beginning")));
}

}  // namespace

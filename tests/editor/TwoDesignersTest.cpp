#include <random>
#include <set>

#include "editor/repository/LevelEditorAssetExplorer.h"
#include "engine/data/Json.h"
#include "engine/data/Text.h"
#include "tests/editor/EditorTest.h"

using namespace Editor;
using namespace Game;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

// One designer works in the editor, the other commits to the same repository.
struct TwoDesigners : EditorTest {
    void Move(const std::string& from, const std::string& to) {
        Git({"mv", from + ".json", to + ".json"});
        Git({"commit", "-q", "--no-gpg-sign", "-m", "moved"});
    }
    int PushedCells(const std::string& level) {
        GameWorldConfig world;
        ReadJson(world, Pushed(level + ".json"), level);
        return static_cast<int>(world.initialState.terrain.models.size());
    }
    // The latest of a level.
    void ShowPutAside(const std::string& level) {
        Play("gui-click \"Put aside\"");
        const Lines widgets = Play("gui");
        const auto entry =
            std::ranges::find_if(widgets, [&](const std::string& line) { return line.starts_with(level + ", "); });
        ASSERT_NE(entry, widgets.end());
        Play(fmt::format("gui-click \"{}\"; gui-click \"Put aside\"", entry->substr(0, entry->find(':') + 3)));
    }
    // Somebody else adds a cell to a level.
    void Improve(const std::string& level) {
        GameWorldConfig world;
        ReadJson(world, Pushed(level + ".json"), level);
        world.initialState.terrain.models.push_back({.position = {60 + PushedCells(level), 0, 0}});
        CommitAsSomebodyElse(level + ".json", BreakIntoLines(WriteJson(world)));
    }
};

TEST_F(TwoDesigners, WorkStaysWithItsLevelWhenOthersAreRenamed) {
    // A new file begins with what is on the board, so these three are alike.
    for (const char* twin : {"oak", "elm", "ash"}) NewFile(twin);
    Load("oak");
    AddCell(1);
    Load("level_2");
    Move("elm", "yew");
    Play("gui-click Refresh; frames 6");
    for (const char* other : {"yew", "ash"}) {
        Load(other);
        EXPECT_EQ(Answer("ok"), "no question");
        EXPECT_EQ(Terrain().CellsCount(), 0);
    }
    Load("oak");
    EXPECT_EQ(Terrain().CellsCount(), 1);
}

TEST_F(TwoDesigners, WorkOnWhatIsNoLongerListedIsPutAsideAndTheEditorSaysWhereItBelongs) {
    const struct {
        const char* branch;
        const char* level;
        std::function<void()> deed;
        const char* news;
    } cases[] = {{"main", "level_3", [&] { Move("level_3", "forest"); },
                  "level_3.json is no longer listed, and main/forest.json holds"},
                 {"main", "level_4", [&] { Git({"rm", "-q", "level_4.json"}), Git({"commit", "-qm", "deleted"}); },
                  "level_4.json is no longer listed. Your version stays"},
                 {"main", "level_5", [&] { create_directory(colleague / "old"), Move("level_5", "old/level_5"); },
                  "level_5.json is no longer listed. Your version stays"},
                 {"feature", "level_6", [&] { Git({"push", "-q", "origin", ":feature"}); },
                  "feature/level_6.json is no longer listed, and main/level_6.json holds"}};
    // The server lists 20 branches on a page, and "feature" comes after these.
    std::vector<std::string> push{"push", "-q", "origin", "main:feature"};
    for (int number = 0; number < 20; ++number) push.push_back(fmt::format("main:a{}", number));
    Git(push);
    for (const auto& [branch, level, deed, news] : cases) {
        SCOPED_TRACE(news);
        Play(fmt::format("gui-click Refresh; frames 6; gui-click {}; frames 6", branch));
        Load(level);
        const int shipped = Terrain().CellsCount();
        AddCell(1);
        Load("level_2");
        deed();
        // Whoever has not looked for news clicks what is gone.
        if (level != std::string("level_6")) Load(level);
        else Play("gui-click Refresh; frames 6");
        EXPECT_THAT(Stage().trouble, HasSubstr(news));
        EXPECT_EQ(Stage().currentFileInfo->name, "level_2.json");
        ShowPutAside(level);
        EXPECT_EQ(Terrain().CellsCount(), shipped + 1);
        Play("gui-click Undo");
        log.TakeErrors();
    }
}

TEST_F(TwoDesigners, WhatAnOlderEditorHasKeptStaysInReach) {
    // It named a copy by what the file held when the work began, so there may be two of one file.
    const std::filesystem::path copies = data.path / "levels", first = data.path / "first.json";
    int shipped = 0;
    for (const std::filesystem::path& place : {first, copies / "second.json"}) {
        Load("level_3");
        shipped = Terrain().CellsCount();
        AddCell(1);
        if (place != first) AddCell(2);
        Load("level_2");
        rename(std::filesystem::directory_iterator(copies)->path(), place);
    }
    rename(first, copies / "first.json");
    Open();
    Load("level_3");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 2);
    ShowPutAside("level_3");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 1);
}

TEST_F(TwoDesigners, SwappedLevelsKeepTheirWork) {
    Load("level_3");
    const int third = Terrain().CellsCount();
    AddCell(1);
    Load("level_4");
    const int fourth = Terrain().CellsCount();
    AddCell(1);
    AddCell(2);
    Load("level_2");
    Move("level_3", "x");
    Move("level_4", "level_3");
    Move("x", "level_4");

    // Not even who wants to hear of nothing pushes the one in place of the other.
    Load("level_3");
    EXPECT_THAT(Answer("cancel"),
                HasSubstr("The remote branch is ahead, and main/level_4.json holds what you began with"));
    EXPECT_EQ(Terrain().CellsCount(), third + 1);
    Play("gui-click Push; frames 6");
    EXPECT_EQ(Terrain().CellsCount(), third + 1);
    EXPECT_THAT(Answer("cancel"), HasSubstr("and main/level_4.json holds what you began with. level_3.json may be"));
    EXPECT_EQ(Terrain().CellsCount(), fourth);

    Load("level_4");
    EXPECT_THAT(Answer("ok"), HasSubstr("and main/level_3.json holds what you began with"));
    EXPECT_EQ(Terrain().CellsCount(), third);
    ShowPutAside("level_3");
    Play("gui-click Push; frames 6");
    EXPECT_EQ(Question(), "no question");
    EXPECT_EQ(PushedCells("level_4"), third + 1);
    EXPECT_EQ(PushedCells("level_3"), fourth);
    Load("level_3");
    ShowPutAside("level_4");
    EXPECT_EQ(Terrain().CellsCount(), fourth + 2);
}

TEST_F(TwoDesigners, WhoComesBackToTheirWorkHearsThatTheLevelHasChanged) {
    Load("level_3");
    const int shipped = Terrain().CellsCount();
    AddCell(1);
    Load("level_2");
    Improve("level_3");
    Improve("level_3");
    for (const auto& [answer, cells] : {std::pair("cancel", shipped + 1), std::pair("ok", shipped + 2)}) {
        LevelEditorAssetExplorer::Current().declinedVersion.clear();
        Load("level_3");
        EXPECT_THAT(Answer(answer), HasSubstr("The remote branch is ahead. Do you want to pull the file?"));
        EXPECT_EQ(Terrain().CellsCount(), cells);
        Load("level_2");
    }
    Load("level_3");
    EXPECT_EQ(Question(), "no question");
    ShowPutAside("level_3");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 1);
}

TEST_F(TwoDesigners, OnlyANewerVersionOfTheOpenLevelIsOfferedAndNothingIsLostForIt) {
    Load("level_3");
    const int shipped = Terrain().CellsCount();
    AddCell(1);
    Play("gui-click Save");
    Improve("level_4");
    Play("gui-click \"Test level\"; stage; key Escape; stage; frames 9");
    EXPECT_EQ(Answer("ok"), "no question");
    Open();
    EXPECT_EQ(Answer("ok"), "no question");

    // Who declines it is not asked again after each test play.
    Improve("level_3");
    Improve("level_3");
    Open();
    EXPECT_THAT(Answer("cancel"), AllOf(HasSubstr("The remote branch is ahead"), HasSubstr("Your version stays")));
    Play("gui-click \"Test level\"; stage; key Escape; stage; frames 9");
    EXPECT_EQ(Answer("ok"), "no question");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 1);

    Open();
    Answer("ok");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 2);
    EXPECT_TRUE(Stage().FilePushed());
    ShowPutAside("level_3");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 1);
    Play("gui-click Undo");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 2);
}

TEST_F(TwoDesigners, APushReplacesOnlyTheVersionThatItWasMeantFor) {
    Load("level_3");
    const int shipped = Terrain().CellsCount();
    AddCell(1);
    Improve("level_4");
    Play("gui-click Push; frames 6");
    EXPECT_EQ(Answer("ok"), "no question");
    EXPECT_EQ(PushedCells("level_3"), shipped + 1);

    AddCell(2);
    AddCell(3);
    Improve("level_3");
    Play("gui-click Push; frames 6");
    Improve("level_3");
    EXPECT_THAT(Answer("ok"), HasSubstr("There are changes in the branch"));
    EXPECT_THAT(Stage().trouble, HasSubstr("The push has failed"));
    EXPECT_EQ(PushedCells("level_3"), shipped + 3);
    log.TakeErrors();

    // Theirs can be looked at first.
    Play("gui-click Push; frames 6");
    Answer("cancel");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 3);
    EXPECT_FALSE(Terrain().HasCell({2, 40, 0}));
    const auto saysWhose = testing::Contains(HasSubstr("This is the branch's version. Undo brings back"));
    EXPECT_THAT(Play("gui"), saysWhose);
    EXPECT_THAT(Play("gui-click Undo; gui"), Not(saysWhose));
    EXPECT_THAT(Play("gui-click Redo; gui"), saysWhose);
    AddCell(4);
    AddCell(5);
    EXPECT_THAT(Play("gui"), Not(saysWhose));

    // What has come since then asks again, and stays here when it has to give way.
    Improve("level_3");
    for (const auto& [answer, cells] : {std::pair("close", shipped + 4), std::pair("ok", shipped + 5)}) {
        Play("gui-click Push; frames 6");
        EXPECT_THAT(Answer(answer), HasSubstr("There are changes in the branch"));
        EXPECT_EQ(PushedCells("level_3"), cells);
    }
    EXPECT_TRUE(Stage().FilePushed());
    ShowPutAside("level_3_theirs");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 4);
}

TEST_F(TwoDesigners, WhoHasLookedAtTheirsMayReplaceItAlsoWhereACopyOfTheOldLevelExists) {
    Load("level_3");
    const int shipped = Terrain().CellsCount();
    AddCell(1);
    AddCell(2);
    CommitAsSomebodyElse("copy.json", Pushed("level_3.json"));
    Improve("level_3");
    Play("gui-click Push; frames 6");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 2);
    EXPECT_THAT(Answer("cancel"),
                HasSubstr("since the level was loaded, and main/copy.json holds what you began with"));
    EXPECT_EQ(Terrain().CellsCount(), shipped + 1);
    Play("gui-click Undo; gui-click Push; frames 6");
    EXPECT_EQ(Question(), "no question");
    EXPECT_EQ(PushedCells("level_3"), shipped + 2);

    // A file that cannot be shown stops nobody for good.
    CommitAsSomebodyElse("copy.json", Pushed("level_3.json"));
    CommitAsSomebodyElse("level_3.json", "<<<<<<< HEAD");
    AddCell(3);
    Play("gui-click Push; frames 6");
    Answer("cancel");
    EXPECT_THAT(Stage().trouble, HasSubstr("It can not be shown"));
    Play("gui-click Push; frames 6");
    EXPECT_EQ(PushedCells("level_3"), shipped + 3);
}

TEST_F(TwoDesigners, APushAsksNothingWhenNobodyElseHasPushedSinceTheDesignerLooked) {
    Load("level_3");
    const int shipped = Terrain().CellsCount();
    const auto push = [&] {
        Play("gui-click Push; frames 6");
        return Question();
    };
    AddCell(1);
    Improve("level_3");
    Improve("level_3");
    EXPECT_THAT(push(), HasSubstr("There are changes in the branch"));
    Answer("cancel");
    Open();
    EXPECT_EQ(Question(), "no question");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 2);

    // Whoever goes back to the own version replaces what has been seen, and finds that here.
    ShowPutAside("level_3");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 1);
    EXPECT_EQ(push(), "no question");
    EXPECT_EQ(PushedCells("level_3"), shipped + 1);
    const std::string replaced = Git({"show", "HEAD~:level_3.json"});
    EXPECT_TRUE(std::ranges::count(LocalCopies::ListPutAside(), replaced, ReadFile));

    // The answer to a push is lost, and the program ends.
    AddCell(2);
    backend.Behave({.path = "commits", .cutOff = true});
    push();
    EXPECT_THAT(Stage().trouble, HasSubstr("The push has failed"));
    EXPECT_EQ(PushedCells("level_3"), shipped + 2);
    log.TakeErrors();
    backend.Behave({});
    AddCell(3);
    Kill();
    Open();
    EXPECT_THAT(Answer("ok"), HasSubstr("before your last changes to level_3.json were saved"));
    EXPECT_EQ(Question(), "no question");
    EXPECT_EQ(push(), "no question");
    EXPECT_EQ(PushedCells("level_3"), shipped + 3);
}

TEST_F(TwoDesigners, OnlyWhatDiffersFromTheBranchCountsAsWork) {
    Load("level_3");
    const int shipped = Terrain().CellsCount();
    const auto isMarked = [&] { return std::ranges::count(Play("gui"), "not pushed") > 0; };
    AddCell(1);
    EXPECT_TRUE(isMarked());
    Play("gui-click Undo");
    EXPECT_FALSE(isMarked());
    Play("gui-click Save; gui-click Redo");
    EXPECT_TRUE(isMarked());

    // Whoever has only looked at another version sees the latest when they come back.
    Improve("level_3");
    Play("gui-click Push; frames 6");
    Answer("cancel");
    EXPECT_FALSE(isMarked());
    Load("level_4");
    Improve("level_3");
    Load("level_3");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 2);
    EXPECT_FALSE(isMarked());
}

TEST_F(TwoDesigners, ALevelThatAColleagueHasDeletedComesBackWhole) {
    Load("level_3");
    const std::string before = WriteJson(Stage().GetCurrentWorldCopy());
    Git({"rm", "-q", "level_3.json"});
    Git({"commit", "-q", "--no-gpg-sign", "-m", "deleted"});
    Open();
    log.TakeErrors();
    EXPECT_THAT(Stage().trouble, HasSubstr("level_3.json is gone from the branch"));
    Play("gui-click Push; frames 6");
    EXPECT_THAT(Answer("ok"), HasSubstr("create it again"));
    EXPECT_EQ(Pushed("level_3.json"), BreakIntoLines(before));
    log.TakeErrors();
}

TEST_F(TwoDesigners, AnOlderEditorKeepsWhatANewerOneHasWritten) {
    const std::string newer =
        R"({"bounds":{"x":-12,"y":-9,"width":24,"height":18,"shape":"round"},"environment":{"parts":[{"id":"maple","layer":0,"order":1,)"
        R"("position":{"x":1,"y":2,"z":0,"depth":4},"season":"autumn"}],"wind":3},"mainQuest":{"id":"main","quests":[{"action":)"
        R"("merge","hint":"five"}],"mood":"calm"},"music":["slow"],"initialState":{"terrain":{"models":[{"position":)"
        R"({"x":0,"y":0,"z":0},"SuperDry":false,"frozen":true}],"climate":"mild"},"territories":[{"name":"Mill","revived":)"
        R"(false,"sign":"old"}],"layer":{"map":{"rose":{"typeId":"Coin_1"}},"sorting":1},"entities":{"position":{"map":)"
        R"({"rose":{"position":{"x":0,"y":0,"z":0},"tilt":30}}},"layerInteraction":{"map":{"rose":{"SnapTarget":)"
        R"({"x":0,"y":0,"z":0},"glued":true}}}}}})";
    CommitAsSomebodyElse("level_3.json", newer);
    Load("level_3");
    AddCell(1);
    Play("gui-click Undo; gui-click Redo; gui-click Save");
    Load("level_4");
    Load("level_3");
    Play("gui-click Push; frames 6");
    const std::string pushed = Pushed("level_3.json");
    for (const char* member :
         {R"("season":"autumn")", R"("wind":3)", R"("hint":"five")", R"("mood":"calm")", R"("music":["slow"])",
          R"("frozen":true)", R"("shape":"round")", R"("depth":4)", R"("climate":"mild")", R"("sign":"old")",
          R"("sorting":1)", R"("tilt":30)", R"("glued":true)"})
        EXPECT_THAT(pushed, HasSubstr(member));
    EXPECT_THAT(pushed, Not(testing::ContainsRegex("\"SuperDry\"[^}]*\"SuperDry\"")));
}

TEST_F(TwoDesigners, ADyingProgramLosesNoFinishedStroke) {
    Load("level_3");
    const int shipped = Terrain().CellsCount();
    AddCell(1);
    Play("gui-click Save");
    AddCell(2);
    Kill();
    Open();
    EXPECT_THAT(Answer("ok"), HasSubstr("before your last changes to level_3.json were saved"));
    EXPECT_EQ(Terrain().CellsCount(), shipped + 2);
    EXPECT_TRUE(Stage().IsDirty());
    Kill();
    Open();
    Answer("cancel");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 1);
    ShowPutAside("level_3");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 2);
    Play("gui-click Save");
    Kill();
    Open();
    EXPECT_EQ(Answer("ok"), "no question");
    EXPECT_EQ(Terrain().CellsCount(), shipped + 2);
}

// Two designers take turns at an editor of their own, and somebody renames, swaps and edits their levels with git. The
// first cell of a level tells which it is, whatever its file is called.
struct RandomDay : TwoDesigners {
    using Cells = std::set<int>;
    struct Designer {
        std::filesystem::path folder;
        std::set<Cells> work;  // all that was drawn and not pushed
    };

    static Cells Board() {
        Cells cells;
        for (const auto [cell, model] : Terrain().GetAllCells()) cells.insert(cell.x);
        return cells;
    }
    static Cells CellsOf(const GameWorldConfig& world) {
        Cells cells;
        for (const CellTerrainModel& model : world.initialState.terrain.models) cells.insert(model.position.x);
        return cells;
    }
    static Cells CellsOf(const std::string& text) {
        GameWorldConfig world;
        ReadJson(world, text, "a level");
        return CellsOf(world);
    }
    void Commit(const std::string& file, const Cells& cells) {
        GameWorldConfig world;
        for (const int x : cells) world.initialState.terrain.models.push_back({.position = {x, 40, 0}});
        branch[file] = cells;
        CommitAsSomebodyElse(file, WriteJson(world));
    }
    // What the editor still has of the work: on the board, left on a file, or put aside.
    static std::set<Cells> Kept() {
        std::set<Cells> kept{Board()};
        for (const LocalCopy& copy : LocalCopies::In(Stage().repository.Origin())) kept.insert(CellsOf(copy.world));
        for (const auto& path : LocalCopies::ListPutAside()) kept.insert(CellsOf(ReadFile(path)));
        return kept;
    }

    std::map<std::string, Cells> branch;  // what each level's last author saw
};

TEST_F(RandomDay, EachLevelIsWhatItsLastAuthorSawAndNoWorkIsLost) {
    std::mt19937 random(testing::UnitTest::GetInstance()->random_seed());
    const auto roll = [&](int sides) { return static_cast<int>(random() % sides); };
    const auto anyFile = [&] { return std::next(branch.begin(), roll(static_cast<int>(branch.size())))->first; };
    int cell = 0;
    for (const char* file : {"ash.json", "elm.json", "oak.json"}) Commit(file, {cell++});

    Quit();
    const TempFolder second;
    const auto share = [&] {
        remove_all(second.path / "backend/levels");
        create_directories(second.path / "backend");
        create_directory_symlink(levels, second.path / "backend/levels");
    };
    share();
    Designer designers[] = {{data.path}, {second.path}}, *designer = designers;
    Open();

    // Whoever is asked answers truly: the level on the board goes into its own file only.
    const auto settle = [&] {
        for (std::string question; (question = Question()) != "no question";) {
            const bool isPush = question.starts_with("There are changes") || question.ends_with("create it again?");
            const auto file = branch.find(isPush ? Stage().currentFileInfo->name : "");
            const bool isOwn = file != branch.end() && *file->second.begin() == *Board().begin();
            const bool declines = question.starts_with("The remote branch is ahead") && roll(2);
            Answer(declines || question.ends_with("again?") ? "cancel" : !isPush || isOwn ? "ok" : "close");
        }
    };
    for (int step = 0; step < 40; ++step) {
        SCOPED_TRACE(step);
        const std::string file = anyFile(), other = anyFile(), level = file.substr(0, file.find('.'));
        switch (const bool isOpen = Stage().FileSelected() && !Board().empty(); roll(8)) {
        case 0:
            Commit(file, [&] {
                Cells cells = branch[file];
                cells.insert(++cell);
                return cells;
            }());
            break;
        case 1:
            if (file == other) break;
            Move(level, "x");
            Move(other.substr(0, other.find('.')), level);
            Move("x", other.substr(0, other.find('.')));
            std::swap(branch[file], branch[other]);
            break;
        case 2:
            Move(level, fmt::format("level{}", step));
            branch.insert({fmt::format("level{}.json", step), branch[file]});
            branch.erase(file);
            break;
        case 3:
            Quit();
            designer = designer == designers ? designers + 1 : designers;
            options.data = designer->folder;
            Open();
            settle();
            break;
        case 4:
            Kill();
            share();  // the link came back as a copy
            Open();
            settle();
            break;
        case 5:
            if (!isOpen || Stage().FilePushed()) break;
            Play("gui-click Push; frames 6");
            settle();
            if (!Stage().FilePushed()) break;
            branch[Stage().currentFileInfo->name] = Board();
            designer->work.erase(Board());
            break;
        default:
            if (roll(2) && isOpen) {
                designer->work.erase(Board());
                AddCell(++cell);
                designer->work.insert(Board());
                break;
            }
            Play("gui-click Refresh; frames 6");
            Load(level);
            settle();
            if (!Stage().FilePushed()) break;
            EXPECT_EQ(Board(), branch[file]);
            // Work on this level that was put aside goes on.
            for (const auto& path : LocalCopies::ListPutAside()) {
                const Cells cells = CellsOf(ReadFile(path));
                if (!designer->work.contains(cells) || *cells.begin() != *Board().begin()) continue;
                EXPECT_TRUE(Stage().ShowVersion("what was put aside", ReadFile(path)));
                break;
            }
        }
        EXPECT_THAT(Kept(), testing::IsSupersetOf(designer->work));
        log.TakeErrors();
        log.TakeWarnings();
    }
    for (const auto& [file, cells] : branch) EXPECT_EQ(CellsOf(Pushed(file)), cells) << file;
    Quit();
}

}  // namespace

#include "framework/persistence/PersistenceManager.h"

#include <sys/mman.h>
#include <sys/wait.h>
#include <semaphore>

#include <csignal>
#include <cstring>
#include <thread>

#include "engine/core/Random.h"
#include "engine/device/Device.h"
#include "engine/device/Encoding.h"
#include "engine/device/Preferences.h"
#include "framework/persistence/PersistenceIOManager.h"
#include "framework/persistence/SaveFileHandler.h"
#include "framework/persistence/SaveTools.h"
#include "tests/fixtures/FullDisk.h"
#include "tests/support/DeviceTest.h"

namespace fs = std::filesystem;
using namespace Orvalib;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

struct Diary {
    int day = 0;
    std::string text;
    FIELDS(Diary, day, text)
};

// Its text follows from the day, packs badly, and fills several pages of the store.
Diary DiaryOf(int day) {
    Diary diary{day};
    Random random(day);
    std::string bytes(random.Range(4, 24) * 1024, '\0');
    for (std::size_t at = 0; at < bytes.size(); at += 8) {
        const std::uint64_t word = random.Next();
        std::memcpy(bytes.data() + at, &word, sizeof word);
    }
    diary.text = Base64::Encode(bytes);
    return diary;
}

struct PersistenceTest : DeviceTest {
    static void Save(int day, const PKey& key, bool immediate = true) {
        PersistenceManager::Save(Diary{day}, key, immediate);
    }
    static int Day(const PKey& key) { return PersistenceManager::Load<Diary>(key).day; }

    void SaveDiaries(int day) {
        for (const PKey& each : {key, other}) PersistenceManager::Save(DiaryOf(day), each, true);
        Step();
    }
    // The day of two diaries that are whole and belong together.
    int DayOfDiaries() {
        const int day = Day(key);
        for (const PKey& each : {key, other}) EXPECT_TRUE(Equal(PersistenceManager::Load<Diary>(each), DiaryOf(day)));
        return day;
    }

    const PKey key = PKey::Create("diary", PKey::Type::Game);
    const PKey other = PKey::Create("other diary", PKey::Type::Game);
    const PKey tech = PKey::Create("tech diary", PKey::Type::Tech);
};

TEST_F(PersistenceTest, ASlotIsTheBase64OfTheGzipOfTheJson) {
    Save(3, key);
    EXPECT_EQ(GZip::Unzip(Base64::Decode(Preferences::Current().GetString("diary"))), R"({"day":3,"text":""})");
    Preferences::Current().SetString("diary", "H4sIAAAAAAAAA6tWSkmsVLIyrwUAfLBL+gkAAAA=");
    EXPECT_EQ(Day(key), 7);
}

TEST_F(PersistenceTest, ManySlotsOfAFrameAreOneFlush) {
    for (int i = 0; i < 20; ++i) Save(i, {std::to_string(i)});
    Step(3);
    EXPECT_EQ(Preferences::Current().FlushCount(), 1);
}

TEST_F(PersistenceTest, QueuedSavesKeepTheirOrderAndYieldToImmediateOnesAndToClear) {
    Diary live{1};
    PersistenceManager::Save(live, key, false);
    live.day = 2;
    PersistenceManager::Save(live, key, false);
    live.day = 3;
    EXPECT_EQ(Day(key), 0);
    Step();
    EXPECT_EQ(Day(key), 2);

    Save(4, key, false);
    Save(5, key);
    Save(6, other, false);
    PersistenceManager::Clear(other);
    Step(3);
    EXPECT_EQ(Day(key), 5);
    EXPECT_FALSE(Preferences::Current().HasKey(other.id));
}

TEST_F(PersistenceTest, AFrameWaitsForItsSlowestSaveAndLaterFramesWaitForIt) {
    Save(1, key);
    Step();
    Preferences& store = Preferences::Current();
    std::binary_semaphore packed(0);
    Save(2, key);
    store.SetString(other.id, RunOnWorker([&] {
                        packed.acquire();
                        return SaveFileHandler::Encode(R"({"day":2})");
                    }));
    const Preferences::Receipt receipt = store.ReceiptOfThisFrame();
    for (int day = 3; day < 6; ++day) {
        frame->Step(FrameTest::frameTime, clocks.unixTime);  // in real time, which does not wait for workers
        Save(day, other);
    }
    EXPECT_EQ(store.FlushCount(), 1);
    EXPECT_FALSE(*receipt);

    packed.release();
    Step();
    EXPECT_EQ(store.FlushCount(), 2);
    EXPECT_TRUE(*receipt);
    EXPECT_EQ(Day(other), 5);
    Restart();
    EXPECT_THAT((std::array{Day(key), Day(other)}), ElementsAre(2, 5));
}

TEST_F(PersistenceTest, NothingCountsAsOnDiskWhileTheDiskRefuses) {
    Save(1, key);
    Step();
    RoutineHolder holder;
    const RoutineRef waiting = holder.StartRoutine(PersistenceManager::UntilOnDisk());
    {
        const FullDisk full(0);
        Save(2, key, false);
        Step(5);
    }
    EXPECT_TRUE(waiting);
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("cannot be written")));
    Save(1, other);
    Step(2);
    EXPECT_FALSE(waiting);
}

TEST_F(PersistenceTest, WhatIsQueuedIsWrittenInTheBackgroundAndAtTheEnd) {
    Save(1, key, false);
    Device::GoToBackground();
    EXPECT_EQ(Day(key), 1);
    EXPECT_EQ(Preferences::Current().FlushCount(), 1);
    Device::ReturnAt(clocks.unixTime);

    Save(2, key, false);
    Restart();
    EXPECT_EQ(Day(key), 2);
}

TEST_F(PersistenceTest, AKeyWithoutAnIdKeepsNothing) {
    Preferences::Current().SetString("", SaveFileHandler::Encode(R"({"day":1})"));
    Save(2, PKey());
    EXPECT_EQ(Day(PKey()), 0);
}

TEST_F(PersistenceTest, ASlotThatCannotBeUnpackedIsAsThePlayerLeftIt) {
    Save(3, key);
    Restart();
    Preferences::Current().SetString(key.id, "damaged");
    EXPECT_EQ(Day(key), 3);
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("not Base64")));
}

TEST_F(PersistenceTest, ADamagedSlotLoadsWhatCanBeReadAndIsKeptAside) {
    const std::pair<std::string, int> cases[] = {{"no base64!", 0},
                                                 {Base64::Encode("no gzip"), 0},
                                                 {SaveFileHandler::Encode("{\"day\":4,"), 0},
                                                 {SaveFileHandler::Encode(R"({"day":4,"text":[]})"), 4}};
    RoutineHolder holder;
    for (const auto& [text, day] : cases) {
        Preferences::Current().SetString("diary", text);
        int loadedLater = -1;
        holder.StartRoutine(PersistenceManager::LoadAsync<Diary>(key, [&](Diary diary) { loadedLater = diary.day; }));
        Step();
        EXPECT_EQ(loadedLater, day);
        EXPECT_EQ(Day(key), day);

        const auto complaint = StartsWith("Loading [diary] file error: ");
        EXPECT_THAT(log.TakeErrors(), ElementsAre(complaint, complaint));
        const std::string named = log.TakeWarnings().at(0);
        EXPECT_EQ(ReadFile(named.substr(named.find('/'))), text);
        EXPECT_EQ(Preferences::Current().GetString("diary"), text);
    }
}

TEST_F(PersistenceTest, AWildNumberIsBoundedInWhateverWayItIsLoaded) {
    Preferences::Current().SetString("diary", SaveFileHandler::Encode(R"({"day":2147483647})"));
    RoutineHolder holder;
    int loadedLater = 0;
    holder.StartRoutine(PersistenceManager::LoadAsync<Diary>(key, [&](Diary diary) { loadedLater = diary.day; }));
    Step();
    EXPECT_EQ(loadedLater, SavedNumbers::largestCount);
    EXPECT_EQ(Day(key), SavedNumbers::largestCount);
    EXPECT_EQ(log.TakeErrors(), Lines(2, "Loading [diary]: day is out of range and was bounded"));
}

TEST_F(PersistenceTest, LoadingOnAWorkerAnswersAtOnceForAnEmptySlot) {
    Save(5, key);
    RoutineHolder holder;
    std::vector<int> days;
    for (const PKey& each : {key, other})
        holder.StartRoutine(
            PersistenceManager::LoadAsync<Diary>(each, [&](Diary diary) { days.push_back(diary.day); }));
    EXPECT_THAT(days, ElementsAre(0));
    Step();
    EXPECT_THAT(days, ElementsAre(0, 5));
}

TEST_F(PersistenceTest, KeysKeepTheirFirstTypeAndThoseOfEarlierRunsStayStored) {
    PKey::Create("diary", PKey::Type::Tech);
    EXPECT_THAT(PKey::GetKeys(PKey::Type::Tech), testing::Not(Contains(key)));
    EXPECT_THROW(PKey::Create("odd", PKey::Type(2)), std::out_of_range);

    Preferences::Current().SetString("keys_game", R"([{"id":"earlier","type":1},{"id":"diary","type":1}])");
    PKey::MergePKeysToFile();
    std::vector<PKey> expected = PKey::GetKeys(PKey::Type::Game);
    expected.push_back({"earlier", PKey::Type::Game});
    EXPECT_EQ(Preferences::Current().GetString("keys_game"), WriteJson(expected));
}

TEST_F(PersistenceTest, KilledAtAnyMomentItRestartsWithTheLastFlush) {
    void* shared = mmap(nullptr, sizeof(std::atomic<int>), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    std::atomic<int>& flushed = *new (shared) std::atomic<int>(0);
    Random moments(1);
    for (int round = 0, day = 0; round < 30; ++round) {
        Quit();
        const pid_t game = fork();
        ASSERT_GE(game, 0);
        if (game == 0) {
            alarm(120);  // should the test itself be killed
            for (Restart();; flushed = day) SaveDiaries(++day);
        }
        // Some die while they open the store, most in the midst of saving.
        while (round % 5 != 4 && flushed <= day) {
            ASSERT_EQ(waitpid(game, nullptr, WNOHANG), 0);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        std::this_thread::sleep_for(std::chrono::microseconds(moments.Range(0, 20'000)));
        kill(game, SIGKILL);
        waitpid(game, nullptr, 0);

        Restart();
        day = DayOfDiaries();
        ASSERT_THAT(day - flushed.exchange(day), testing::AnyOf(0, 1)) << "round " << round;
    }
    munmap(shared, sizeof flushed);
}

TEST_F(PersistenceTest, AFullDiskLeavesTheOldStateWholeAndIsMadeUpForLater) {
    SaveDiaries(1);
    for (const rlim_t room : {0, 3000, 10'000}) {
        Restart();
        Day(key);
        const FullDisk full(room);
        SaveDiaries(2);
        SaveDiaries(3);
        EXPECT_EQ(Day(key), 3);
        EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("cannot be written")));
        Restart();
        EXPECT_EQ(DayOfDiaries(), 1);
        Quit();
        log.TakeErrors();
    }

    Restart();
    {
        const FullDisk full(0);
        SaveDiaries(4);
    }
    log.TakeErrors();
    Restart();
    EXPECT_EQ(DayOfDiaries(), 4);
}

TEST_F(PersistenceTest, AnArchiveBringsBackAllProgressOnceAndLeavesTechSlots) {
    using namespace PersistenceIOManager;
    const PKey unvisited{"level of an earlier run", PKey::Type::Game};
    Preferences::Current().SetString("keys_game", WriteJson(std::vector{unvisited}));
    Save(1, unvisited);
    Save(2, key, false);
    Save(3, tech);
    const fs::path archive = CreatePersistenceArchive();
    EXPECT_THAT(archive.filename().string(), testing::MatchesRegex(R"([1-9]?[0-9]-[0-9]{2}-00_0[45]-05-26\.pv)"));
    for (const PKey& each : {unvisited, key, other, tech}) Save(9, each);
    SetAutoloadPersistenceArchive(archive);
    EXPECT_THAT(GetAvailablePersistenceArchives(), ElementsAre(archive));

    Restart();
    LoadAutoPersistenceArchive();
    EXPECT_THAT((std::array{Day(unvisited), Day(key), Day(other), Day(tech)}), ElementsAre(1, 2, 0, 9));
    EXPECT_FALSE(fs::exists(AutoloadPath()));
}

TEST_F(PersistenceTest, AnEmptyMissingOrDamagedArchiveChangesNothing) {
    using namespace PersistenceIOManager;
    const fs::path empty = CreatePersistenceArchive(), damaged = data.path / "damaged.pv";
    WriteFile(damaged, "x");
    Save(1, key);
    for (const fs::path& archive : {empty, damaged, data.path / "missing.pv"}) {
        SetAutoloadPersistenceArchive(archive);
        LoadAutoPersistenceArchive();
        EXPECT_EQ(Day(key), 1);
        EXPECT_FALSE(fs::exists(AutoloadPath()));
    }
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("damaged.pv")));
}

TEST_F(PersistenceTest, JsonFilesHoldARecordOrALineForEach) {
    JsonSaveTool::Save(R"({"day":1})", "one");
    JsonSaveTool::Save(Diary{2}, "two");
    JsonSaveTool::RenameFile("one", "two");
    EXPECT_EQ(JsonSaveTool::Load<Diary>("two").day, 1);
    EXPECT_FALSE(JsonSaveTool::HasFile("one"));
    JsonSaveTool::Save(R"({"day":3,)", "two");
    EXPECT_EQ(JsonSaveTool::Load<Diary>("two").day, 0);

    JsonSaveTool::SaveList(std::vector<int>{1, 2}, "list");
    JsonSaveTool::SaveList(std::vector<int>{3}, "list");
    AppendToFile(FileTools::FilePath("list"), "4");
    EXPECT_THAT(JsonSaveTool::LoadList<int>("list"), ElementsAre(1, 2, 3));
    JsonSaveTool::AppendToList(1, "");
    EXPECT_FALSE(fs::exists(FileTools::FilePath("")));
}

TEST_F(PersistenceTest, APackedFileGivesBackItsRecordOrSaysThatItIsDamaged) {
    EXPECT_EQ(BinarySaveTool::Load<Diary>("diary").day, 0);
    BinarySaveTool::Save(Diary{7}, "diary");
    EXPECT_EQ(BinarySaveTool::Load<Diary>("diary").day, 7);
    WriteFile(FileTools::DataPath() / "diary.dat", "junk");
    EXPECT_THROW(BinarySaveTool::Load<Diary>("diary"), DataError);
}

TEST_F(PersistenceTest, AWipeTakesAllSavesAndNothingElse) {
    const TempFolder elsewhere;
    WriteFile(elsewhere.path / "letter", "");
    fs::create_directory_symlink(elsewhere.path, FileTools::DataPath() / "link");
    fs::create_directories(FileTools::DataPath() / "a/b");
    FileTools::Append("x", "a/b/deep");
    Save(1, key, false);
    SaveTools::RemoveSaves();
    Restart();
    EXPECT_EQ(Day(key), 0);
    EXPECT_TRUE(fs::is_empty(FileTools::DataPath() / "a/b"));
    EXPECT_TRUE(fs::exists(elsewhere.path / "letter"));

    fs::create_directories(elsewhere.path / "files/mine");
    DataFolder::Open(elsewhere.path);
    EXPECT_THROW(FileTools::RemoveAll(), std::runtime_error);
}

}  // namespace

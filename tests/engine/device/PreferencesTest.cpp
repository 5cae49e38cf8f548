#include "engine/device/Preferences.h"

#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <future>

#include "engine/device/Device.h"
#include "engine/device/Files.h"
#include "engine/device/StoreSalvage.h"
#include "tests/fixtures/DiskSyncs.h"
#include "tests/fixtures/FullDisk.h"
#include "tests/support/DeviceTest.h"

namespace fs = std::filesystem;
using namespace std::string_literals;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

using PreferencesTest = DeviceTest;

namespace {

constexpr std::size_t pageSize = 4096;

// While it lives, the disk cannot read these bytes of a file, neither for the game nor for SQLite.
class BadSectors {
public:
    BadSectors(const fs::path& path, std::size_t from, std::size_t size, std::function<void()> onTry = [] {}) {
        whileTrying = std::move(onTry);
        begin = from;
        end = from + size;
        struct stat facts;
        file = stat(path.c_str(), &facts) == 0 ? facts.st_ino : 0;
    }
    BadSectors(const BadSectors&) = delete;
    ~BadSectors() { file = 0; }

    static ssize_t Read(int descriptor, void* bytes, std::size_t size, off_t at) {
        struct stat facts;
        if (file && at < end && at + static_cast<off_t>(size) > begin && fstat(descriptor, &facts) == 0 &&
            facts.st_ino == file) {
            whileTrying();
            errno = EIO;
            return -1;
        }
        return syscall(SYS_pread64, descriptor, bytes, size, at);
    }

private:
    static inline off_t begin, end;
    static inline ino_t file = 0;
    static inline std::function<void()> whileTrying;
};

}  // namespace

// These take the place of the system's own.
extern "C" ssize_t pread(int descriptor, void* bytes, std::size_t size, off_t at) {
    return BadSectors::Read(descriptor, bytes, size, at);
}
extern "C" ssize_t pread64(int descriptor, void* bytes, std::size_t size, off_t at) {
    return BadSectors::Read(descriptor, bytes, size, at);
}

TEST_F(PreferencesTest, KeepsWhatIsSetAndForgetsWhatIsDeleted) {
    const std::string odd = "'; DROP TABLE preferences; --\0\xff"s;
    Preferences::Current().SetString(odd, odd);
    Preferences::Current().SetString("empty", "");
    Preferences::Current().SetInt("number", -7);
    Preferences::Current().SetInt("gone", 1);
    Step();
    Preferences::Current().DeleteKey("gone");
    Restart();

    const Preferences& store = Preferences::Current();
    EXPECT_EQ(store.GetString(odd), odd);
    EXPECT_TRUE(store.HasKey("empty"));
    EXPECT_EQ(store.GetInt("number"), -7);
    EXPECT_EQ(store.GetInt("gone", 3), 3);
}

TEST_F(PreferencesTest, TheJournalStaysSmallAndNoWriteIsLostToItsCheckpoints) {
    constexpr int megabyte = 1 << 20;
    for (int round = 0; round < 24; ++round) {
        Preferences::Current().SetString("garden", std::string(megabyte / 2, static_cast<char>('a' + round)));
        Preferences::Current().SetInt(std::to_string(round), 1);
        if (round % 3 == 0) Step();
        else ASSERT_TRUE(Preferences::Current().Flush());
    }
    EXPECT_LT(fs::file_size(data.path / "preferences.db-wal"), 6 * megabyte);
    Restart();
    for (int round = 0; round < 24; ++round) EXPECT_TRUE(Preferences::Current().HasKey(std::to_string(round))) << round;
    EXPECT_EQ(Preferences::Current().GetString("garden").back(), 'x');
}

TEST_F(PreferencesTest, OnlyWhatIsAwaitedWaitsForTheDiskAndSoOutlivesAPowerCut) {
    const DiskSyncs syncs;
    Preferences& store = Preferences::Current();
    for (const bool changes : {true, false}) {
        store.SetString("profile", changes ? "bought" : "played");
        Step();
        const int before = syncs.Count();
        store.SetInt("energy", changes);
        Step();
        EXPECT_EQ(syncs.Count(), before);

        if (changes) store.SetString("delivered", "gems");
        const Preferences::Receipt receipt = store.ReceiptOfThisFrame();
        Step();
        EXPECT_TRUE(*receipt);
        EXPECT_GT(syncs.Count(), before);
    }
}

TEST_F(PreferencesTest, NothingCountsAsOnDiskWhenATextOfItsFrameCouldNotBeMade) {
    Preferences& store = Preferences::Current();
    store.SetString("garden", RunOnWorker([]() -> std::string { throw std::runtime_error("no memory"); }));
    const Preferences::Receipt receipt = store.ReceiptOfThisFrame();
    store.Flush();
    EXPECT_FALSE(*receipt);
    Step();
    EXPECT_THAT(log.TakeErrors(), testing::ElementsAre("no memory"));
}

TEST_F(PreferencesTest, WhatAFullDiskHasRefusedIsWrittenAsSoonAsThereIsRoom) {
    Preferences& store = Preferences::Current();
    {
        const FullDisk full(0);
        store.SetInt("coins", 1227);
        Wait(5);
        EXPECT_TRUE(store.IsFailing());
    }
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("cannot be written")));
    Wait(5);
    EXPECT_FALSE(store.IsFailing());
}

TEST_F(PreferencesTest, AHeldTransactionIsLostWithTheGameButNotWhatIsWrittenAnyway) {
    Preferences::Current().SetInt("lifted", 1);
    Step();
    Preferences& store = Preferences::Current();
    store.HoldOpen(this, true);
    store.SetInt("garden", 1);
    store.SetInt("ban", 1);
    store.DeleteKey("lifted");
    for (const char* key : {"ban", "lifted", "unknown"}) store.WriteAnyway(key);
    Step();
    Restart();
    const Preferences& read = Preferences::Current();
    EXPECT_THAT((std::vector{read.HasKey("garden"), read.HasKey("ban"), read.HasKey("lifted")}),
                ElementsAre(false, true, false));
}

TEST_F(PreferencesTest, OnlyItsOwnerCanReadItAndOnlyOneGameUsesIt) {
    Preferences::Current().SetString("Token", "secret");
    Step();
    for (const char* name : {"preferences.db", "preferences.db-wal"})
        EXPECT_EQ(fs::status(data.path / name).permissions(), fs::perms::owner_read | fs::perms::owner_write) << name;
    EXPECT_THAT([&] { Preferences second(*frame); },
                testing::ThrowsMessage<std::runtime_error>(HasSubstr("Another game")));
}

TEST_F(PreferencesTest, ADamagedStoreIsKeptAsideAndANewOneBegun) {
    const std::string damage(5000, 'x');
    WriteFile(data.path / "preferences.db", damage);
    Preferences::Current().SetInt("number", 1);
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("cannot be read")));
    EXPECT_THAT(log.TakeWarnings(), Contains(HasSubstr("unreadable/preferences-1.db")));
    EXPECT_EQ(ReadFile(data.path / "unreadable/preferences-1.db"), damage);
    Restart();
    EXPECT_EQ(Preferences::Current().GetInt("number"), 1);
}

TEST_F(PreferencesTest, DamageToOnePageCostsNoValue) {
    const std::map<std::string, std::string> saved{{"garden", std::string(9000, 'g')},
                                                   {"list", std::string(9000, 'l')},
                                                   {"profile", std::string(3000, 'p')},
                                                   {"level", std::string(3000, 'v')},
                                                   {"settings", "quiet"}};
    for (const auto& [key, value] : saved) Preferences::Current().SetString(key, value);
    Quit();
    const fs::path path = data.path / "preferences.db";
    const std::string whole = ReadFile(path);

    const auto lostBy = [&](std::size_t at, const std::string& damage) {
        WriteFile(path, std::string(whole).replace(at, damage.size(), damage));
        {
            std::optional<BadSectors> unreadable;
            if (damage.empty()) unreadable.emplace(path, at, pageSize);
            Restart();
            Preferences::Current().SetInt("later", 1);
        }
        EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("cannot be read"))) << at;
        Restart();
        EXPECT_EQ(Preferences::Current().GetInt("later"), 1);
        Lines lost;
        for (const auto& [key, value] : saved)
            if (Preferences::Current().GetString(key) != value) lost.push_back(key);
        Quit();
        return lost;
    };
    EXPECT_EQ(lostBy(18, "\7"), Lines{}) << "the version in the header";
    EXPECT_EQ(lostBy(whole.find("value TEXT"), "xx"), Lines{}) << "the name of a column";
    EXPECT_EQ(lostBy(whole.find("quiet") + 2, std::string(512, '\xEE')), Lines{}) << "from the middle of a value";
    for (std::size_t at = 0; at < whole.size(); at += pageSize) {
        EXPECT_EQ(lostBy(at, std::string(pageSize, '\xEE')), Lines{}) << at;
        EXPECT_EQ(lostBy(at, ""), Lines{}) << at << " cannot be read";
    }
}

// The disk takes its time for a bad sector, and no window shows yet.
TEST_F(PreferencesTest, ASecondGameThatIsStartedDuringASalvageCostsNoValue) {
    Preferences::Current().SetString("garden", std::string(9000, 'g'));
    Quit();
    std::future<void> second;
    const BadSectors slow(data.path / "preferences.db", 2 * pageSize, pageSize, [&] {
        if (!second.valid()) second = std::async(std::launch::async, [&] { Preferences another(*frame); });
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    });
    Restart();
    EXPECT_EQ(Preferences::Current().GetString("garden"), std::string(9000, 'g'));
    EXPECT_THAT([&] { second.get(); }, testing::ThrowsMessage<std::runtime_error>(HasSubstr("Another game")));
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("cannot be read")));
}

TEST_F(PreferencesTest, AStoreThatIsOutOfReachStaysAsItIs) {
    Preferences::Current().SetString("garden", std::string(9000, 'g'));
    Quit();
    const fs::path path = data.path / "preferences.db";
    const std::string whole = ReadFile(path);
    {
        const BadSectors unplugged(path, 0, whole.size());
        Restart();
        EXPECT_THROW(Preferences::Current(), std::runtime_error);
        frame.reset();
    }
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("cannot be read")));
    EXPECT_EQ(ReadFile(path), whole);
}

TEST_F(PreferencesTest, ACopyIsOfWhatTheStoreHasTakenAndIsDeletedWithItsValue) {
    const auto copy = [] { return Preferences::Current().GetCopy("garden"); };
    Preferences::Current().SetString("garden", "left");
    Step();
    EXPECT_EQ(copy(), "");
    Restart();
    EXPECT_EQ(copy(), "left");

    Preferences::Current().HoldOpen(this, true);
    Preferences::Current().SetString("garden", "held");
    Restart();
    EXPECT_EQ(copy(), "left");
    {
        const FullDisk full(0);
        Preferences::Current().SetString("garden", "refused");
        Restart();
    }
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("cannot be written")));
    EXPECT_EQ(copy(), "left");

    Preferences::Current().SetString("garden", "paused");
    Device::GoToBackground();
    EXPECT_EQ(copy(), "paused");
    Preferences::Current().DeleteKey("garden");
    Preferences::Current().Flush();
    EXPECT_EQ(copy(), "");
}

TEST_F(PreferencesTest, WhatWasWrittenBeforeAKillHasACopyOnceThePlayerLeaves) {
    const fs::path path = data.path / "preferences.db", wal = data.path / "preferences.db-wal";
    for (const bool isSalvaged : {false, true}) {
        Preferences::Current().SetString("garden", "old");
        Restart();
        Preferences::Current().SetString("garden", "new");
        Step();
        std::string atTheKill = ReadFile(path);
        const std::string itsLog = ReadFile(wal);
        Quit();
        if (isSalvaged) atTheKill.replace(atTheKill.find("value TEXT"), 2, "xx");
        WriteFile(path, atTheKill);
        WriteFile(wal, itsLog);
        Restart();
        EXPECT_EQ(Preferences::Current().GetString("garden"), "new");
        EXPECT_EQ(Preferences::Current().GetCopy("garden"), "old");
        EXPECT_EQ(log.TakeErrors().size(), isSalvaged);
        Restart();
        EXPECT_EQ(Preferences::Current().GetCopy("garden"), "new") << isSalvaged;
    }
}

// SQLite does not notice zeros within a text, so only who reads the text can ask for its copy.
TEST_F(PreferencesTest, ADamagedValueNeverReplacesItsCopy) {
    const std::string garden(9000, 'g');
    Preferences::Current().SetString("garden", garden);
    Quit();
    std::string store = ReadFile(data.path / "preferences.db");
    store.replace(store.find(garden.substr(0, 4000)) + 1000, 512, 512, '\0');
    for (const bool isSalvaged : {false, true}) {
        if (isSalvaged) store[18] = 7;  // the version in the header
        WriteFile(data.path / "preferences.db", store);
        Restart();
        EXPECT_EQ(Preferences::Current().GetString("garden") == garden, isSalvaged);
        EXPECT_EQ(log.TakeErrors().size(), isSalvaged);
        Preferences::Current().SetInt("later", 1);
        Restart();
        EXPECT_TRUE(Preferences::Current().GetCopy("garden") == garden) << isSalvaged;
        Quit();
    }
}

TEST_F(PreferencesTest, DamageToWhatWasWrittenBeforeAKillDoesNotReachItsCopy) {
    Preferences::Current().SetString("level", "whole");
    Restart();
    for (const std::string& damage : {std::string(512, '\0'), "\xEE\3\xEE"s}) {
        Preferences::Current().SetString("level", "dam" + damage + "aged");
        Restart();
        EXPECT_EQ(Preferences::Current().GetCopy("level"), "whole");
    }
}

TEST_F(PreferencesTest, SalvageTakesTheWholeTransactionsThatAKillLeftInTheLog) {
    for (const char* value : {"in the file", "in the log", "cut off"}) {
        if (value == "in the log"s) Restart();
        Preferences::Current().SetString("garden", value);
        Step();
    }
    const std::string file = ReadFile(data.path / "preferences.db"), wal = ReadFile(data.path / "preferences.db-wal");
    EXPECT_EQ(SalvageRows(file, wal).values["garden"], "cut off");
    EXPECT_EQ(SalvageRows(file, wal.substr(0, wal.size() - 1)).values["garden"], "in the log");
}

TEST_F(PreferencesTest, TheDeviceKeepsItsIdAndBelievesItsSettingsFile) {
    Device::Current().Detect();
    const std::string id = Device::Current().deviceUniqueIdentifier;
    Restart();
    Device::Current().Detect();
    EXPECT_EQ(Device::Current().deviceUniqueIdentifier, id);

    WriteFile(data.path / "device.json", R"({"systemLanguage": "Turkish"})");
    Device::Current().Detect();
    EXPECT_EQ(Device::Current().systemLanguage, SystemLanguage::Turkish);
}

/*
 * Runs a deed once while a listener on the draw event copies the store, then restarts the game
 * from each copy as if the power had failed there. The looks taken before and after the deed are
 * the two states that a restart may show. The order of the copies matters: once one of them shows
 * the deed, the later ones must show it as well.
 */
#include "tests/support/DeedTest.h"

#include <deque>

#include "app/AppManager.h"
#include "engine/device/Preferences.h"
#include "game/data/StageUtils.h"
#include "game/player/CurrencyManager.h"

namespace fs = std::filesystem;

namespace {

// What a power cut after one frame would leave.
struct Disk {
    Disk(const fs::path& data, int frame) : frame(frame) {
        for (const char* file : files) fs::copy(data / file, copy.path / file);
    }
    void PutBack(const fs::path& data) const {
        for (const char* file : files) fs::copy(copy.path / file, data / file, fs::copy_options::overwrite_existing);
    }

    // The second is the write-ahead log of SQLite, which can hold commits that the first does not
    // have yet, so the two are copied and put back together.
    static constexpr const char* files[] = {"preferences.db", "preferences.db-wal"};
    const int frame;
    const UnixMoment time = clocks.unixTime;
    TempFolder copy;
};

std::string Look(GameTest& game, const Deed& deed) {
    std::string seen = deed.look ? deed.look() : "";
    for (const std::string& name : deed.watched) {
        const char* command = App::AppManager::currency->HasStorage(name) ? "wallet" : "count";
        seen += fmt::format(" {}={}", name, game.Play(fmt::format("{} {}", command, name)).back());
    }
    return seen;
}

std::deque<Disk> DisksDuring(GameTest& game, const Deed& deed) {
    std::deque<Disk> disks;
    int frame = 0, flushCount = Preferences::Current().FlushCount();
    const Subscription watching = Frame::Current().DrawEvent.Subscribe([&] {
        ++frame;
        // Several flushes within one frame make one copy, taken when the frame is drawn.
        if (Preferences::Current().FlushCount() == flushCount) return;
        flushCount = Preferences::Current().FlushCount();
        disks.emplace_back(game.options.data, frame);
    });
    deed.act(game);
    game.Play(fmt::format("wait {}; frames 2", deed.seconds));
    return disks;
}

}  // namespace

void ExpectSavedWhole(GameTest& game, const Deed& deed) {
    game.Play("start");
    if (deed.prepare) deed.prepare(game);
    // Puts the prepared state on the disk first, or the early copies could show something older
    // than `before`.
    Game::StageUtils::SaveWorldAlways();
    game.Play("frames 2");
    const std::string before = Look(game, deed);
    const std::deque<Disk> disks = DisksDuring(game, deed);
    const std::string after = Look(game, deed);
    ASSERT_NE(before, after) << "The deed changed nothing that is watched";

    bool done = false;
    for (const Disk& disk : disks) {
        // The game has to end before the files go back, or it could still write to them while it
        // closes.
        game.Quit();
        disk.PutBack(game.options.data);
        game.Start();
        clocks.unixTime = disk.time;
        game.Play(fmt::format("start; wait {}", deed.secondsAfterRestart));
        const std::string found = Look(game, deed);
        // Once set, it stays set: before, before, after, after passes, but before, after, before
        // fails at the third. A mixture equals neither state and fails wherever it comes.
        done |= found == after;
        EXPECT_EQ(found, done ? after : before)
            << "Killed after frame " << disk.frame << "; the deed leads to" << after;
    }
    EXPECT_TRUE(done) << "The deed never reached the disk";
}

TEST_P(DeedTest, IsSavedWholeOrNotAtAll) { ExpectSavedWhole(*this, GetParam()); }
GTEST_ALLOW_UNINSTANTIATED_PARAMETERIZED_TEST(DeedTest);  // a build of some test files may hold no deed

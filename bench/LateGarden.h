#pragma once

#include "tests/fixtures/TempFolder.h"
#include "tests/player/Player.h"

// The real game with its local backend on a data folder. Nobody draws it, and it prints only errors.
struct GameOnFolder {
    explicit GameOnFolder(const std::filesystem::path& data);
    ~GameOnFolder() { SetLogSink(sink); }

    const LogSink sink;
    Driver driver;
};

// A data folder with the garden of day 60: all mists are lifted, the land is healed and full, and both events run. It
// is grown from the shipped content once in a run, so no saved file goes out of date. Like the test player's own late
// garden it has some 700 entities, and it has more keepers.
struct LateGardenFolder : TempFolder {
    // This environment variable names a folder to copy instead, such as one that tools/run long-run has kept.
    static constexpr const char* variable = "LATE_GARDEN";

    LateGardenFolder();
};

// The game on a copy of its own, before the first frame.
struct LateGardenGame : private LateGardenFolder, GameOnFolder {
    LateGardenGame() : GameOnFolder(path) {}
};

// The test player in that garden, which it does not leave by itself. Offers are running.
struct LateGardenVisit {
    LateGardenVisit();
    void Play(double seconds);

    LateGardenGame game;
    Player player{game.driver};
};

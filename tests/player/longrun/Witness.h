#pragma once

#include "engine/core/Event.h"
#include "engine/device/Preferences.h"
#include "tests/player/Holdings.h"

// What the player had in the last frames of one run of the program, for the next run to compare with.
struct Testimony {
    // From its time on, until that of the next one.
    struct Snapshot {
        UnixMoment time;
        std::string stage;
        Holdings holdings;

        FIELDS(Snapshot, time, stage, holdings)
    };
    // A frame in which things and the profile changed together.
    struct Deed {
        UnixMoment time;
        std::string stage, changes;

        FIELDS(Deed, time, stage, changes)
    };

    std::vector<Snapshot> worlds;
    std::vector<Deed> savedDeeds;  // their frame has reached the disk
    Holdings profile;              // in the last frame that has reached the disk
    int deliveries = 0;            // of purchases for real money, until that frame
    UnixMoment end;

    FIELDS(Testimony, worlds, savedDeeds, profile, deliveries, end)
};

// Watches a run of the program frame by frame. It holds the first world of the run against the testimony of the run
// before, and logs as an error whatever was lost or doubled between the two.
class Witness {
public:
    // Make it before the game starts, so that it sees the first world before anything is delivered into it.
    explicit Witness(Testimony earlier);

    // A kill keeps what is on the disk now, and a quit must keep everything. Before the first world, the testimony is
    // still that of the run before.
    enum class Ending { Kill, Quit };
    Testimony Testify(Ending ending);

    Event<> DeedEvent;  // at the end of its frame

    int worldsCompared = 0;
    std::int64_t lostMilliseconds = 0;  // from the first change that was not saved to the end of the run before

private:
    struct Unsaved {
        Preferences::Receipt receipt;
        Holdings profile;
        int deliveries = 0;
        std::optional<Testimony::Deed> deed;
    };

    void Begin();
    void Look();
    void TakeSaved(bool all);
    Holdings CompareProfile() const;  // gives the things that were owed, and must be in the world now
    void CompareWorld(const Holdings& delivered);

    Testimony earlier, own;
    bool hasCompared = false;
    Holdings profile;
    int deliveries = 0;
    std::deque<Unsaved> unsaved;
    Subscriptions listening, watching;
};

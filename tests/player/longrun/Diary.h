#pragma once

#include <filesystem>

#include "tests/player/longrun/Witness.h"
#include "tests/player/skills/PaySkills.h"

// What a long run knows of its player so far. It lies in the data folder, so a run can go on from any copy of that.
struct Diary {
    static constexpr const char* fileName = "diary.json";
    static constexpr int visitsPerDay = 3;

    struct Count {
        int done = 0, total = 0;

        bool IsComplete() const { return total > 0 && done == total; }
        FIELDS(Count, done, total)
    };

    // An empty one for a folder that has none.
    static Diary Read(const std::filesystem::path& dataFolder);
    void Write(const std::filesystem::path& dataFolder) const;

    // That of the coming or running visit, from 1.
    int Day() const { return visits / visitsPerDay + 1; }
    // Each run of the program has its own, or chance would bring the same in all of them.
    unsigned RunSeed() const { return (seed * 1000 + visits) * 100 + restarts; }
    void EndVisit();

    // These look at the running game. The garden's figures can be read only while the player is there.
    void NoteGarden();
    void NoteProfile();
    // To be called often, so that a wish is seen as it was when it appeared.
    void NoteWishes();

    bool IsAllPlayed() const;  // the story and the events have ended
    // The wish at which the story stands still, and since when; empty while it goes on.
    std::string StandingWish() const;
    int LastDayWithNews() const;
    // The last day until this one that brought a step of a chain of wishes, or of "land": a lifted mist.
    int LastStep(std::string_view chain, int day) const;
    std::string LineOf(int day) const;
    // Prints each aim of the game's design with what the run has reached. True when all are met.
    // The pace of the game is judged only for a player who does not pay and meets no accidents. It also depends on the
    // length of the visits.
    bool PrintVerdict(double visitMinutes) const;
    void PrintAccidents() const;

    int seed = 1;
    int visits = 0;            // that are over
    int restarts = 0;          // after kills, in the running visit
    double secondsPlayed = 0;  // of that visit, until the last kill

    int power = 0;
    Count mists, story, quests, levels;
    int lastMistDay = 0;
    OrderedMap<std::string, int> purse, earnedToday;

    struct LiveEvent {
        std::string state;
        Count progress;  // steps of a festival, prizes of an island
        FIELDS(LiveEvent, state, progress)
    };
    OrderedMap<std::string, LiveEvent> events;

    struct Wish {
        int firstDay = 0, lastDay = 0;  // on the list
        bool wasTrue = false;           // when it appeared
        FIELDS(Wish, firstDay, lastDay, wasTrue)
    };
    OrderedMap<std::string, Wish> wishes;  // the garden's quests, by place and text

    OrderedMap<std::string, int> lastDaysWithRoom, longestFull;  // of each purse; days

    OrderedMap<std::string, int> firstDays;  // of every kind of thing, mist, quest, level, step and prize
    std::vector<std::string> faults;

    PayWish purchases;
    std::vector<std::string> unbought;       // what is sold for real money, and the player has not had
    std::vector<std::string> offersMissing;  // their occasion has not come
    int subscriptionGemsPromised = 0;

    bool hasAccidents = false;
    OrderedMap<std::string, int> accidents;  // how many of each kind
    Testimony testimony;

    FIELDS(Diary, seed, visits, restarts, secondsPlayed, power, mists, story, quests, levels, lastMistDay, purse,
           earnedToday, events, wishes, lastDaysWithRoom, longestFull, firstDays, faults, purchases, unbought,
           offersMissing, subscriptionGemsPromised, hasAccidents, accidents, testimony)

private:
    void NoteEvents();
    void NotePurchases();
    void NoteNews(const std::string& what);
    void NoteSteps(std::string_view what, int reached);
};

/*
 * Checks how AllOf and FirstOf join several routines into one that can be awaited. Work notes its
 * name on a normal end and "~name" whenever its locals go, so the notes tell finished routines
 * from stopped ones. Then and NotePlace show when the awaiting routine goes on.
 */
#include <gmock/gmock.h>

#include "engine/core/ScopeExit.h"
#include "tests/support/FrameTest.h"

namespace {

struct RoutineGroupTest : FrameTest {
    // Notes its name when it ends by itself, and "~name" however it ends.
    Routine Work(std::string name, int frames) {
        // Set up in the first step, so a routine that never begins leaves no "~" note.
        const ScopeExit left([&] { notes.push_back("~" + name); });
        for (; frames > 0; --frames) co_await NextFrame();
        if (name == "broken") throw std::runtime_error("broken");
        if (name == "switch") object.SetActive(false);
        notes.push_back(name);
    }
    Routine Then(Routine routine) {
        co_await routine;
        notes.push_back("on");
    }
    Routine NotePlace(RoutineOf<int> race) { notes.push_back(std::to_string(co_await race)); }
    Lines Notes() { return std::exchange(notes, {}); }
    // Stopping releases ScopeExits that write to notes, so it must happen before the members are
    // destroyed.
    ~RoutineGroupTest() override { holder.StopRoutines(); }

    Lines notes;
    Component& holder = object.Add<Component>();
};

TEST_F(RoutineGroupTest, AllOfGoesOnInTheFrameOfTheLast) {
    holder.StartRoutine(Then(AllOf(Work("a", 2), Work("b", 0), Work("c", 1))));
    Step(2);
    EXPECT_EQ(Notes(), (Lines{"b", "~b", "c", "~c", "a", "~a", "on"}));

    holder.StartRoutine(Then(AllOf({})));
    EXPECT_EQ(Notes(), Lines{"on"});
}

TEST_F(RoutineGroupTest, FirstOfStopsTheOthersAndGivesThePlaceOfTheWinner) {
    holder.StartRoutine(NotePlace(FirstOf(Work("a", 5), Work("b", 1))));
    Step(9);
    EXPECT_EQ(Notes(), (Lines{"b", "~b", "~a", "1"}));

    holder.StartRoutine(NotePlace(FirstOf(Work("a", 0), Work("never begun", 1))));
    // "a" wins without waiting, so the second routine is never begun.
    EXPECT_EQ(Notes(), (Lines{"a", "~a", "0"}));
}

TEST_F(RoutineGroupTest, TheyStopTogether) {
    holder.StopRoutine(holder.StartRoutine(Then(AllOf(Work("a", 5), Work("b", 5)))));
    EXPECT_EQ(Notes(), (Lines{"~a", "~b"}));

    holder.StartRoutine(Then(AllOf(Work("a", 5), Work("broken", 1))));
    Step(9);
    EXPECT_EQ(Notes(), (Lines{"~broken", "~a"}));
    EXPECT_THAT(log.TakeErrors(), testing::ElementsAre(testing::StartsWith("broken")));

    holder.StartRoutine(Then(AllOf(Work("a", 5), Work("switch", 1))));
    Step(9);
    // Switching off releases "a" at once, but "switch" is still running and reaches its end first.
    // "on" is missing because the awaiting routine was stopped too.
    EXPECT_EQ(Notes(), (Lines{"~a", "switch", "~switch"}));
}

}  // namespace

/*
 * Checks when a session ends and how its duration and active time are counted, using simulated
 * absences and touches. Begin starts a run and returns the session events written until the new
 * session has its id. A run that stops does not report its own end; the next one does, from what
 * was stored.
 */
#include "analytics/SessionTracker.h"

#include "app/AppManager.h"
#include "engine/input/Input.h"
#include "tests/support/GameTest.h"

using App::AppManager;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct SessionTrackerTest : GameTest {
    // The session's events until it has begun.
    Lines Begin() {
        Start();
        // Asks for these events before waiting, so that none is missed; the empty script in the
        // return then collects them.
        Play("events sessionStart sessionFinish appInstall");
        driver->WaitUntil("a session", [] { return !AppManager::session->Id().empty(); });
        return Play("");
    }

    // Press and release get a frame each, so that the game sees both.
    void TouchAfter(int seconds) {
        Play(fmt::format("away {}", seconds));
        Input::Current().Press(0, {1, 1});
        Play("frames 1");
        Input::Current().Release(0, {1, 1});
        Play("frames 1");
    }
};

TEST_F(SessionTrackerTest, TheNextRunReportsTheEndOfTheLast) {
    EXPECT_THAT(Begin(), ElementsAre(HasSubstr("sessionStart"), HasSubstr("appInstall")));
    Play("wait 5.5");
    // The finish reports about 5.0 seconds, in milliseconds, and not the full 5.5 waited, so it
    // covers the time up to a point before the run stopped.
    EXPECT_THAT(Begin(), ElementsAre(AllOf(HasSubstr(R"(sessionFinish {"duration":50)"),
                                           HasSubstr(R"("index":1,"online":false)")),
                                     HasSubstr("sessionStart")));
    EXPECT_EQ(AppManager::session->Index(), 2);
}

TEST_F(SessionTrackerTest, OnlyAGapOfMoreThanFiveMinutesEndsASession) {
    Begin();
    const std::string first = AppManager::session->Id();
    // 299 seconds still belong to the session, and a clock set back by 100 is ignored with a
    // warning, so the duration stays at 299 seconds.
    EXPECT_EQ(Play("away 299; frames 1; away -100; frames 1"), Lines{});
    EXPECT_THAT(log.TakeWarnings(), testing::Contains("duration time delta < 0, ignore"));
    EXPECT_THAT(Play("away 301; frames 1"),
                ElementsAre(HasSubstr(R"(sessionFinish {"duration":2990)"), HasSubstr("sessionStart")));
    EXPECT_NE(AppManager::session->Id(), first);
    // The total outlives the session and leaves out the gap of 301 seconds that ended it.
    EXPECT_NEAR(AppManager::session->Lifespan().duration, 299'000, 50);
}

TEST_F(SessionTrackerTest, ActiveTimeLiesBetweenTouchesThatFollowClosely) {
    Begin();
    // Gaps of 30 seconds or more do not count, so 10, 10 and 29 add up to 49 seconds.
    for (const int seconds : {100, 10, 10, 40, 29, 30}) TouchAfter(seconds);
    EXPECT_NEAR(AppManager::session->Lifespan().activeTime, 49'000, 200);
}

}  // namespace

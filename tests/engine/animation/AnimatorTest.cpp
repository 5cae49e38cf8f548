/*
 * Steps an Animator and a ClipPlayer through time and checks the fields they move, the events they
 * raise and the waits they end. The fixture puts a lamp child and an Animator on one object and
 * loads a shared set of clips and transitions. Listeners and the awaiting routine write to one
 * list of notes, so a single comparison checks what happened and in which order. Parameters set on
 * the Animator show their effect in the steps run afterwards.
 */
#include "engine/animation/Animator.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/core/ComponentClass.h"
#include "engine/data/Json.h"
#include "tests/support/FrameTest.h"

namespace {

struct AnimatedLamp : Component {
    Color color;
    bool lit = false;
    FIELDS(AnimatedLamp, color, lit)
};
COMPONENT(AnimatedLamp)

std::shared_ptr<AnimationSet> Read(std::string_view json) {
    auto set = std::make_shared<AnimationSet>();
    ReadJson(*set, json, "test");
    return set;
}

// A track names child, component and field, while a bare x or y moves the object itself. Its keys
// are pairs of time and value, so "0 0, 1 2" rises from 0 to 2 in one second. Idle has no tracks
// and High a single key at 0, so neither takes any time.
constexpr std::string_view lampAnimations = R"({
    "triggers": ["Flash"], "bools": ["Moving"], "numbers": ["State"],
    "clips": {
        "Idle": {},
        "Walk": {"loop": true, "tracks": {"x": "0 0, 1 2"}, "events": {"Step": 0.5}},
        "Flash": {"next": "Idle", "tracks": {"lamp:AnimatedLamp.color.a": "0 0, 0.5 0.5",
                                             "lamp:AnimatedLamp.lit": "0 0, 0.2 1 Step"}},
        "High": {"tracks": {"y": "0 4"}}},
    "transitions": [
        {"to": "Flash", "when": ["Flash"]},
        {"to": "High", "when": ["State = 2"], "blend": 1},
        {"from": ["Idle"], "to": "Walk", "when": ["Moving"]},
        {"from": ["Walk"], "to": "Idle", "when": ["not Moving"], "atEnd": true}]})";

struct AnimatorTest : FrameTest {
    AnimatorTest() { animator.SetAnimations(Read(lampAnimations)); }

    void Listen(Event<Symbol>& event, std::string prefix) {
        // The prefix is copied into the handler, which runs after Listen has returned.
        subscriptions += event.Subscribe([=, this](Symbol name) { notes.push_back(prefix + name.Text()); });
    }
    Routine AwaitEnd() {
        co_await animator.WaitForAnimationEnd();
        notes.push_back("awaited");
    }

    AnimatedLamp& lamp = object.AddChild("lamp").Add<AnimatedLamp>();
    Animator& animator = object.Add<Animator>();
    // Declared before the subscriptions and routines that lead to it, so it is destroyed after
    // them.
    Lines notes;
    Subscriptions subscriptions;
    RoutineHolder routines;
};

TEST_F(AnimatorTest, AWaitBegunBeforeTheFirstStepLastsAsLongAsTheFirstClip) {
    animator.SetAnimations(Read(R"({"clips": {"Show": {"tracks": {"x": "0 0, 1 2"}}}})"));
    routines.StartRoutine(AwaitEnd());
    Wait(0.5);
    EXPECT_THAT(notes, testing::IsEmpty());
    Wait(0.7);
    EXPECT_THAT(notes, testing::ElementsAre("awaited"));
}

TEST_F(AnimatorTest, ATriggerPlaysItsStateOnceAndTheFieldsComeBack) {
    // Idle is entered and ends in this second, before anyone listens, so the notes begin with
    // leaving it.
    Wait(1);
    Listen(animator.StateEnteredEvent, "+");
    Listen(animator.StateEndedEvent, "=");
    Listen(animator.StateLeftEvent, "-");
    animator.SetTrigger("Undeclared");
    animator.SetTrigger("Flash");
    routines.StartRoutine(AwaitEnd());
    Wait(0.25);
    // Halfway through Flash alpha is halfway from 0 to 0.5, and the stepped lit has passed its key
    // at 0.2.
    EXPECT_NEAR(lamp.color.a, 0.25, 1e-4);
    EXPECT_TRUE(lamp.lit);
    Wait(1);
    EXPECT_EQ(notes, (Lines{"-Idle", "+Flash", "=Flash", "awaited", "-Flash", "+Idle", "=Idle"}));
    EXPECT_EQ(lamp.color.a, 1);
    EXPECT_FALSE(lamp.lit);
}

TEST_F(AnimatorTest, ALoopRaisesItsEventsAndIsLeftOnlyAfterItHasPlayed) {
    Listen(animator.ClipEvent, "");
    animator.SetBool("Moving", true);
    Wait(0.25);
    // Walk is 0.25 seconds in, and atEnd holds it until it has played through once. Moving is true
    // again at 0.75, before that happens, so the loop goes on to 1.75 and passes its event at 0.5
    // and 1.5.
    animator.SetBool("Moving", false);
    Wait(0.5);
    EXPECT_NEAR(object.localPosition.x, 1.5, 1e-4);
    animator.SetBool("Moving", true);
    Wait(1);
    EXPECT_EQ(notes, (Lines{"Step", "Step"}));
    // The first round is over, so Walk is left at once, in the middle of its second round.
    animator.SetBool("Moving", false);
    Step();
    EXPECT_EQ(animator.State(), "Idle");
    EXPECT_EQ(object.localPosition.x, 0);
}

TEST_F(AnimatorTest, BlendsButNotIntoItsFirstState) {
    Step();
    animator.SetInteger("State", 2);
    Wait(0.5);
    // Half of the one-second blend from 0 to 4 has passed. After Rebind there is no earlier state
    // to blend from, so the first step shows the full 4.
    EXPECT_NEAR(object.localPosition.y, 2, 1e-3);

    animator.Rebind();
    animator.SetInteger("State", 2);
    Step();
    EXPECT_EQ(object.localPosition.y, 4);
}

TEST_F(AnimatorTest, SwitchedOffItForgetsUnlessItKeepsItsState) {
    for (const bool keep : {false, true}) {
        animator.keepStateWhenDisabled = keep;
        animator.SetBool("Moving", true);
        routines.StartRoutine(AwaitEnd());
        Wait(0.25);
        object.SetActive(false);
        Wait(1);
        EXPECT_EQ(std::exchange(notes, {}), Lines{"awaited"});
        object.SetActive(true);
        Wait(0.25);
        // The second spent inactive does not count: a kept Walk goes on from 0.25 to 0.5, where x
        // is 1. Otherwise Moving is forgotten too and the object stays in Idle.
        EXPECT_NEAR(object.localPosition.x, keep ? 1 : 0, 1e-4);
    }
}

TEST_F(AnimatorTest, ClipPlayerPlaysOneAfterTheOtherAndKeepsTheEnd) {
    ClipPlayer& player = object.Add<ClipPlayer>();
    player.SetAnimations(Read(lampAnimations));
    EXPECT_FALSE(player.Play("Missing"));
    player.Play("Flash");
    player.PlayQueued("High");
    Wait(0.4);
    EXPECT_TRUE(player.IsPlaying("Flash"));
    Wait(0.2);
    EXPECT_FALSE(player.IsPlaying());
    // Unlike the Animator, the player leaves the last values in place. The fixture's Animator
    // rests in Idle, which has no tracks to write over them.
    EXPECT_EQ(lamp.color.a, 0.5);
    EXPECT_EQ(object.localPosition.y, 4);
}

TEST_F(AnimatorTest, ATrackWithoutItsChildIsToldOfOnce) {
    animator.SetAnimations(Read(R"({"clips": {"A": {"tracks": {"door:x": "0 0, 1 1"}}}})"));
    Wait(0.5);
    EXPECT_THAT(log.TakeErrors(), testing::ElementsAre(testing::HasSubstr("'door:x' names no child")));
}

}  // namespace

#include "framework/states/StateMachine.h"

#include "tests/support/FrameTest.h"

using namespace Orvalib;
using namespace Orvalib::Transitions;

namespace {

struct StateMachineTest : FrameTest {
    struct Telling : ISystem {
        Telling(std::string& told, char name) : told(told), name(name) {}
        void Start() override { (told += '+') += name; }
        void Stop() override { (told += '-') += name; }

        std::string& told;
        char name;
    };

    // It goes to whichever state is wanted, and to 3 and back while it is paused.
    StateMachineTest() {
        for (int id = 0; id <= 3; ++id) machine.AddState(id, id == 0);
        for (int id = 0; id <= 2; ++id) machine.TransitionFrom(id, Switch(&wanted, {{1, To(1)}, {2, To(2)}}));
        machine.TransitionFromAnyState(IfValue(&paused, true, To(3)));
        machine.TransitionFrom(3, IfFalse(Compare(&paused, true), machine.GetRevertTransition()));
        machine.RegisterSystem(std::make_unique<Telling>(told, 'g'));
        machine.RegisterSystem(std::make_unique<Telling>(told, 'a'), {1, 2});
        machine.RegisterSystem(std::make_unique<Telling>(told, 'b'), {2});
        machine.OnEntryFrom(1, {2}, [this] { told += '!'; });
        machine.RegisterSystem(machine.AsStateChangeObserver(std::make_unique<Telling>(told, 'f'), 1), {2});
    }
    std::string Step() { return machine.Update(), std::exchange(told, ""); }

    StateMachine machine;
    StateMachineState position;
    std::string told;
    int wanted = 0;
    bool paused = false;
};

TEST_F(StateMachineTest, SystemsRunThroughTheirStatesAndAPauseReturnsToWhereItBegan) {
    machine.Start(position);
    EXPECT_EQ(Step(), "+g");
    wanted = 1;
    EXPECT_EQ(Step(), "+a");
    EXPECT_EQ(machine.PreviousStateTickCount(), 2);
    wanted = 2;
    EXPECT_EQ(Step(), "+b!+f");
    paused = true;
    EXPECT_EQ(Step(), "-a-b-f");
    EXPECT_EQ(Step(), "");
    paused = false;
    EXPECT_EQ(Step(), "+a+b");
    machine.Destroy();
    EXPECT_EQ(Step(), "-g-a-b");
}

TEST_F(StateMachineTest, AResumeIsNoEntryFromAnotherState) {
    position = {2, 1};
    machine.Start(position);
    EXPECT_EQ(Step(), "+a+b+g");
    EXPECT_THROW(machine.Start(position), std::logic_error);
    EXPECT_THROW(machine.TransitionFrom(9, To(0)), std::logic_error);
    EXPECT_THROW(machine.AddState(9, true), std::logic_error);
}

}  // namespace

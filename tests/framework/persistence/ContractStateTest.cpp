#include "engine/device/Preferences.h"
#include "framework/persistence/StateManager.h"
#include "tests/support/DeviceTest.h"

using namespace Orvalib;

namespace {

struct Letter {
    int stamps = 0;
    FIELDS(Letter, stamps)
};

struct Drawer {
    ContractStateList<Letter> letters;
    FIELDS(Drawer, letters)
};

struct Desk {
    int ink = 5;
    ContractState<Letter> draft;
    ContractStateMap<std::string, Drawer> drawers;
    FIELDS(Desk, ink, draft, drawers)
};

struct ContractStateTest : DeviceTest {
    int TakeChanges() { return std::exchange(changes, 0); }

    ContractState<Desk> state;
    Desk& desk = state.SimpleRead();
    int changes = 0;
    Subscription counting = state.ChangeEvent.Subscribe([this] { ++changes; });
};

TEST_F(ContractStateTest, AContractTellsOfAChangeWhenItEnds) {
    {
        const auto contract = state.Write();
        contract->ink = 1;
        EXPECT_EQ(changes, 0);
    }
    EXPECT_EQ(TakeChanges(), 1);
    for (const bool written : {true, false}) {
        state.ReadWrite([&](Desk&) { return written; });
        EXPECT_EQ(TakeChanges(), written);
    }
    EXPECT_THROW(state.Write([](Desk&) { throw std::runtime_error("blot"); }), std::runtime_error);
    EXPECT_EQ(TakeChanges(), 1);
}

TEST_F(ContractStateTest, ChangesRiseFromAnyDepthWhileAnEntryIsInside) {
    desk.draft.Write()->stamps = 1;
    EXPECT_EQ(TakeChanges(), 1);

    const auto drawer = desk.drawers.Require("top");
    ContractStateList<Letter>& letters = drawer->SimpleRead().letters;
    const auto letter = letters.Add(Letter{2});
    EXPECT_EQ(letters.IndexOf(letter->Read()), 0);
    letters.Add(letter);
    EXPECT_EQ(TakeChanges(), 3);
    EXPECT_FALSE(letters.Contains(Letter{2}));
    for (const int expected : {2, 2, 0}) {  // a write and a removal, as long as it is there
        letter->Write()->stamps++;
        letters.Remove(letter->Read());
        EXPECT_EQ(TakeChanges(), expected);
    }

    desk.drawers.Set("top", Drawer());
    letters.Add(Letter());
    EXPECT_EQ(TakeChanges(), 2);
}

TEST_F(ContractStateTest, JsonIsTheInnerStateAndIsReadInPlaceWithoutAChange) {
    desk.draft.Write()->stamps = 4;
    TakeChanges();
    ReadJson(state, R"({"draft":null,"drawers":{"top":{"letters":[{"stamps":1},null]}}})", "desk");
    EXPECT_EQ(TakeChanges(), 0);

    ContractStateList<Letter>& letters = desk.drawers.Require("top")->SimpleRead().letters;
    letters[1]->Write()->stamps = 2;
    letters.Add(nullptr);
    EXPECT_EQ(TakeChanges(), 2);
    EXPECT_EQ(WriteJson(state),
              R"({"ink":5,"draft":{"stamps":4},"drawers":{"top":{"letters":[{"stamps":1},{"stamps":2},null]}}})");
}

struct DeskManager : StateManager<ContractState<Desk>>, IStateUser<ContractState<Desk>> {
    std::string GetFileName() const override { return "desk"; }
    void ApplyState(ContractState<Desk>& applied) override { inkAtStart = applied.Read().ink; }
    int inkAtStart = 0;
};

TEST_F(ContractStateTest, AStateManagerSavesOnlyAfterChangesAndAlsoTheLastOne) {
    const auto start = [&]() -> DeskManager& {
        Restart();
        DeskManager& manager = frame->Root().AddChild("desk").Add<DeskManager>();
        manager.Init({&manager});
        return manager;
    };
    DeskManager& manager = start();
    Step(2);
    EXPECT_FALSE(Preferences::Current().HasKey("desk"));
    manager.State()->SimpleRead().drawers.Require("top");
    EXPECT_FALSE(Preferences::Current().HasKey("desk"));
    Step();
    EXPECT_TRUE(Preferences::Current().HasKey("desk"));
    EXPECT_EQ(Preferences::Current().FlushCount(), 1);

    manager.State()->Write()->ink = 1;
    EXPECT_EQ(start().inkAtStart, 1);
}

}  // namespace

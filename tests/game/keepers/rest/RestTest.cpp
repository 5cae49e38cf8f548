/*
 * Takes tired keepers through their rest: the way home, the queue for a bed, the sleep itself and
 * the wake-up, whether by time or paid for. Stamina() handles the walk and Homes() takes over at
 * the door, where a keeper becomes a resident with a rest still to do and a time to check out.
 * Wait runs frames, while Pass and Reload move the clock on, so the same rest is tested with the
 * game open and closed. A full rest of k is 60 s, on which most numbers below are built.
 */
#include "game/keepers/rest/KeepersCountRestrictController.h"
#include "game/land/MistController.h"
#include "game/touch/SelectionController.h"
#include "tests/game/keepers/KeeperTest.h"
#include "tests/support/GameTest.h"

using namespace Game;
using testing::ElementsAre;

namespace {

struct RestTest : KeeperTest {
    const RestPlaceResident* Resident(int keeper) const { return Homes().TryGetResidentInHouses(Keeper(keeper).id); }
    // Needs a keeper that is a resident, since Resident returns null for others. RestTimeLeft
    // counts in milliseconds.
    double SecondsLeft(int keeper) const { return static_cast<double>(Resident(keeper)->RestTimeLeft()) / 1000; }
};

struct WorkingLimitTest : GameTest {
    int Count(std::string_view activity) {
        // Play("keepers") answers with one line for each keeper, and those that contain the
        // activity are counted.
        const auto does = [&](const std::string& line) { return line.find(activity) != line.npos; };
        return static_cast<int>(std::ranges::count_if(Play("keepers"), does));
    }
    void Wait(int seconds) {
        for (int frames = seconds * 5; frames > 0; --frames) Frame::Current().Step(0.2);
    }
};

}  // namespace

TEST_F(RestTest, TiredKeepersSpreadOverTheHomesAndComeBackRested) {
    catalogue["k"].staminaInitial = 5;
    board.Start("k k k home home home:5");
    subscriptions += Stamina().AllFellAsleepEvent.Subscribe([&] { heard.push_back("all asleep"); });
    Stamina().MoveToRestAll();
    Wait(8);
    Lines loads;
    for (const RestPlace* home : Homes().GetItems())
        loads.push_back(fmt::format("{}/{}", home->Resting(), home->TiredCount()));
    // Each entry is those resting over those who are tired there. The third home stands on dry
    // ground and takes nobody, so one keeper has to queue at the first.
    EXPECT_THAT(loads, ElementsAre("1/2", "1/1", "0/0"));
    EXPECT_THAT(heard, ElementsAre("all asleep"));

    // Long enough for the two keepers of the first home to sleep one after the other.
    Pass(120);
    EXPECT_EQ(Stamina().AwakenCount(), 3);
    EXPECT_EQ(Homes().NumBusyItems(), 0);
    EXPECT_EQ(StaminaOf().current, 4);
    EXPECT_EQ(Keeper().Position().z, 0.4f);
}

TEST_F(RestTest, AQueueForOneBedMovesOnWhileTheGameIsClosed) {
    board.Start("k k k home");
    for (int i = 0; i < 3; ++i) PutToBed(i);
    const double firstLeft = SecondsLeft(0);
    board.Reload(150'000);
    EXPECT_FALSE(Resident(0) || Resident(1));
    // Keeper 2 waits for two rests of 60 s beyond what keeper 0 has left. With 60 s left at first
    // that makes 180 s, of which the 150 s away leave 30.
    EXPECT_NEAR(SecondsLeft(2), firstLeft + 120 - 150, 0.1);
    EXPECT_TRUE(Homes().IsEntityBusy(Keeper(2)));
}

TEST_F(RestTest, TheNextInLineTakesTheBedThatWasFreeFirst) {
    catalogue["home"].restPlaceBedsCount = 2;
    board.Start("k k k k home");
    PutToBed(0);
    Pass(20);
    for (int i = 1; i < 4; ++i) PutToBed(i);
    const double firstLeft = SecondsLeft(0), secondLeft = SecondsLeft(1);
    // Makes sure that the two beds come free about 20 s apart, without which the order of the
    // queue would not show.
    ASSERT_GT(secondLeft, firstLeft + 19);
    board.Reload(80'000);
    // Keeper 2 gets the bed of keeper 0: about 40 s left, plus a rest of 60, less 80 away, is 20.
    // Keeper 3 follows keeper 1 in the other bed with about 60 + 60 - 80 = 40.
    EXPECT_NEAR(SecondsLeft(2), firstLeft + 60 - 80, 0.1);
    EXPECT_NEAR(SecondsLeft(3), secondLeft + 60 - 80, 0.1);
}

TEST_F(RestTest, OneWhoLeavesTakesNobodyElsesBed) {
    catalogue["home"].restPlaceBedsCount = 3;
    board.Start("k k k home");
    for (int i = 0; i < 3; ++i) PutToBed(i);
    const UnixMoment due = Resident(2)->checkOutTimestamp;
    Homes().TryForceWakeUp(Keeper(0).id, "paid");
    Wait(1);
    // All three had a bed, so the one set free must not change when the others are due.
    EXPECT_EQ(Resident(2)->checkOutTimestamp, due);
}

TEST_F(RestTest, AClockThatIsSetBackLengthensNoRest) {
    board.Start("k home");
    PutToBed(0);
    // An hour back, then 61 s forward. A check-out time kept as it was would now be about an hour
    // away, yet the rest of 60 s has to be over.
    Pass(-3600);
    Pass(61);
    EXPECT_FALSE(Resident(0));
}

TEST_F(RestTest, ARemovedSleeperLeavesTheOthersAwake) {
    board.Start("k k home");
    PutToBed(0);
    subscriptions +=
        Stamina().AwakenCountUpdateEvent.Subscribe([&] { heard.push_back(std::to_string(Stamina().AwakenCount())); });
    Keeper(0).Remove();
    // Heard once and with 1, the keeper still on the board: the sleeper removed is not counted as
    // awake.
    EXPECT_THAT(heard, ElementsAre("1"));
}

TEST_F(RestTest, AKeeperSentOutEarlyOwesOnlyTheRest) {
    board.Start("k home");
    PutToBed(0);
    // The rounds build on each other: 60 s less 24 slept leaves 36, and less another 12 leaves 24.
    // The bounds are in milliseconds, with 200 to spare for the frames between.
    for (const auto& [slept, owed] : {std::pair(24, 36'000), {12, 24'000}}) {
        Pass(slept);
        board.First("home").Remove();
        EXPECT_EQ(StaminaOf().current, 0);
        board.Put("home", {1, 0});
        WaitUntil([&] { return Resident(0) != nullptr; });
        EXPECT_NEAR(Resident(0)->restRequired, owed, 200);
        Step();
    }
}

TEST_F(RestTest, AKeeperCalledOutOfItsBedHasItAgainAlsoWhenAnotherIsHomeBefore) {
    board.Start("k k home");
    PutToBed(0);
    Pass(40);
    Homes().Checkout(Keeper(0));
    // Far enough off for keeper 1 to be in the only bed before keeper 0 is back.
    Keeper(0).SetPosition({12, 0, 0.4f});
    PutToBed(1);
    WaitUntil([&] { return Resident(0) != nullptr; });
    Step();
    EXPECT_TRUE(Resident(0)->resting);
    // It slept 40 of its 60 s before the call, so at most about 20 are left.
    EXPECT_LT(SecondsLeft(0), 21);
    EXPECT_FALSE(Resident(1)->resting);
    EXPECT_LT(Resident(1)->restRequired, 60'000) << "it has slept, too";
}

TEST_F(RestTest, APaidWakeUpIsNeverLost) {
    const std::function<void()> mishaps[] = {
        [&] { board.Reload(); }, [&] { board.First("home").Remove(); },
        [&] { board.Manager().SetControllerWhiteList(GameControllerId::None, this); }};
    for (const auto& mishap : mishaps) {
        board.Start("k home");
        PutToBed(0);
        Homes().TryForceWakeUp(Keeper().id, "paid");
        // Strikes before another frame has run, so the wake-up has been paid for but may not have
        // been carried out yet.
        mishap();
        Step();
        EXPECT_FALSE(Resident(0));
        EXPECT_EQ(StaminaOf().current, 3);
    }
}

TEST_F(RestTest, AnythingMayHappenOnTheWayHomeAndInTheDoor) {
    const std::function<void()> mishaps[] = {
        [&] { Drag({3, 0}, {5, 0}); },
        [&] { board.First("home").Remove(), board.Put("home", {0, 0}); },
        [&] { Carry(Keeper(), {{0, 0}}), Wait(2), Drags().StopDragging(false); },
        [&] { Keeper().Remove(), board.Put("k", {0, 0}), StaminaOf().Set(0); },
        [&] { board.Reload(); },
    };
    for (const auto& mishap : mishaps)
        for (const bool inTheDoor : {false, true}) {
            board.Start("k . . home . .");
            StaminaOf().Set(0);
            // Busy with Stamina() means still on the way, busy with Homes() means already in the
            // door. Each mishap is tried at both moments.
            WaitUntil([&] { return inTheDoor ? Homes().IsEntityBusy(Keeper()) : Stamina().IsEntityBusy(Keeper()); });
            mishap();
            Wait(12);
            // Exactly one resident: the mishap may neither lose the keeper nor enter it twice. It
            // is an ASSERT because the next line follows the resident's pointer.
            ASSERT_EQ(board.First("home").Get<RestPlace>()->residents.size(), 1);
            EXPECT_TRUE(Resident(0)->resting);
            EXPECT_EQ(Stamina().NumBusyItems(), 0);
        }
}

TEST_F(RestTest, AKeeperInTheDoorIsNotSelectedAnyMore) {
    board.Start("k home");
    StaminaOf().Set(0);
    WaitUntil([&] { return Homes().IsEntityBusy(Keeper()); });
    board.Manager().selectionController->TrySelect(Keeper(), SelectionType::tap);
    EXPECT_FALSE(board.Manager().selectionController->CurrentTarget());
}

TEST_F(RestTest, AClickOnAHomeOffersToWakeItsStrongestSleeper) {
    catalogue["K"].stamina = 9;
    board.Start("k K home");
    subscriptions += Homes().WakeUpOfferEvent.Subscribe(
        [&](const WakeUpOffer& offer) { heard.push_back(offer.keeper->Type().ToString()); });
    // The click is taken although nobody sleeps yet, but it brings no offer, so K is heard once in
    // the end.
    EXPECT_TRUE(Click("home"));
    Stamina().MoveToRestAll();
    Wait(6);
    EXPECT_TRUE(Click("home"));
    EXPECT_THAT(heard, ElementsAre("K"));

    // The price for each sleeper falls as their number grows: 15 gems for 5 are 3 each, 45 for 21
    // a little over 2.
    for (const auto& [residents, gems] : {std::pair(4, 12), {5, 15}, {6, 17}, {8, 22}, {21, 45}})
        EXPECT_EQ(RestController::GetWakeUpCostAll(residents), gems);
}

TEST_F(WorkingLimitTest, KeepersBeyondItWaitAtHomeUntilOneTiresOrIsPaidFor) {
    Play("start; spawn CreatureHome_0 0 0");
    GameManager& world = *GameManager::current;
    world.Get<FreeBehaviourController>()->locked = true;
    world.mistController->ForEach([](MistGenerator& mist) { mist.isWarned = true; });
    // Fills up to 18 keepers whatever the start brings along. With a limit of 15, three have to be
    // parked.
    Play(fmt::format("spawn Keeper_1_1 0 0 {}", 18 - world.staminaController->NumItems()));
    Wait(15);
    EXPECT_EQ(Count("is parked"), 3);

    // One of the 15 goes to sleep and a parked keeper takes its place, which leaves two.
    world.staminaController->Find([](const HasStamina& stamina) { return !stamina.isNotFit; })->Set(0);
    Wait(15);
    EXPECT_EQ(Count("sleeps"), 1);
    EXPECT_EQ(Count("is parked"), 2);

    Play("wake");
    Wait(2);
    EXPECT_EQ(Count("idles"), 18);
    Play("garden; wait 1");
    // The limit raised to 18 holds after the garden has been entered again; once the keepers are
    // tired it falls back to 15.
    EXPECT_EQ(KeepersCountRestrictController::KLimit(), 18);
    Play("tire");
    Wait(15);
    EXPECT_EQ(KeepersCountRestrictController::KLimit(), 15);
}

#include "engine/data/Json.h"
#include "framework/utils/TimeTools.h"
#include "game/core/GameWorldState.h"
#include "game/data/AnimationsConfig.h"
#include "tests/support/BoardTest.h"

using namespace Game;
using Orvalib::TimeTools::Now;

namespace {

using ComponentsTest = BoardTest;

TEST_F(ComponentsTest, AStateHasItsStoredFormAndItsCopyIsItsOwn) {
    GameWorldState state = Board::Design("a:2");
    EXPECT_EQ(WriteJson(state.entities.layerInteraction),
              R"({"map":{"a@0,0":{"size":{"x":1,"y":1},"LayerChild":true,"SnapTarget":{"x":0,"y":0,"z":0}}}})");
    EXPECT_EQ(WriteJson(state.layer), R"({"map":{"a@0,0":{"typeId":"a"}}})");

    GameWorldState copy = state.Copy();
    EXPECT_EQ(WriteJson(copy), WriteJson(state));
    copy.entities.RemoveId("a@0,0");
    EXPECT_EQ(WriteJson(copy.entities), WriteJson(EntitiesState()));
    copy.entities.CopyEntity("a@0,0", state.entities);
    EXPECT_EQ(WriteJson(copy), WriteJson(state));
}

TEST_F(ComponentsTest, AMissingNameIsSavedAsNull) {
    GameEntityMetaData meta;
    EXPECT_EQ(WriteJson(meta), R"({"creationTimestamp":0,"name":null})");
    ReadJson(meta, WriteJson(meta), "test");
    EXPECT_EQ(meta.name, "");
    meta.name = "Moss";
    EXPECT_EQ(WriteJson(meta), R"({"creationTimestamp":0,"name":"Moss"})");
}

TEST_F(ComponentsTest, TheCopyOfSuperDryIsWrittenButNeverRead) {
    for (const bool superDry : {false, true}) {
        CellTerrainModel cell;
        ReadJson(cell, fmt::format(R"({{"superDry":{},"SuperDry":{}}})", superDry, !superDry), "test");
        EXPECT_EQ(cell.superDry, superDry);
        EXPECT_THAT(WriteJson(cell), testing::HasSubstr(fmt::format(R"("SuperDry":{})", superDry)));
    }
}

TEST_F(ComponentsTest, ASiteLosesItsWorkWithItsLastEngineer) {
    board.Start("a b");
    Constructable site;
    for (GameEntity* worker : board.Layer().GetEntities()) site.AddWorker(*worker);
    site.jobDone = 3;
    site.RemoveWorker(board.First("a"));
    EXPECT_EQ(site.jobDone, 3);
    site.RemoveWorker(board.First("b"));
    EXPECT_EQ(site.jobDone, 0);
}

TEST_F(ComponentsTest, StaminaStaysWithinItsBounds) {
    HasStamina stamina;
    stamina.maxAmount = stamina.currentMax = 4;
    stamina.Set(10);
    EXPECT_EQ(std::pair(stamina.current, stamina.restProgress), std::pair(4, 1.f));
    stamina.Decrease(5);
    EXPECT_EQ(std::pair(stamina.current, stamina.restProgress), std::pair(0, 0.f));
    EXPECT_TRUE(stamina.NeedsToRest());
    stamina.maxAmount = 0;
    EXPECT_FALSE(stamina.NeedsToCheckIn());
}

TEST_F(ComponentsTest, AGuestRestsForWhatItLacksAndThenMakesRoom) {
    RestPlace home;
    EXPECT_EQ(home.AddResident("x", "a", 0.25f, false).restRequired, 750);
    RestPlaceResident& guest = home.AddResident("y", "a", 0, false);
    guest.checkInTimestamp = Now();
    guest.checkOutTimestamp = Now() + guest.restRequired;
    frame.Step(0.25);
    EXPECT_EQ(guest.RestProgress(), 0.25f);

    home.MoveFromBed(home.residents.front().guestId);
    home.MoveFromBed("nobody");
    EXPECT_EQ(home.TiredCount(), 1);
    EXPECT_TRUE(home.residents.back().guestId == "x" && home.residents.back().isNotFit);
}

TEST_F(ComponentsTest, AddedTimeLengthensAnOffer) {
    DoubleMergeContainer offer;
    offer.lifetime = 60'000;
    offer.destroyTimestamp = Now() + 60'000;
    frame.Step(30);
    offer.AddAdditionalTime(60'000);
    EXPECT_FLOAT_EQ(offer.Progress(), 2.f / 3);
    frame.Step(60);
    EXPECT_TRUE(offer.TimeExpired());
}

TEST_F(ComponentsTest, TimersFollowTheirDescriptionAndKeepRunning) {
    EntityTimers timers;
    timers.UpdateTimersProperties({{.nameHash = 1}, {.nameHash = 2, .interval = 5, .nextTimestamp = {9}}});
    timers.UpdateTimersProperties({{.nameHash = 2, .interval = 7}, {.nameHash = 3}});
    EXPECT_FALSE(timers.timersMap.Contains(1));
    EXPECT_TRUE(timers.timersMap.Contains(3));
    EXPECT_EQ(timers.timersMap[2].interval, 7);
    EXPECT_EQ(timers.timersMap[2].nextTimestamp.value, 9);
}

TEST_F(ComponentsTest, AHealPowerArrivesAtAnyFrameRate) {
    const HealPowerAnimationConfig flight{1, 0.1f, 6, 0.05f, 0.3f, 45};
    board.Start("bird");
    for (const double seconds : {1.0 / 120, 1.0 / 30, 0.25}) {
        HealPower power;
        power.entity = &board.First("bird");
        power.entity->SetPosition({});
        RoutineHolder holder;
        frame.Step(seconds);
        const RoutineRef flying = holder.StartRoutine(power.Move({4, -3, 0}, flight));
        for (double time = 0; flying && time < 10; time += seconds) frame.Step(seconds);
        EXPECT_FALSE(flying) << seconds;
        EXPECT_LE(glm::distance(power.entity->Position(), Vector3(4, -3, 1)), 0.1001f);
    }
}

}  // namespace

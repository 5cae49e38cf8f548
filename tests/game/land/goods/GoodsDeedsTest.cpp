// Growth, rain, traces and combos in the real garden, whenever the power may fail.

#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/core/components/LandComponents.h"
#include "game/core/components/ProductionComponents.h"
#include "game/data/StageUtils.h"
#include "tests/support/DeedTest.h"

#include "game/data/EntityDescription.h"

using namespace Game;

namespace {

GameContentLayer& Layer() { return *GameManager::current->contentLayer; }
GameEntity& Newest(EntityType type) { return *Layer().GetEntities(type).back(); }

// These deeds ask for no save of their own, but the periodic one may fall into any of their frames.
void SaveInEachFrame(GameTest& game, int frames) {
    for (; frames > 0; --frames) {
        StageUtils::SaveWorld();
        game.Play("frames 1");
    }
}

// What a trace leads to is a matter of chance, so everything else is counted.
std::string CountAllButTraces() {
    const auto counts = [](const GameEntity& one) { return !one.description.crypticTrace && !one.description.fluffy; };
    return std::to_string(Layer().GetEntities(counts).size());
}

const Deed deeds[] = {
    {.name = "Grow",
     .prepare = "sweep; garden; heal 0 0; spawn Mushroom_0 0 0; wait 0.6",
     .act =
         [](GameTest& game) {
             SaveInEachFrame(game, 1);
             Newest("Mushroom_0").Get<Growing>()->timeRemaining = 0.01f;
             SaveInEachFrame(game, 3);
         },
     .watched = {"Mushroom_0", "Mushroom_1"}},
    {.name = "Rain",
     .prepare = "sweep; garden; heal 0 0; spawn Mushroom_0 0 0; wait 0.6; rain Cloud_0 0 0; wait 0.4",
     .act = [](GameTest& game) { SaveInEachFrame(game, 1), game.Play("wait 0.3"), SaveInEachFrame(game, 2); },
     .watched = {"Cloud_0", "Mushroom_0", "Mushroom_1"},
     .seconds = 3},
    // The orb comes four seconds after the second merge, or at the next start.
    {.name = "MergeInQuickSuccession",
     .prepare = "sweep; garden; look -2 -1 4.5; spawn Shell_0 -3 0; spawn Shell_0 -2 0; spawn Shell_0 -2 -1;"
                "spawn Shell_1 -1 0; spawn Shell_1 -1 -1; wait 1; dragcell -3 0 -2 0; wait 0.6",
     .act = "dragcell -1 0 -2 0",
     .watched = {"Shell_1", "Shell_2", "ComboRewardOrb"},
     .seconds = 5},
    // A shell has taken the cell that the trace left.
    {.name = "Discover",
     .prepare = "sweep; garden; heal 0 0; look 0 0; spawn CrypticTrace_0 0 0; wait 0.6; tapcell 0 0; wait 1;"
                "spawn Shell_2 0 0; wait 0.6",
     .act =
         [](GameTest& game) {
             SaveInEachFrame(game, 1);
             Newest("CrypticTrace_0").Get<CrypticTrace>()->timeLeft = 0.02f;
             SaveInEachFrame(game, 5);
         },
     .watched = {"CrypticTrace_0"},
     .look = CountAllButTraces,
     .seconds = 1,
     .secondsAfterRestart = 1},
};
INSTANTIATE_TEST_SUITE_P(Goods, DeedTest, testing::ValuesIn(deeds), Deed::Name);

using CloudTest = GameTest;

TEST_F(CloudTest, ATappedCloudFindsAPlantInTheGardenAndGivesItsDewInALevel) {
    const std::string tap =
        "; sweep; spawn Reed_0 -2 -1; spawn Cloud_0 -1 1; wait 1; tapthing Cloud_0; wait 2; count Reed_1; count "
        "HealItem_0";
    const auto ends = [&](const std::string& stage) {
        const Lines printed = Play(stage + tap);
        return printed[printed.size() - 2] + " " + printed.back();
    };
    EXPECT_EQ(ends("start"), "1 0");
    EXPECT_EQ(ends("level 3"), "0 1");
}

}  // namespace

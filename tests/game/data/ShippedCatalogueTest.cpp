#include "app/Validator.h"
#include "game/data/PVAssert.h"
#include "game/designs/GameWorldConfig.h"
#include "tests/fixtures/Catalogue.h"
#include "tests/support/GameTest.h"

using namespace Game;

namespace {

using ShippedCatalogueTest = FrameTest;
using ShippedGameTest = GameTest;

TEST_F(ShippedGameTest, TheValidatorFindsNothing) {
    EXPECT_EQ(Play("chain Reeds").size(), 3u);
    EXPECT_THAT(Play("filter #Keepers:0 # the eggs"),
                testing::ElementsAre(testing::HasSubstr("Keeper_1_0 Keeper_2_0")));
    Validator::ValidateConfigs();
}

TEST_F(ShippedCatalogueTest, EveryStageHasAWorldWithSoundGoals) {
    ShippedCatalogue catalogue;
    std::vector<const GameStageConfig*> stages{catalogue.levels.TryGetConfigByEventId("october")};
    for (const GameLevelConfig* level : catalogue.levels.GetLevels()) stages.push_back(level);
    for (std::string id = "before_garden_level_1"; !id.empty(); id = catalogue.levels.TryGetLevel(id)->nextLevel)
        stages.push_back(catalogue.levels.TryGetLevel(id));

    for (const GameStageConfig* stage : stages) {
        const GameWorldConfig& world = *stage->World();
        world.Validate();
        EXPECT_EQ(world.mainQuest.Length(), stage->IsEventLocation() ? 0 : 1) << stage->id;

        // A goal to heal so many cells must not ask for more than there are.
        for (const GameQuestChain& chain : world.quests)
            for (const GameQuestData& goal : chain.quests)
                if (goal.action == "got_healed")
                    EXPECT_LE(goal.count, std::ssize(world.initialState.terrain.models)) << stage->id;
    }
    EXPECT_EQ(PVAssert::TakeLogs(), Lines{});
}

}  // namespace

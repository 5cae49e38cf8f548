/*
 * Checks the levels made for play tests, both as bare data and in the running game. The first test
 * reads the generated states of the providers without entering them; the others go in through
 * Enter and look at merges, at the coin limit and at what is kept on leaving. The fixture has
 * already started the normal game, so there is a garden to come back to.
 */
#include <set>

#include "app/AppManager.h"
#include "devtools/playtests/PlayTestLevelController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/data/EntityFactory.h"
#include "game/designs/GameWorldConfig.h"
#include "game/merge/MergeController.h"
#include "game/player/CurrencyManager.h"
#include "tests/support/GameTest.h"

using namespace Game;
using testing::ElementsAre;

namespace {

struct PlayTests : GameTest {
    PlayTests() { Play("start"); }

    // Without restart a level that was left earlier goes on from its saved state; with it the
    // level is generated anew.
    void Enter(PlayTestProvider provider, bool restart = false) {
        LoadPlayTestLevel(std::move(provider), restart);
        Play("start");
    }
    static GameContentLayer& Layer() { return *GameManager::current->contentLayer; }

    const PlayTestProvider merge3 = std::make_shared<MergeTestStateGenerator>(MergeTestConfig::Merge3);
};

TEST_F(PlayTests, EveryThingHasGroundOfItsOwn) {
    const PlayTestProvider providers[] = {merge3, std::make_shared<MergeTestStateGenerator>(MergeTestConfig::Merge5),
                                          std::make_shared<ObjectGridStateGenerator>()};
    for (const PlayTestProvider& provider : providers) {
        const auto stage = provider->GetState();
        const GameWorldState& state = stage->World()->initialState;
        // At first this holds the cells that have ground, and things then take theirs out. A thing
        // of size 2 by 1 with its snap target at 5, 3 takes 5, 3 and 4, 3. erase returns 0 both
        // for a cell without ground and for one that another thing has taken, so one check finds
        // gaps and overlaps.
        std::set<std::pair<int, int>> free;
        for (const CellTerrainModel& cell : state.terrain.models) free.emplace(cell.position.x, cell.position.y);
        for (const auto [id, place] : state.entities.layerInteraction.map)
            for (int x = 0; x < place.size.x; ++x)
                for (int y = 0; y < place.size.y; ++y)
                    EXPECT_TRUE(free.erase({place.SnapTarget().x - x, place.SnapTarget().y - y}))
                        << state.layer.map.Find(id)->ToString() << " in " << stage->id;
    }
}

TEST_F(PlayTests, EveryChainMergesToItsTop) {
    Enter(merge3);
    OrderedMap<EntityType, GameEntity*> laidOut;
    // One entity is kept for each type, the last one found. The count below keeps the test from
    // passing on a nearly empty level.
    for (GameEntity* entity : Layer().GetEntities()) laidOut[entity->Type()] = entity;
    ASSERT_GT(laidOut.Count(), 100);
    MergeController& merging = *GameManager::current->mergeController;
    OrderedSet<EntityType> merged, made;
    // The subscriptions last as long as this object, so it must outlive the frames below.
    Subscriptions watching;
    watching += merging.MergeBeginEvent.Subscribe([&](const Entities& group) { merged.Add(group[0]->Type()); });
    watching += merging.MainDropPlacedEvent.Subscribe([&](GameEntity& drop) { made.Add(drop.Type()); });

    // The merges are all started first and run side by side; 12 frames of 0.25 give them 3 seconds
    // to finish.
    for (const auto [type, entity] : laidOut) merging.StartRoutine(merging.MergeAny(entity, 3));
    for (int frames = 0; frames < 12; ++frames) driver->program.Step(0.25);

    for (const auto [type, entity] : laidOut) {
        const EntityDescription& description = *EntityFactory::Current().GetEntityDescription(type);
        // A type that merges into nothing is the top of its chain.
        if (!description.mergeableInto) continue;
        EXPECT_TRUE(merged.Contains(type)) << type.ToString();
        const auto wasMade = [&](EntityType product) { return made.Contains(product); };
        // A merge may have several possible products, so one of them is enough.
        EXPECT_TRUE(std::ranges::any_of(description.mergeableInto->GetAllPossibleProducts(), wasMade))
            << type.ToString();
    }
}

TEST_F(PlayTests, TheirStatuesLeaveThePurseAloneEvenIfTheGameEndsThere) {
    const auto limit = [] { return App::AppManager::currency->GetStorage("Coin").Read().MaxAmount(); };
    const int before = limit();

    Enter(merge3);
    Play("frames 2");
    EXPECT_EQ(limit(), before);

    // The game starts anew while the play test is still the open stage, so a limit saved from
    // there would show now.
    Start();
    Play("start");
    EXPECT_EQ(limit(), before);
}

TEST_F(PlayTests, OneGoesOnWhereItWasLeftUntilItIsReset) {
    const PlayTestProvider grid = std::make_shared<ObjectGridStateGenerator>();
    Enter(grid);
    EXPECT_THAT(Play("stage"), ElementsAre("PlayTest object_grid_test"));
    // An empty grid would make the comparisons below worthless.
    EXPECT_NE(Play("count DoubleMergeContainer"), Lines{"0"});
    const Lines generated = Play("count Flowerbed_4");
    // The last line is taken, since the count comes after whatever spawn prints.
    const Lines changed = {Play("spawn Flowerbed_4 0 0; count Flowerbed_4").back()};

    EXPECT_THAT(Play("key Escape; stage"), ElementsAre("Garden Garden"));
    Enter(grid);
    EXPECT_EQ(Play("count Flowerbed_4"), changed);
    Enter(grid, true);
    EXPECT_EQ(Play("count Flowerbed_4"), generated);
}

}  // namespace

#include "game/camera/CameraController.h"
#include "game/camera/FarLanding.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/components/PlacementComponents.h"
#include "game/data/StageUtils.h"
#include "game/data/TechEntities.h"
#include "game/land/storage/StorehouseController.h"
#include "game/merge/MergeController.h"
#include "tests/support/GameTest.h"
#include "tests/support/Monkey.h"

using namespace Game;

namespace {

// The whole garden with only so many free cells, and with fruit that bakes in some ovens. Merges happen all around
// them.
struct CrowdedGarden : GameTest, testing::WithParamInterface<int> {
    CrowdedGarden() {
        Play("start; design restored; sweep; wait 0.1");
        World().mergeController->autoMerge = true;
        while (baking.size() < 16) {
            const Cell oven = *Field().TryGetRandomEmptyCell(), beside = oven + Cell(1, 0, 0);
            if (!Field().IsCellEmptyAndUnlocked(beside)) continue;
            baking.emplace_back(&Put("StoneOven_0", oven), oven);
            baking.emplace_back(&Put("Fruit_3", beside), beside);
        }
        Play("wait 3");
    }

    static GameFieldContentController& Field() { return *World().gameFieldController; }
    static GameEntity& Put(EntityType type, Cell cell) { return *World().contentLayer->Create(type, cell); }
    static bool IsPacked(const GameEntity& thing) { return World().storehouseController->IsEntityBusy(thing); }

    void Fill(int freeCells) {
        const EntityTypeList types{"Flowerbed_0", "Pine_1", "Rock_2", "Lantern_0", "Wood_1", "Shell_0", "Grass_1"};
        while (Field().EmptyCellCount() > freeCells) Put(types[chance.Range(0, 7)], *Field().TryGetRandomEmptyCell());
    }

    // Near an oven, so many of a type side by side, in the place of what was there.
    Cell MakeGroup(EntityType type, int count) {
        const auto isOpen = [this](Cell cell) {
            const Entities standing = Field().GetEntities(cell);
            return Field().IsCellUnlocked(cell) && std::ranges::none_of(standing, [this](GameEntity* thing) {
                       return !thing->description.draggable ||
                              std::ranges::count(baking, std::pair(thing, thing->GetCell()));
                   });
        };
        Cells cells;
        while (std::ranges::count_if(cells, isOpen) < count) {
            cells = {baking[chance.Range(0, 16)].second + Cell(chance.Range(-3, 4), chance.Range(-3, 4), 0)};
            while (std::ssize(cells) < count) {
                const Cell next = cells[chance.Range(0, static_cast<int>(cells.size()))] +
                                  World().mergeController->NeighbourRules[chance.Range(0, 4)];
                if (std::ranges::count(cells, next) == 0) cells.push_back(next);
            }
        }
        for (const Cell cell : cells) {
            for (GameEntity* thing : Field().GetEntities(cell)) thing->Remove();
            Put(type, cell);
        }
        return cells.front();
    }

    // The player sees it, or its orb where the group merged, or a pointer to it.
    bool IsFound(GameEntity& thing, Cell root) const {
        const Entities orbs = World().contentLayer->GetEntities(OrbType::Standard);
        const auto isThere = [root](GameEntity* orb) {
            return glm::distance(Vector2(orb->Position()), Vector2(root)) < 3;
        };
        if (IsPacked(thing)) return std::ranges::any_of(orbs, isThere);
        return StageUtils::CurrentCamera()->Sees(thing.Destination()) || std::ranges::count(pointedTo, &thing);
    }

    Random chance = Random(GetParam());
    std::vector<std::pair<GameEntity*, Cell>> baking;
    Entities pointedTo;
};

INSTANTIATE_TEST_SUITE_P(Seeds, CrowdedGarden, testing::ValuesIn(Monkey::Seeds()));

TEST_P(CrowdedGarden, LosesNothingThatIsMergedOrBaked) {
    std::vector<Ref<GameEntity>> drops;
    Subscriptions subscriptions;
    subscriptions += World().mergeController->DropsAppearedEvent.Subscribe(
        [&](const MergeSpawnResult& spawn) { drops.assign(spawn.fullDrop.begin(), spawn.fullDrop.end()); });
    subscriptions +=
        FarLanding::LandedFarEvent.Subscribe([this](Cell, GameEntity& thing) { pointedTo.push_back(&thing); });
    for (const int freeCells : {120, 60, 10, 0})
        for (const char* type : {"Flowerbed_1", "CreatureHome_1"})
            for (const int count : {3, 5}) {
                Fill(freeCells);
                const Cell root = MakeGroup(EntityType(type), count);
                drops.clear();
                Play(fmt::format("look {} {} 4", root.x, root.y));
                World().mergeController->TryMergeWithNearest(*Field().GetEntities(root).at(0));
                Play("wait 1.2");
                ASSERT_EQ(std::ssize(drops), count / 2);
                for (const Ref<GameEntity>& drop : drops)
                    EXPECT_TRUE(drop && IsFound(*drop, root)) << type << " with " << freeCells << " free cells";
                for (const auto& [thing, cell] : baking) ASSERT_EQ(thing->layerInteraction->SnapTarget(), cell);
                Play("sweep Orb,CreatureHome_2");
            }
}

}  // namespace

#include "game/core/GameContentLayer.h"
#include "game/stage/GameStageController.h"
#include "game/views/marks/ArrowPointer.h"
#include "game/views/marks/GameLabels.h"
#include "tests/driver/RunningWorld.h"
#include "tests/support/GameTest.h"

using namespace Game;

namespace {

struct Case {
    const char *what, *screen, *gesture, *type;
    std::vector<Vector2Int> places;  // the cell -2 -5 is in the middle of the screen
    int hands;                       // that merge them, with those that pull the land
    int left = 0;                    // that find no partners
};

const Case cases[] = {
    {"three on a wide screen", "1600 900", "merge3", "Flowerbed_6", {{-2, -5}, {3, -5}, {-2, 0}}, 2},
    {"the third beyond a phone", "390 844", "merge3", "Flowerbed_1", {{-2, -5}, {-3, -3}, {5, 0}}, 5},
    {"the fifth beyond a phone",
     "390 844",
     "merge5",
     "Flowerbed_1",
     {{-1, -5}, {-3, -5}, {-2, -4}, {-2, -6}, {5, 2}},
     2},
    {"five apart", "1600 900", "merge5", "Flowerbed_1", {{-2, -5}, {0, -5}, {-4, -5}, {-2, -2}, {-2, -8}}, 3},
    {"five large ones", "1600 900", "merge5", "Flowerbed_6", {{-2, -5}, {2, -5}, {-2, -1}, {2, -1}, {1, -8}}, 3},
    {"two pairs far apart", "1600 900", "merge", "Flowerbed_1", {{-3, -5}, {-2, -5}, {9, -5}, {10, -5}}, 2, 1},
};

struct MergeMovesTest : GameTest, testing::WithParamInterface<Case> {
    // Drags as the next hand does.
    void FollowHand() {
        const ArrowPointer* hand = nullptr;
        driver->WaitUntil("a hand", [&] {
            const auto arrows = GameStageController::current->Object().GetInTree<ArrowPointer>();
            const auto seen = std::ranges::find_if(arrows, [](auto* arrow) { return arrow->view->IsActiveInTree(); });
            hand = seen == arrows.end() ? nullptr : *seen;
            return hand;
        });
        const Vector2 tip = hand->tip->Position(), way = hand->tip->FirstInTree<SlidingHand>()->way;
        Play(fmt::format("drag {} {} 0.6; wait 1.5", Driver::Pixel(tip), Driver::Pixel(tip + way)));
    }
};

TEST_P(MergeMovesTest, EachHandLeavesFewerToComeAndWhoFollowsIsNotCorrected) {
    const Case& each = GetParam();
    Play(fmt::format("screen {}; start; design restored; unmist; sweep; look -2 -5 5", each.screen));
    for (const Vector2Int place : each.places) Play(fmt::format("spawn {} {} {}", each.type, place.x, place.y));
    Play(fmt::format("wait 1; arrows {} {}", each.gesture, each.type));
    const Subscription hearing =
        World().Get<GameEntityLabelsController>()->ShowEvent.Subscribe([](const GameEntity&, GameLabel label) {
            EXPECT_NE(label, GameLabel::onlyCorners);
            EXPECT_NE(label, GameLabel::tooFarApart);
        });
    for (int hand = 0; hand < each.hands; ++hand) {
        EXPECT_EQ(World().contentLayer->EntitiesCount(each.type), std::ssize(each.places)) << hand;
        FollowHand();
    }
    EXPECT_EQ(World().contentLayer->EntitiesCount(each.type), each.left);
}

INSTANTIATE_TEST_SUITE_P(Apart, MergeMovesTest, testing::ValuesIn(cases), [](const auto& each) {
    std::string name = each.param.what;
    std::erase(name, ' ');
    return name;
});

}  // namespace

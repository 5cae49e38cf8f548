#include "game/core/messages/EntityMessageController.h"

#include "game/core/board/EntityZoneController.h"
#include "game/data/TextHash.h"
#include "tests/support/MergeTest.h"

using namespace Game;

namespace {

struct MessageTest : MergeTest {
    void Listen(EntityMessage wanted, const char* word) {
        subscriptions += board.Manager().messages->Subscribe([=, this](const Message& message, GameEntity& entity) {
            if (message == wanted) heard.push_back(word + entity.id);
            return message == wanted;
        });
    }
    bool Click(Vector2Int cell) const {
        return board.Manager().messages->SendMessage(EntityMessage::click, board.At(cell));
    }
};

}  // namespace

TEST(EntityZones, HaveTheirShapesAroundEveryRoot) {
    using enum EntityZoneShape;
    const Cells one{{0, 0, 0}}, four = FieldArea{{}, 2, 2}.GetCells();
    for (const auto& [zone, roots, count] : {std::tuple(EntityZoneInfo{0, diamond}, one, 1u),
                                             {{1, square}, one, 9},
                                             {{2, diamond}, one, 13},
                                             {{1, square}, four, 16}})
        EXPECT_EQ(EntityZoneController::GetZoneCells(zone, roots).size(), count);
    EXPECT_EQ(EntityZoneController::GetZoneCells({1, diamond}, one),
              (Cells{{0, 1, 0}, {-1, 0, 0}, {1, 0, 0}, {0, -1, 0}, {0, 0, 0}}));
}

TEST_F(MessageTest, ARulePassesAMessageToAZoneThatMovesWithItsEntity) {
    catalogue["c"].zones["near"] = {1};
    catalogue["c"].messageTransmitterRules = {{EntityMessage::click, EntityMessage::bought, true, TextHash("near")}};
    board.Start("a c . . b");
    Listen(EntityMessage::bought, "");
    EXPECT_FALSE(Click({0, 0}));
    EXPECT_TRUE(Click({1, 0}));
    Drag({1, 0}, {3, 0});
    Click({3, 0});
    EXPECT_EQ(heard, (Lines{"a@0,0", "c@1,0", "c@1,0", "b@4,0"}));
}

TEST_F(MessageTest, RulesThatCallEachOtherAreCutOff) {
    catalogue["c"].zones["near"] = {1};
    catalogue["c"].messageTransmitterRules = {{EntityMessage::click, EntityMessage::click, true, TextHash("near")}};
    board.Start("c c c");
    for (int time = 0; time < 2; ++time) {
        EXPECT_FALSE(Click({1, 0}));
        EXPECT_EQ(log.TakeErrors().size(), 1u);
    }
}

TEST_F(MessageTest, ATimerWakesAndSleepsInTurn) {
    catalogue["c"].timers = {{{.nameHash = 1, .interval = 1000, .sleepInterval = 3000}}};
    board.Start(".");
    Listen(EntityMessage::timer, "wake ");
    Listen(EntityMessage::timerSleep, "sleep ");
    const std::string id = board.Put("c", {0, 0}).id;
    Wait(3.9);
    EXPECT_EQ(heard, (Lines{"wake " + id, "sleep " + id}));
    Wait(0.3);
    EXPECT_EQ(heard.size(), 3u);
}

// Everything of the shipped catalogue that a click empties.

#include <map>

#include "framework/utils/TimeTools.h"
#include "game/core/GameContentLayer.h"
#include "game/land/storage/ExtractionController.h"
#include "game/land/storage/StorehouseController.h"
#include "tests/fixtures/Board.h"
#include "tests/fixtures/Catalogue.h"
#include "tests/fixtures/RealModules.h"
#include "tests/support/FrameTest.h"

using namespace Game;

namespace {

struct CatalogueOpenings : FrameTest {
    // The number of extractors that listen to a click, turned into a bool: one is enough.
    static bool OpensByClick(const EntityDescription& description) {
        return std::ranges::count(description.extractors, EntityMessage::click, &ExtractionProperties::message);
    }

    // The result is dereferenced unchecked, so use it only for things that can be opened by a
    // click, such as the chosen types and orbs.
    IEntitySource& Inside(const GameEntity& holder) {
        return *board.Manager().Get<ExtractionController>()->TryGetEntitySource(holder, EntityMessage::click);
    }
    void Click(GameEntity& holder) {
        board.Manager().messages->SendMessage(EntityMessage::click, holder);
        frame.Step(0);
    }

    // On the board beside the holder, and still inside it or a bubble.
    std::map<std::string, int> Goods(const std::string& holderId) {
        std::map<std::string, int> goods;
        for (const GameEntity* entity : board.Layer().GetEntities()) {
            if (entity->id != holderId && !entity->description.orb) ++goods[entity->Type().ToString()];
            else
                for (const auto [type, count] : Inside(*entity).GetEntitiesAmount()) goods[type.ToString()] += count;
        }
        // Sources may list a type with a count of 0; such entries would make two equal stocks
        // compare as different.
        std::erase_if(goods, [](const auto& entry) { return entry.second == 0; });
        return goods;
    }

    // Declared before the board, so the modules are there when it is built and still there when it
    // is destroyed.
    RealModules modules;
    Board board;
};

TEST_F(CatalogueOpenings, EachGivesAllItHoldsExactlyOnceThoughThereIsRoomForOnlyAFewAtATime) {
    const EntityTypeList holders = EntityFactory::Current().GetTypes(OpensByClick);
    // Without this, an empty list would let the loop pass without testing anything.
    ASSERT_GT(holders.size(), 50u);
    for (const EntityType type : holders) {
        SCOPED_TRACE(type.ToString());
        board.Start(". . \n . . \n . . \n . .");
        const std::string id = board.Put(type, {0, 0}).id;
        // Looks the holder up by its id anew at each use, because clicks may destroy it and a
        // pointer would not last across a reload.
        const auto holder = [&] { return board.Layer().GetEntity(id); };
        const bool refills = !holder()->description.manufactures.IsEmpty();
        // Nine shells are more than the 7 cells left free beside the holder, so they cannot all
        // come out in one round.
        if (!refills && Inside(*holder()).IsEmpty()) Inside(*holder()).Add(PackOf(DropFormula::Create("Shell_1*9")));
        frame.Step(0);
        clocks.unixTime = clocks.unixTime + 7 * Orvalib::TimeTools::DAY;
        frame.Step(0);
        frame.Step(0);  // a full one forgets the rest of the week
        if (refills) EXPECT_EQ(Inside(*holder()).Amount(), Inside(*holder()).Limit());

        // One round clicks, saves and loads without letting time pass, so the goods must stay the
        // same in sum. Then the board is cleared to make room for the next; 20 rounds are the
        // bound for a holder that does not run empty.
        for (int round = 0; round < 20 && holder() && !Inside(*holder()).IsEmpty(); ++round) {
            const auto before = Goods(id);
            for (int click = 0; click < 9 && holder(); ++click) Click(*holder());
            EXPECT_FALSE(!refills && holder() && holder()->description.mergeableInto)
                << "half emptied, it would merge as a full one";
            board.Reload();
            ASSERT_EQ(Goods(id), before);
            for (GameEntity* entity : board.Layer().GetEntities())
                if (entity->id != id) entity->Remove();
        }
        EXPECT_TRUE(!holder() || (Inside(*holder()).IsEmpty() && !holder()->description.emptyStorageDestroyer));
    }
}

}  // namespace

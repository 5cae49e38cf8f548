// Many ways lead to a thing: a finger, the card of a quest, the album, the keeper book, a hint. Whichever it was, and
// whatever state the thing is in: nobody becomes richer for nothing, and nobody loses anything by looking.

#include "app/AppManager.h"
#include "engine/ui/Button.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/components/MergeComponents.h"
#include "game/core/components/StorageComponents.h"
#include "game/data/EntityDescription.h"
#include "game/keepers/rest/RestController.h"
#include "game/land/TerrainController.h"
#include "game/land/goods/RainController.h"
#include "game/land/storage/EntityContainerController.h"
#include "game/player/CurrencyManager.h"
#include "game/quests/ui/QuestHUDView.h"
#include "game/views/marks/ArrowPointersController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/support/DeedTest.h"
#include "tests/support/HudTest.h"
#include "ui/dialogs/DialogManager.h"
#include "ui/info/EntityInfoPanel.h"
#include "ui/info/SellRemoveButtons.h"
#include "wiki/ui/WikiManager.h"

using namespace Game;

namespace {

using Things = std::map<std::string, int>;

// The purse, the keepers in bed, and each kind of thing, on the board or inside another. A chest or a bubble is only
// worth what is in it, and what is under a glass dome has to be bought first.
Things Possessions() {
    Things things{{"in bed", World().restController->NumBusyItems()}};
    for (const auto [id, config] : App::AppManager::currency->configs)
        things[id] = App::AppManager::currency->GetAmount(id);
    for (const GameEntity* entity : World().contentLayer->GetEntities()) {
        if (entity->description.fluffy) continue;
        if (!entity->description.emptyStorageDestroyer) ++things[entity->Type().ToString()];
        const auto* store = entity->Get<DoubleMergeContainer>() ? nullptr : entity->Get<Storehouse>();
        if (!store) continue;
        for (const auto& [name, storage] : store->storageMap)
            for (const EntityPack& pack : storage.content)
                for (const LazyEntity& item : pack) things[item.type.ToString()] += item.id.empty();
    }
    return things;
}

Lines Compare(const Things& before, Things after) {
    Lines changes;
    for (const auto& [name, count] : before) after[name] -= count;
    for (const auto& [name, change] : after)
        if (change != 0) changes.push_back(fmt::format("{} {:+}", name, change));
    return changes;
}

struct State {
    friend void PrintTo(const State& state, std::ostream* out) { *out << state.name; }

    const char* name;
    const char* thing;
    Deed::Step prepare;
    Lines sale{};  // what a sale changes, or nothing where none is offered
};

void PutIntoBubble(GameTest& game) {
    game.Play("spawn Flowerbed_6 0 0; wait 1");
    World().Get<EntityContainerController>()->CreateContainer(
        "Orb", PackOf(World().contentLayer->GetEntities(EntityType("Flowerbed_6"))), {});
}

void PutToBed(GameTest& game) {
    game.Play("spawn CreatureHome_0 0 0; spawn Keeper_1_1 0 0; tire; wait 8");
    ASSERT_EQ(World().restController->NumBusyItems(), 1);
}

template <bool (GameFieldContentController::*isThere)(Cell) const>
void PutWhere(GameTest&) {
    const GameFieldContentController& field = *World().gameFieldController;
    for (const auto [cell, ground] : World().terrainLayer->GetAllCells())
        if ((field.*isThere)(cell) && field.IsCellEmpty(cell))
            return World().Get<TerrainController>()->UpdateEntity(*World().contentLayer->Create("Shell_3", cell),
                                                                  false);
}

const State states[] = {
    {"Free", "Flowerbed_3", "spawn Flowerbed_3 0 0", {"Coin +8", "Flowerbed_3 -1"}},
    {"Asleep", "Shell_3", PutWhere<&GameFieldContentController::IsCellDry>},
    {"Misted", "Shell_3", PutWhere<&GameFieldContentController::IsMisted>},
    {"InABubble", "Flowerbed_6", PutIntoBubble},
    {"InBed", "Keeper_1_1", PutToBed},
    {"UnderADome", "DoubleMergeContainer", "twin Flowerbed_5 0 0", {"DoubleMergeContainer -1"}},
    {"WithGemsInside", "Crystal_3", "spawn Crystal_3 0 0", {"Coin +150", "Crystal_3 -1", "Gem +3", "Gem_0 -3"}},
    {"WithHoneyInside", "Hive_2", "spawn Hive_2 0 0; frames 1; away 86400", {"Coin +32", "Hive_2 -1"}},
    {"Unopened", "DailyRewardChest_Epic", "pack DailyRewardChest_Epic 0 0 Shell_4*3"},
    {"UnopenedForWantOfGems", "PiggyBank_0", "spawn PiggyBank_0 0 0; frames 1; away 86400"},
    {"InItsLastShower", "Cloud_0", "spawn Mushroom_0 0 0; spawn Cloud_0 0 0; wait 1; tapthing Cloud_0"},
};

struct Way {
    const char* name;
    void (*go)(GameTest& game, GameEntity& thing);
};

void TapQuestFor(GameTest& game, GameEntity& thing) {
    GameQuestData wish;
    wish.action = GameEvent::harvest;
    wish.filter = thing.Type().ToString();
    const GameQuest quest(wish);
    QuestHUDView::Current()->TooltipControlPoint().tooltipSwitcher->ShowTooltip();
    game.Play("wait 0.3");
    QuestCompositeView& card = *HudTest::Part("questsView/list").FirstInTree<QuestCompositeView>();
    card.SetData(&quest);
    card.Object().Get<Button>()->ClickEvent.Raise();
    game.Play("frames 1");
    card.SetData(nullptr);
}

void FollowHint(GameTest& game, GameEntity& thing) {
    game.Play(fmt::format("arrows tap {}; frames 2", thing.Type()));
    if (World().arrowsController->HasArrows(thing)) game.Play(fmt::format("tapthing {}", thing.Type()));
    game.Play("arrows");
}

const Way ways[] = {
    {"none", [](GameTest&, GameEntity&) {}},
    {"a finger", [](GameTest& game, GameEntity& thing) { game.Play(fmt::format("tapthing {}", thing.Type())); }},
    {"a quest", TapQuestFor},
    {"the album", [](GameTest&, GameEntity& thing) { App::AppManager::wikiManager->ShowEntity(thing.Type()); }},
    {"the keeper book", [](GameTest&, GameEntity& thing) { UI::EntityInfoPanel::KeeperBookEvent.Raise(thing); }},
    {"a hint", FollowHint},
};

struct WaysToThings : HudTest, testing::WithParamInterface<State> {
    Lines ChangesAfter(const Way& way, bool isLeftAlone = false) {
        App::AppManager::dialogManager->HideAll();
        Play("garden; sweep; wallet Coin 0; heal 0 0; heal 1 0; heal 0 1; heal 1 1; look 0 0; wait 0.5");
        GetParam().prepare(*this);
        App::AppManager::dialogManager->HideAll();
        Play("wait 0.3");
        const Things before = Possessions();
        way.go(*this, *World().contentLayer->GetEntities(EntityType(GetParam().thing)).front());
        App::AppManager::dialogManager->HideAll();
        Play("wait 0.4");
        if (!isLeftAlone) SellOrLetGo();
        Play("wait 0.5");
        for (int second = 0; second < 5 && World().Get<RainController>()->NumBusyItems() > 0; ++second) Play("wait 1");
        for (int tap = 0; tap < 5 && World().contentLayer->HasEntities(EntityType("Orb")); ++tap)
            Play("tapthing Orb; wait 0.5");
        return Compare(before, Possessions());
    }

    // Presses what the panel offers, and is sure. If it offers nothing, a tap on the ground ends the visit.
    void SellOrLetGo() {
        SceneObject& buttons = Hud().Object().FirstInTree<UI::EntityInfoPanel>()->sellRemoveButtons->Object();
        for (const std::string button : {"buttonSell", "buttonRemove"})
            if (buttons.FindChild(button)->IsActiveInTree())
                return (void)Play("click " + button + "; wait 0.3; click buttonConfirmation");
        Play("tapcell 1 1");
    }
};

TEST_P(WaysToThings, MakeNobodyRicherAndNobodyPoorer) {
    const Lines untouched = ChangesAfter(ways[0], true);
    const Lines& sale = GetParam().sale;
    for (const Way& way : ways) {
        const Lines changes = ChangesAfter(way);
        if (way.go == ways[1].go && !sale.empty()) EXPECT_EQ(changes, sale);
        else EXPECT_THAT(changes, testing::AnyOf(untouched, sale)) << way.name;
    }
}

INSTANTIATE_TEST_SUITE_P(All, WaysToThings, testing::ValuesIn(states),
                         [](const auto& row) { return std::string(row.param.name); });

}  // namespace

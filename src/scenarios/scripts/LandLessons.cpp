// Scripts around harvesting, the mists and the landmarks behind them.
#include "app/AppManager.h"
#include "game/core/GameContentLayer.h"
#include "game/data/GameLevelType.h"
#include "game/land/KeyObjectRestoreAnimationController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/player/ProfileManager.h"
#include "scenarios/GameScenarioController.h"
#include "scenarios/scripts/Writing.h"
#include "ui/hud/BaseGameUI.h"

using namespace Game;

namespace App::Tutorials {
namespace {

// After each early level it points at the best dew plant. Up to `stoppingLevel` the step never finishes, so it runs
// again each time the garden is entered.
struct HarvestAfterLevelsAction {
    int stoppingLevel = 0;
    FIELDS(HarvestAfterLevelsAction, stoppingLevel)

    Routine Execute(GameScenarioContext* context) const {
        if (AppManager::profile->LevelsProgress() > stoppingLevel) co_return;
        context->HideArrows();
        context->ForgetCounted();
        const GameLevelType from = AppManager::instance->lastLevelType;
        const GameEntity* plant = BestPlant(context->manager);
        if (plant && (from == GameLevelType::Level || from == GameLevelType::TimeLevel)) {
            const std::string type = plant->Type().ToString();
            ShowArrowsAction{Arrow::double_tap, type, 1}.Execute(context);
            co_await Run(WaitFor(Act::harvest, type), context);
            context->HideArrows();
        }
        Completion never;
        co_await never;
    }

    static const GameEntity* BestPlant(const GameManager& world) {
        const GameEntity* best = nullptr;
        for (const GameEntity* plant : world.contentLayer->GetEntities(EntityChainId("HealPlants"))) {
            if (!CanBeHarvested(*plant, world)) continue;
            if (!best || plant->Level() > best->Level()) best = plant;
        }
        return best;
    }
};

// Until that scenario is complete, the grass that is there now gives one thing instead of its own goods.
struct GrassGivesAction {
    EntityType content;
    std::string scenarioName;
    FIELDS(GrassGivesAction, content, scenarioName)

    Routine Execute(GameScenarioContext* context) const {
        if (context->manager.gameScenarioController->IsScenarioComplete(scenarioName)) co_return;
        StorehouseController& storehouses = *context->manager.storehouseController;
        for (const auto [grass, storage] : GrassStorages(context->manager))
            storehouses.SetStorageContentOverride(*grass, storage, {PackOf({content})});
        co_await Run(WaitFor(Act::tutorial_complete, scenarioName), context);
        for (const auto [grass, storage] : GrassStorages(context->manager))
            storehouses.ClearStorageContentOverride(*grass, storage);
    }

    // Each with the name hash of its first storage.
    static std::vector<std::pair<const GameEntity*, int>> GrassStorages(const GameManager& world) {
        std::vector<std::pair<const GameEntity*, int>> storages;
        for (const GameEntity* grass : world.contentLayer->GetEntities(EntityChainId("Grass")))
            if (const auto name = world.storehouseController->TryGetFirstSourceName(*grass))
                storages.emplace_back(grass, *name);
        return storages;
    }
};

struct LockGazeboForAWhileAction {
    float waitTime = 0;
    FIELDS(LockGazeboForAWhileAction, waitTime)

    Routine Execute(GameScenarioContext* context) const {
        co_await Run(WaitFor(Act::mist_removed, "MistGazebo_02"), context);
        co_await Run(LockKeyObjectAction{"Gazebo", true}, context);
        co_await Seconds(waitTime);
        co_await Run(LockKeyObjectAction{"Gazebo", false}, context);
    }
};

Script AllowMistDialogAfter(std::string lesson) {
    return {.name = "MistDialogTutorial",
            .location = GARDEN,
            .actions =
                Steps{WaitFor(Act::tutorial_complete, lesson), SetStaticFlagAction{GameStaticFlag::CanShowMistDialog}}};
}

// Between the player's own deeds, none of which it must swallow.
NarrativeAction FirstKeeperAdds(Messages messages, float delay) {
    NarrativeAction words = FirstKeeperSays(std::move(messages), delay, false);
    words.waitsForHand = true;
    return words;
}

// The keeper waits until the ribbon that announces a new landmark has gone.
struct SpeakAfterTheRibbon {
    NarrativeAction words;
    FIELDS(SpeakAfterTheRibbon, words)

    Routine Execute(GameScenarioContext* context) const {
        const auto& restorations = *context->manager.Get<KeyObjectRestoreAnimationController>();
        co_await AsSoonAs(
            [&] { return !restorations.IsCelebrating() && !UI::BaseGameUI::Current()->IsMessageShown(); });
        co_await Run(words, context);
    }
};

Steps WordsOn(std::string territory, int number) {
    const auto line = [&](int which) { return fmt::format("KO_{}_dialog_{}", number, which); };
    return {WaitFor(Act::territory_key_revived, territory),
            SpeakAfterTheRibbon{FirstKeeperAdds({line(1), line(2)}, 2)}};
}

}  // namespace

// ---- Harvesting and building ----

Script HarvestHealPlantTutorial() {
    return {.name = "HarvestHealPlantTutorial",
            .location = GARDEN,
            .startConditions = {{Act::progress, "", 2}},
            .actions = Steps{HarvestAfterLevelsAction{5}}};
}

Script HarvestLockTutorial() {
    HarvestLimit fewDrops;
    fewDrops.limitedEntities["$HealItems"] = 5;
    return {.name = "HarvestLock",
            .location = GARDEN,
            .actions = Steps{HarvestLimitSetAction{fewDrops}, WaitFor(Act::progress, "", 3),
                             HarvestLimitSetAction{.toRemove = true}}};
}

Script RestrictGrassHarvestTutorial() {
    return {.name = "RestrictGrassHarvestTutorial",
            .location = GARDEN,
            .actions = Steps{GrassGivesAction{"HealItem_1", "Garden_2"}}};
}

Script SellAndRemoveLockActionTutorial() {
    return {.name = "SellAndRemoveLockActionTutorial",
            .location = GARDEN_GLOBAL,
            .actions = Steps{
                EntitySellAndRemoveLockAction{"HealPlant_2", true},
                EntitySellAndRemoveLockAction{"HealPlant_3", true},
                WaitFor(Act::mist_removed, "MistGreenhouse_01"),
                EntitySellAndRemoveLockAction{"HealPlant_2", false},
                EntitySellAndRemoveLockAction{"HealPlant_3", false},
            }};
}

Script EngineeringTutorial() {
    constexpr char site[] = "UnbuiltCreatureHome_0";
    return {.name = "EngineeringTutorial",
            .location = GARDEN,
            .startConditions = {{Act::progress}, {Act::collect, site}},
            .actions = Steps{
                FilterControllersAction{Control::Engineering, LockFor(Control::Engineering, site)},
                EnableControllersAction{Control::Drag | Control::Pick},
                ShowArrowsAction{Arrow::build, site},
                WaitFor(Act::collect, "$CreatureHomes"),
            }};
}

// ---- Mists and landmarks ----

Script MistDialogTutorial() { return AllowMistDialogAfter("MarketTutorial_1"); }

Script MistDialogTutorial_nb() { return AllowMistDialogAfter("MarketTutorial_2"); }

Script FirstMistOnT2Tutorial() {
    constexpr char mist[] = "MistGreenhouse_01";
    return {
        .name = "FirstMistOnT2Tutorial",
        .location = GARDEN,
        .startConditions = {{Act::mist_cleared, "MistGazebo_02"}},
        .actions = Steps{
            SetFlagAction{WorldFlag::MistPause},
            WaitFor(Act::mist_ready_to_clear, mist),
            LookAtMistAction{mist, {.zoom = 6.5f, .duration = 2, .moveEase = Ease::OutQuad}},
            LockedWait(1),
            UnsetFlagAction{WorldFlag::MistPause},
            WaitFor(Act::mist_cleared, mist),
            LockedWait(0.7f),
            LookAtTerritoryKeyAction{
                "GreenHouse", {.zoom = 7.5f, .duration = 2.5f, .moveEase = Ease::OutQuad, .offset = {-2, -0.25f, 0}}},
        }};
}

Script RestoreGazeboTutorial() {
    constexpr char gazebo[] = "TerritoryKey_Gazebo";
    return {.name = "RestoreGazeboTutorial",
            .location = GARDEN,
            .startConditions = {{Act::mist_cleared, "MistGazebo_02"}},
            .actions = Steps{
                GatherAtTheGazebo(DragonTalkTrigger::happy),
                SetStaticFlagAction{GameStaticFlag::DragonBookTutorialComplete},
                SetStaticFlagAction{GameStaticFlag::GAZEBO_UNLOCKED},
                ShowArrowsAction{Arrow::double_tap, gazebo},
                WaitForAnyAction(
                    Steps{WaitFor(Act::harvest_try_start, gazebo), WaitFor(Act::territory_key_fixed, "Gazebo")}),
                HideArrowsAction{},
            }};
}

Script LockFirstKeyObjectTutorial_md(float lockTime) {
    return {.name = "LockFirstKeyObjectTutorial_md",
            .location = GARDEN,
            .actions = Steps{LockGazeboForAWhileAction{lockTime}}};
}

Script KoReviveTutorial() {
    return {.name = "KoReviveTutorial",
            .location = GARDEN_GLOBAL,
            .actions = Steps{WordsOn("Gazebo", 1), WordsOn("GreenHouse", 2), WordsOn("River", 3),
                             WordsOn("Windmill", 4), WordsOn("Pond", 5)}};
}

// After the last wish everybody dances where the story began.
Script StoryEnd() {
    const ShowFxOnEntityAction fireworks{"TerritoryKey_Gazebo", GameFxType::fireworks};
    return {.name = "StoryEnd",
            .location = GARDEN,
            .startConditions = {{Act::quest_claim_reward, "garden_1/113"}},
            .actions = Steps{GatherAtTheGazebo(DragonTalkTrigger::happy), fireworks,
                             FirstKeeperAdds({"story_end_dialog_1", "story_end_dialog_2", "story_end_dialog_3"}, 3),
                             fireworks}};
}

}  // namespace App::Tutorials
